import { expect, test } from 'vitest'
import type { Track } from '~/commons/types'
import { sortBy } from '~/util/list'
import { TrackSetType } from '.'

const values = (setKey: string, fields: Partial<Track>) => TrackSetType.byKey[setKey]?.getValueExtraz(fields as Track)

test('a record gives its values, with what is kept beside them', () => {
  const foodz = { Apple: { foodCategoryKey: 'FRUIT' }, "Grandma's stew": {}, Pear: true as const }
  expect(values('FEED.SOLID:foodz', { foodz })).toEqual({
    Apple: { foodCategoryKey: 'FRUIT' },
    "Grandma's stew": undefined,
    Pear: undefined,
  })
  expect(values('FEED.SOLID:foodz', {})).toEqual({})
  expect(values('MEDICAL.MEDICINE:medicinez', { medicinez: { "Children's Tylenol": {} } })).toEqual([
    "Children's Tylenol",
  ])
  expect(values('ROUTINE:routinez', { routineName: '' })).toEqual([])
})

test('pick lists put foods of the last three days after the others, the most used first', () => {
  const friday = new Date('2025-03-07T00:10')
  const rows = [
    { key: 'Carrot', count: 2, lastDt: new Date('2025-03-04T23:50') },
    { key: 'Banana', count: 5, lastDt: friday },
    { key: 'Stew', count: 9, lastDt: new Date('2025-03-03T23:50') },
    { key: 'Apple' },
  ].map((row) => TrackSetType.byKey['FEED.SOLID:foodz']?.getDetail?.(row, friday))
  expect(sortBy(rows, (row) => [row?.ord, row?.key]).map((row) => `${row?.key} ${row?.info}`)).toEqual([
    'Apple Fruit',
    'Stew undefined',
    'Banana Fruit',
    'Carrot Vegetable',
  ])
})

test('vaccines are found by what they protect against', () => {
  const row = (key: string) => TrackSetType.byKey['MEDICAL.VACCINE:vaccinez']?.getDetail?.({ key }, new Date())
  expect(row('HepB')).toMatchObject({ info: 'Hepatitis B', isMatchInfo: true })
  expect(row('Vitamin K')).toMatchObject({ info: undefined, isMatchInfo: true })
})

test('built-in values are copies', () => {
  const set = TrackSetType.byKey['FEED.SOLID:foodz']
  set?.allValuez?.reverse()
  expect(set?.allValuez?.[0]).toBe('Apple')
  expect(TrackSetType.byKey['PARENT_ROUTINE:routinez']?.allValuez).toBeUndefined()
})
