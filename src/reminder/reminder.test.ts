/** What the editors store, and what the list makes of it. */
import { afterEach, expect, test } from 'vitest'
import type { Reminder } from '~/commons/reminder/types'
import type { ListedChild } from '~/model/childType'
import { ReminderzModel } from '~/model/reminder/reminderzModel'
import { uiConfig } from '~/ui/uiConfig'
import { setClock } from '~/util/clock'
import { HOUR, MINUTE } from '~/util/date'
import { getAllowedReminderTypeWithChildKeyz } from './allowedKinds'
import { feed, GapSupport, pump } from './gap/GapSupport'
import { toRows } from './list/rows'
import { custom, ScheduleSupport } from './schedule/ScheduleSupport'
import { withCount } from './schedule/scheduleForm'
import { SimpleReminderSupport } from './simple/SimpleReminderSupport'

/**
 * The name is the key in capitals, so baby 'a' is called 'A'. The cast lets a profile carry just
 * the fields the tests need.
 */
const profile = (key: string, index: number, more?: Partial<ListedChild>) =>
  ({ key, name: key.toUpperCase(), childTypeKey: 'CHILD', familyKey: 'home', index, ...more }) as ListedChild
const ownNight = { begin: { hours: 20 }, end: { hours: 6, minutes: 30 } }
/**
 * What a baby without hours of its own is expected to get, here 'a'.
 */
const standardNight = { begin: { hours: 19 }, end: { hours: 7 } }
/**
 * A parent stands in the same list as the babies, and must never be offered a reminder of her own.
 */
const mother = profile('mum', 2, { childTypeKey: 'PARENT' })
const childz = [mother, profile('a', 1), profile('b', 0, { nightBeginEnd: ownNight })]
/**
 * One model serves all tests, so each has to leave it empty.
 */
const model = new ReminderzModel('anna')
const user = { childz: () => ({ get: async () => childz }), reminderz: () => model }
const stored = async () => Object.values(await model.get())
const anyKey = expect.any(String)

// The clock and the model outlive a test; without this, a fixed time or a stored reminder would
// reach the next one.
afterEach(async () => {
  setClock()
  await model.clear()
})

const feedOf = (childKey: string): Reminder => ({ type: 'FEED_GAP_DAY', childKey })
// The selected baby comes first, and a kind it already has moves to the other: with a feed
// reminder for 'a', Feed is offered for 'b'. Once both have one, Feed is gone. Custom stays open
// to a baby that has one, and Pump carries no baby. With the mother selected the choice falls on
// 'a', which precedes 'b' in the list. Without a baby or a selection nothing is offered, not even
// Pump.
test.each<[Reminder[], string | null, ListedChild[], string]>([
  [[], 'b', childz, 'Feed:b Nap:b Pump: Custom:b'],
  [[], 'mum', childz, 'Feed:a Nap:a Pump: Custom:a'],
  [[feedOf('a'), { type: 'CUSTOM_GAP_DAY', childKey: 'a' }], 'a', childz, 'Feed:b Nap:a Pump: Custom:a'],
  [[feedOf('a'), feedOf('b'), { type: 'PUMP_GAP_DAY' }], 'a', childz, 'Nap:a Custom:a'],
  [[], 'mum', [mother], ''],
  [[], null, childz, ''],
])('kinds that may be added beside %j, with %s selected', (reminders, selected, profiles, kinds) => {
  // The entries of an array are pairs of index and item, so the reminders get the keys 0, 1 and so
  // on.
  const allowed = getAllowedReminderTypeWithChildKeyz(Object.fromEntries(reminders.entries()), selected, profiles)
  expect(allowed.map(({ childKey = '', reminderType }) => `${reminderType.label}:${childKey}`).join(' ')).toBe(kinds)
})

test('the list has pumping first, then one-time reminders that are still to come, then the babies in their order and by the names they have now', () => {
  const once = (minutes: number): Reminder => ({ type: 'SIMPLE', endDt: new Date(minutes * MINUTE) })
  const reminderz: Record<string, Reminder> = {
    1: { ...feedOf('a'), childName: 'Your Baby' },
    2: feedOf('b'),
    3: once(9),
    4: once(6),
    5: once(5),
    6: { type: 'PUMP_GAP_DAY' },
  }
  const records = { childz, childzTrackSummaryDayz: null, familyUserConfigz: null }
  const rows = toRows(reminderz, records, new Date(5 * MINUTE), uiConfig())
  // It is minute 5. Reminder 5 is due at that very moment and is left out; 4 rings at minute 6 and
  // so precedes 3 at minute 9. Baby 'b' has index 0, which puts 2 before 1.
  expect(rows.map(({ key }) => key)).toEqual([...'64321'])
  // The last row was stored with the name 'Your Baby' but shows the profile's present one.
  expect(rows.at(-1)?.label).toBe('Feed Reminder for A')
})

