/*
 * Checks the splitting of bold text on short strings, then holds the real weekly notes to shared
 * rules of form and size. Rewording a note can therefore fail a test here.
 */
import { expect, test } from 'vitest'
import { toPieces } from './toPieces'
import { noteOfWeek, weeklyNotes } from './weeklyNotes'

// Angle brackets mark bold pieces. An empty pair leaves nothing, and a star without a partner on
// its own line stays as text.
test.each([
  ['*Your body:* rest', '<Your body:> rest'],
  ['a *b* c *d*', 'a <b> c <d>'],
  ['**', ''],
  ['*', '*'],
  ['*a**', '<a>*'],
  ['one *line\nand* another', 'one *line\nand* another'],
])('%j is shown as %j', (text, shown) => {
  const pieces = toPieces(text).map(({ isBold, text }) => (isBold ? `<${text}>` : text))
  expect(pieces.join('')).toBe(shown)
})

test('weeks 0 to 40 have a note, and no others', () => {
  // The filter tests the note that is found, not the number, so week 0 is kept although 0 is
  // falsy.
  expect([-1, 0, 40, 41, 42, 43].filter(noteOfWeek)).toEqual([0, 40])
})

test.each(weeklyNotes)('the note of week $week has the form of all', ({ description, week }) => {
  const paragraphs = description.split('\n\n')
  const bold = toPieces(description).flatMap(({ isBold, text }) => (isBold ? [text] : []))
  expect(description.length).toBeGreaterThanOrEqual(544)
  expect(description.length).toBeLessThanOrEqual(1055)
  expect(paragraphs.length).toBeLessThanOrEqual(5)
  expect(bold.join(' ')).toMatch(/^Your body:( Feelings:)?$/)
  expect(paragraphs.at(-1)).toMatch(/^\*/)
  // The emoji must be a single code point, since the pattern ends right after it; one with a
  // variation selector fails.
  if (week >= 5) expect(paragraphs[0]).toMatch(/^.{38,58}\s\p{Extended_Pictographic}$/u)
})

test.each([
  ['length', 5, { mm: 0.1, cm: 1 }, { in: 2.54 }],
  ['weight', 13, { g: 1, kg: 1000 }, { oz: 28.35, lb: 453.6 }],
])('the %s rises every week from week %i on, and is the same in both systems', (_, from, metric, customary) => {
  // Reads the first amount with one of the units and converts it to cm or g: week 5 gives 2 × 0.1
  // = 0.2 cm and 0.08 × 2.54 ≈ 0.203 cm, well within the 10% allowed. Without a match the result
  // is NaN, which fails the comparison.
  const read = (text: string, units: Record<string, number>) => {
    const [, amount, unit = ''] = new RegExp(`([\\d.]+) (${Object.keys(units).join('|')})\\b`).exec(text) ?? []
    return Number(amount) * Number(units[unit])
  }
  let last = 0
  // The week serves as an index here, so the notes must start at week 0 and be in order.
  for (const { description, week } of weeklyNotes.slice(from)) {
    const size = read(description, metric)
    expect(size, `week ${week}`).toBeGreaterThan(last)
    expect(Math.abs(read(description, customary) / size - 1), `week ${week}`).toBeLessThan(0.1)
    last = size
  }
})
