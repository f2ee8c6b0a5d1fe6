/*
 * Checks how many cards fit a given window height, with folded cards and undrawn groups.
 */
import { expect, test } from 'vitest'
import { cardsInSight } from './cardsInSight'

/**
 * An open day takes 244 points plus 60 a row. With 12 rows that is 964, and 149 + 964 = 1113 is
 * past 844, so the count is 1.
 */
const day = (rows: number, folded = false) => ({ sectionType: 'summary' as const, itemz: Array(rows).fill(0), folded })
const undrawn = { ...day(20), sectionType: undefined }

test.each([
  ['a long day fills a phone', [day(12), day(3)], 844, 1],
  ['folded, it leaves room for the next', [day(12, true), day(12), day(3)], 844, 2],
  ['a tall window shows more', [day(12), day(3)], 1400, 2],
  ['what lies behind the tabs is not seen', [day(6), day(1), day(4)], 844, 2],
  ['a group without a card takes no room', [undrawn, day(12), day(3)], 844, 2],
])('%s', (_, cards, height, count) => expect(cardsInSight(cards, height, ({ folded }) => folded)).toBe(count))
