import { expect, test } from 'vitest'
import type { TrackTypeKey } from '~/commons/types'
import { TrackType } from '~/track/TrackType'
import { toListedType, toNotePhotoRowz, toOfferedKeyz } from './listed'

const check = (named: string | undefined, shown: boolean) =>
  test(`a baby's Health page for ${named}`, () =>
    expect(toListedType(named, ['MEDICAL', 'PARENT_MEDICAL'], { childTypeKey: 'CHILD' })?.key).toBe(
      shown ? named : undefined,
    ))
check('MEDICAL.VACCINE', true)
check('PARENT_MEDICAL', false)
check('GROW', false)
check('constructor', false)
check(undefined, false)

test('the type that is shown is offered even when it is switched off', () => {
  const { 'MEDICAL.MEDICINE': medicine, 'MEDICAL.VACCINE': vaccine } = TrackType.byKey
  expect(toOfferedKeyz(vaccine, [medicine.key])).toEqual([medicine.key, vaccine.key])
  expect(toOfferedKeyz(medicine, [medicine.key])).toEqual([medicine.key])
})

test('notes and photos: newest first, only what is recorded, and the journal among the photos alone', () => {
  const oldestFirst = (['PUMP', 'PARENT_NOTE', 'PARENT_MOOD', 'PARENT_SLEEP'] as const).map((trackTypeKey) => ({
    trackTypeKey,
  }))
  const enabled: TrackTypeKey[] = ['PUMP', 'PARENT_NOTE', 'PARENT_SLEEP']
  const rowz = (list: 'notes' | 'photos') => toNotePhotoRowz(list, oldestFirst, enabled).map((row) => row.trackTypeKey)
  expect(rowz('notes')).toEqual(['PARENT_SLEEP', 'PUMP'])
  expect(rowz('photos')).toEqual(['PARENT_SLEEP', 'PARENT_NOTE', 'PUMP'])
})