// Pumping belongs to no baby: although 'b' is selected, no child fields are expected and the hours
// are not those of 'b'.
test.each([
  [feed, 'a', { childKey: 'a', childName: 'A', familyKey: 'home', nightBeginEnd: standardNight }],
  [feed, 'b', { childKey: 'b', childName: 'B', familyKey: 'home', nightBeginEnd: ownNight }],
  [pump, 'b', { nightBeginEnd: { begin: { hours: 11, minutes: 59 }, end: { hours: 0 } } }],
])('a new gap reminder is stored with the hours that it showed (%#)', async (gap, childKey, fields) => {
  const support = new GapSupport(gap, user, { childKey })
  // another kind may have been chosen on its page, and the page left by the back key
  await support.save({ ...support.createEmptyForm(), duration: HOUR, type: 'CUSTOM_GAP_DAY' })
  // The type must be that of the editor, not the CUSTOM_GAP_DAY which the form carried.
  expect(await stored()).toEqual([
    { ...fields, disabled: false, duration: HOUR, key: anyKey, notificationKey: anyKey, type: gap.kind.key },
  ])
})

// A duration out of range is an error of its field, whereas a missing baby concerns the whole
// form.
test.each([
  [{ duration: 0 }, { duration: 'outOfRange_feedGapDay' }],
  [{ duration: HOUR, childKey: 'gone' }, { form: 'childGone' }],
])('a feed reminder with %j is refused', async (fields, formError) => {
  const support = new GapSupport(feed, user, { childKey: 'a' })
  await expect(support.save({ ...support.createEmptyForm(), ...fields })).rejects.toMatchObject({ formError })
  // The refusal has to come before anything is written.
  expect(await stored()).toEqual([])
})

test('an edited reminder stays off and keeps its notifications; one whose baby is gone can’t be saved', async () => {
  const kept = { disabled: true, duration: HOUR, nightBeginEnd: ownNight, notificationKey: '7' }
  // Both reminders hold hours that differ from the standard night, and the second names a baby
  // that isn't among the profiles.
  await model.setItemz({ 1: { ...feedOf('a'), ...kept, childName: 'Baby' }, 2: { ...feedOf('gone'), ...kept } })
  const [edit, orphan] = [
    new GapSupport(feed, user, { reminderKey: '1' }),
    new GapSupport(feed, user, { reminderKey: '2' }),
  ]
  await edit.save({ ...(await edit.loadForm()) })
  // The name is refreshed from 'Baby' to 'A', while the hours stay as stored even though the
  // profile of 'a' has none.
  expect(await model.getItem('1')).toMatchObject({ ...kept, childName: 'A' })
  expect(orphan.canSave({ ...(await orphan.loadForm()) })).toBe(false)
})

test('a custom reminder has eight notification keys, which an edit keeps', async () => {
  const create = new ScheduleSupport(custom, user, { childKey: 'a' })
  await create.save({ ...withCount(create.createEmptyForm(), 2, standardNight), name: 'Drops' })
  const [first] = await stored()
  // The day lasts from 7 to 19, twelve hours. Two times cut it into three parts of four hours,
  // hence 11 and 15. The eight keys don't depend on that count of two.
  expect(first).toEqual({
    childKey: 'a',
    childName: 'A',
    disabled: false,
    familyKey: 'home',
    key: anyKey,
    name: 'Drops',
    nightBeginEnd: standardNight,
    notificationKeyz: Array(8).fill(anyKey),
    scheduleTimePartialz: [11, 15].map((hours) => ({ hours, minutes: 0 })),
    scheduleTypeKey: 'FIXED',
    type: 'CUSTOM_GAP_DAY',
  })
  const edit = new ScheduleSupport(custom, user, { reminderKey: first?.key })
  await edit.save((await edit.loadForm()) ?? edit.createEmptyForm())
  // Equality with the first version shows that the edit replaced the item under its old key and
  // made no new notification keys.
  expect(await stored()).toEqual([first])
})

// One minute from 10:15:40 would be 10:16:40, but the reminder is expected at the full minute, 20
// seconds after it was set. Two minutes keep their seconds.
test.each([
  [1, '10:16:00'],
  [2, '10:17:40'],
])('a one-time reminder of %i minutes, set at 10:15:40, rings at %s', async (minutes, time) => {
  setClock(new Date('2026-03-01T10:15:40'))
  await new SimpleReminderSupport('reminder', user, {}).save({ duration: minutes * MINUTE, trackGroupKey: null })
  expect(await stored()).toMatchObject([{ endDt: new Date(`2026-03-01T${time}`) }])
})
