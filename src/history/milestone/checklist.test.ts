import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { toCurrentCategory, toTrackzByMilestone } from './checklist'
import { milestoneCategoryz } from './milestoneCategoryz'

const textz = milestoneCategoryz.flatMap(({ itemz }) => itemz)

test('159 milestones, each once', () => {
  expect(milestoneCategoryz.map(({ itemz }) => itemz.length)).toEqual([11, 13, 12, 13, 10, 13, 15, 13, 15, 12, 17, 15])
  expect(new Set(textz).size).toBe(159)
})

test('no text changes, since stored records name their milestone by it', () =>
  expect(createHash('sha1').update(textz.toSorted().join('\n')).digest('hex')).toMatchInlineSnapshot(
    `"0c247ab9ee8d593017da175218c0a86e7c75a2aa"`,
  ))

const check = (birthDate: Date | null, name: string | undefined) =>
  test(`born ${birthDate?.toDateString()}: ${name} is open`, () =>
    expect(toCurrentCategory(birthDate, new Date(2025, 5, 15, 9))?.categoryName).toBe(name))
check(null, undefined)
check(new Date(2025, 8, 1), undefined)
check(new Date(2025, 4, 15), undefined)
check(new Date(2025, 2, 15), '2 months')
check(new Date(2024, 5, 16), '9 months')
check(new Date(2024, 5, 15), '1 year')
check(new Date(2020, 4, 15), '5 years')

test('of two records of one milestone the older counts', () => {
  const newestFirst = ['newer', 'older'].map((key) => ({ key, milestoneName: 'Waves goodbye' }))
  expect(toTrackzByMilestone(newestFirst).get('Waves goodbye')?.key).toBe('older')
})
