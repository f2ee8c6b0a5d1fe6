/*
 * Checks which baby a reminder is about and whether it may sound, given what each family has
 * switched on. The pump reminder names no baby, so one is chosen from the list by settings and by
 * the latest pumping; the others stay with their own. All cases share two families, with Ada and
 * Mia in one and Zoe in the other.
 */
import { expect, test } from 'vitest'
import type { Reminder } from '~/commons/reminder/types'
import type { Track, TrackTypeKey } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { TrackSummaryValue } from '~/model/familyModel/read/summary'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { FamilyUserConfig } from '~/model/userModel/mergedModelz'
import { followProfile, isOfFamily, toPlan } from './plan'

const baby = (key: string, familyKey: string) => ({ key, familyKey, childTypeKey: 'CHILD', name: key }) as ListedChild
const [ada, mia, zoe] = [baby('Ada', 'home'), baby('Mia', 'home'), baby('Zoe', 'work')]
/**
 * Turns on the three activities apart from those named, so without() has all of them on.
 */
const without = (...off: TrackTypeKey[]) =>
  FamilyUserConfigKeyz.fromTrackTypeConfig(
    (['PUMP', 'SLEEP', 'FEED.BOTTLE'] as const).map((key) => [key, !off.includes(key)]),
  )
/** By family, and by baby where that differs. */
type Config = ReturnType<typeof without> & { childz?: Record<string, ReturnType<typeof without>> }
const configOf = (home: Config, work: Config) => (familyKey: string) =>
  (familyKey === 'home' ? home : work) as FamilyUserConfig
/**
 * The summary of a day whose last pumping was at that hour; a later hour makes a family the one
 * that pumped last.
 */
const pumped = (hour: number): TrackSummaryValue => {
  const last = { trackTypeKey: 'PUMP', trackGroupKey: 'PUMP', beginDt: new Date(2026, 2, 10, hour) } as Track
  return { PUMP: { minDt: new Date(2026, 2, 10), trackz: [last], PUMP: { last } } }
}

const pump: Reminder = { type: 'PUMP_GAP_DAY' }
const [on, off] = [without(), without('PUMP')]
// The two numbers are the hours of the last pumping at home and at work, with 0 for none. At 9 and
// 10 Zoe's family wins, unless pumping is off there too, as in the last row.
test.each<[string, Config, Config, number, number, string | undefined]>([
  ['the first baby', on, on, 9, 0, 'Ada'],
  ['the second, when pumping is off for the first', { ...on, childz: { Ada: off } }, on, 9, 0, 'Mia'],
  ['the other family, when pumping is off here', off, on, 9, 0, 'Zoe'],
  ['the family that pumped last', on, on, 9, 10, 'Zoe'],
  ['nobody, when pumping is off everywhere', off, off, 9, 10, undefined],
])('the pump reminder follows %s', (_, home, work, atHome, atWork, expected) => {
  const dayOf = (childKey: string) => {
    const hour = childKey === 'Zoe' ? atWork : atHome
    return hour ? pumped(hour) : undefined
  }
  expect(toPlan(pump, [ada, mia, zoe], configOf(home, work), dayOf)?.childKey).toBe(expected)
})

test('news from a family in which pumping is off leave the pump reminder as it is', () => {
  // The pump reminder belongs to no single family, so one with pumping off has no say in it.
  expect(isOfFamily(pump, [zoe], configOf(on, off))).toBe(false)
  expect(isOfFamily(pump, [ada], configOf(on, off))).toBe(true)
  // a feed reminder that must be silent is cancelled
  expect(isOfFamily({ type: 'FEED_GAP_DAY', childKey: 'Zoe' }, [zoe], configOf(on, without('FEED.BOTTLE')))).toBe(true)
})

test('a reminder at fixed times takes on the baby’s new name, and is silent while its activity is off', () => {
  const nap: Reminder = { type: 'SLEEP_GAP_DAY', scheduleTypeKey: 'FIXED', childKey: 'Mia', childName: 'Your baby' }
  const follow = (reminder: Reminder, home = on) => followProfile(reminder, [ada, mia], configOf(home, on))
  const named = follow(nap)
  expect(named).toMatchObject({ childName: 'Mia', isHidden: false })
  // With nothing to change the very same object comes back, so identity shows whether there is
  // something to save.
  expect(follow(named)).toBe(named)
  const hidden = follow(named, without('SLEEP'))
  expect(hidden).toMatchObject({ isHidden: true })
  // Hiding can be undone: the reminder is kept, and sounds again once sleep is back on.
  expect(follow(hidden)).toMatchObject({ isHidden: false })
  // Three kinds are left alone even with sleep off: one whose baby isn't in the list, one without
  // fixed times and one that names no baby.
  for (const other of [{ ...nap, childKey: 'gone' }, { ...nap, scheduleTypeKey: 'WAKE_WINDOW' }, pump] as Reminder[])
    expect(follow(other, without('SLEEP'))).toBe(other)
})
