/*
 * Pins down three rules of the account pages with plain values and no back end: how setting one
 * end of the night moves the other, how an export's file gets its name, and which open form a
 * removal's sheet reaches.
 */
import { expect, test, vi } from 'vitest'
import { withEnd } from '~/util/date'
import { toFileName } from '../export/exportCsvData'
import { ActionRegistry } from './actionRegistry'

const at = (hours: number, minutes?: number) => ({ hours, minutes })

// Both ends start at the other time, so one expected value covers either. The other end moves only
// when the two would be equal: 7:00 against 7:00 gives 7:01, and 23:59 wraps to 0:00. Minutes left
// out count as zero.
test.each([
  ['begin', at(20, 0), at(7), at(7)],
  ['begin', at(7, 0), at(7), at(7, 1)],
  ['begin', at(6, 59), at(6, 59), at(7, 0)],
  ['begin', at(23, 59), at(23, 59), at(0, 0)],
  ['end', at(19, 0), at(19), at(19, 1)],
] as const)('the night’s %s at %o, the other end at %o, leaves that at %o', (end, time, other, expected) => {
  const night = withEnd({ begin: other, end: other }, end, time)
  expect(night).toEqual({ begin: expected, end: expected, [end]: time })
})

// Letters are lowered, and spaces, accented letters and signs drop out, so "Zoë Ann 2" becomes
// "zoann2". When nothing is left, the name's part goes together with its underscore. Month 2 is
// March, since a Date counts months from zero.
test.each([
  ['Zoë Ann 2', 'export_kuvi_zoann2_20260305.csv'],
  ['美/../', 'export_kuvi_20260305.csv'],
  [undefined, 'export_kuvi_20260305.csv'],
])('the export of %s is %s', (name, expected) => expect(toFileName(name, new Date(2026, 2, 5))).toBe(expected))

test('the sheet reaches the form that was opened last, and the first again when that has closed', async () => {
  const registry = new ActionRegistry('child')
  const form = (name: string) => ({ stopTracking: async () => ({ form: name }), cancelStopTracking: vi.fn() })
  const closeFirst = registry.register(form('first'))
  const closeSecond = registry.register(form('second'))
  expect(await registry.invokeStopTracking()).toEqual({ form: 'second' })
  closeSecond()
  expect(await registry.invokeStopTracking()).toEqual({ form: 'first' })
  closeFirst()
  expect(registry.invokeStopTracking()).toBeUndefined()
})
