/*
 * Covers the logic behind the home screen without rendering it: building the sections, reusing
 * unchanged ones, routing presses, picking reminders, offering hidden kinds, delaying background
 * work and counting records across midnight. Small builders make records and a summary shaped like
 * the real one, and most tests feed these through `toHomeSections`. All times hang on one fixed
 * moment, so the expected texts don't depend on the real clock.
 */
import { describe, expect, test, vi } from 'vitest'
import type { Reminder } from '~/commons/reminder/types'
import type { Track, TrackForm, TrackTypeKey } from '~/commons/types'
import { createActions } from '~/kit/section/actions'
import { keepUnchanged, reminderzOf, toHomeSections } from '~/kit/section/sections'
import type { ListedChild } from '~/model/childType'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { TrackSummary } from '~/track/types'
import { uiConfig } from '~/ui/uiConfig'
import { clearForeground, runInBackground, setForeground } from './foreground'
import { getMostRecentHiddenTrack, toWhen } from './hiddenTrack'
import { isInPeriod } from './todaySummaryPeriod'

/**
 * Fixed in UTC; the expected texts below read the same clock times.
 */
const nowDt = new Date('2025-03-10T15:00:00Z')
const at = (time: string) => new Date(`2025-03-10T${time}:00Z`)
const mia = { key: 'mia', familyKey: 'f1', childTypeKey: 'CHILD', name: 'Mia' } as ListedChild
/**
 * The group is the part of the type before the dot: FEED.BOTTLE belongs to FEED, and SLEEP is its
 * own group.
 */
const track = (key: string, trackTypeKey: TrackTypeKey, beginDt: Date, fields: Partial<TrackForm> = {}) =>
  ({ key, trackTypeKey, trackGroupKey: trackTypeKey.split('.')[0], beginDt, ...fields }) as Track
/**
 * Files each record under its group, in the group's list and under its type.
 */
const summaryOf = (...trackz: Track[]): TrackSummary => {
  const summary: Record<string, Record<string, unknown>> = {}
  for (const each of trackz) {
    summary[each.trackGroupKey] ??= { minDt: at('07:00'), trackz: [] }
    const group = summary[each.trackGroupKey] as Record<string, unknown>
    // The first record given of a type becomes its `last`, so pass the newest first when a test
    // uses several of one type.
    group[each.trackTypeKey] ??= { last: each, prevLast: null }
    ;(group.trackz as Track[]).push(each)
  }
  return summary as TrackSummary
}
/**
 * The groups are derived from the types without duplicates, in order of first appearance, so the
 * order of `typez` decides that of the cards.
 */
const sectionsOf = (trackSummary: TrackSummary | null, typez: TrackTypeKey[], now = nowDt) =>
  toHomeSections({
    child: mia,
    familyUserConfig: {
      trackTypeKeyz: typez,
      trackGroupKeyz: [...new Set(typez.map((key) => key.split('.')[0]))] as never,
    },
    nowDt: now,
    reminderz: {},
    trackSummary,
    ui: uiConfig.std,
  })

test('cards stand in the user’s order; another kind of profile’s never appear', () => {
  // Mia is a child, so PARENT_SLEEP gets no card, while the two feed types share one.
  const sections = sectionsOf(null, ['SLEEP', 'PARENT_SLEEP', 'FEED.BOTTLE', 'FEED.BREAST'])
  expect(sections.map(({ label, trackTypeKeyz }) => [label, ...trackTypeKeyz])).toEqual([
    ['Sleep', 'SLEEP'],
    ['Feed', 'FEED.BOTTLE', 'FEED.BREAST'],
  ])
})

test('a card that was switched off stays in its place while the user’s own timer runs, until that was forgotten', () => {
  // A sleep without an end is still running; the hours say how long ago it began.
  const sleep = (hours: number, createUserKey = 'anna') =>
    track('s1', 'SLEEP', new Date(nowDt.getTime() - hours * 3_600_000), { createUserKey })
  // The start time on the left side is what makes this pumping count as running.
  const pump = track('p1', 'PUMP', at('14:50'), { breastLeftBeginDt: at('14:50'), createUserKey: 'anna' })
  // Builds a config with all five types on except those named, keeping the full list so that the
  // place of a switched-off card is still known.
  const off = (...keyz: TrackTypeKey[]) => {
    const all: TrackTypeKey[] = ['DIAPER', 'SLEEP', 'PUMP', 'FEED.BOTTLE', 'FEED.BREAST']
    const trackTypeConfig = all.map((key) => [key, !keyz.includes(key)] as const)
    return { ...FamilyUserConfigKeyz.fromTrackTypeConfig(trackTypeConfig), trackTypeConfig }
  }
  // A second child, for whom pumping stays on in the last case. Mia's screen then needn't keep the
  // card, because the timer can be reached from his.
  const leo = { ...mia, key: 'leo' }
  const cards = (running: Track, familyUserConfig: Parameters<typeof toHomeSections>[0]['familyUserConfig']) =>
    toHomeSections({
      child: mia,
      childz: [mia, leo],
      familyUserConfig,
      nowDt,
      reminderz: {},
      trackSummary: summaryOf(running),
      ui: uiConfig.std,
      userKey: 'anna',
    })
      .map(({ label }) => label)
      .slice(0, 3)
      .join()
  // Only the first of these four sleeps keeps its card: the others have ended, have run for 24
  // hours, or belong to another caregiver.
  expect(cards(sleep(2), off('SLEEP'))).toBe('Diaper,Sleep,Pump')
  expect(cards({ ...sleep(2), endDt: nowDt }, off('SLEEP'))).toBe('Diaper,Pump,Feed')
  expect(cards(sleep(24), off('SLEEP'))).toBe('Diaper,Pump,Feed')
  expect(cards(sleep(2, 'ben'), off('SLEEP'))).toBe('Diaper,Pump,Feed')
  expect(cards(pump, off('PUMP'))).toBe('Diaper,Sleep,Pump')
  // Leo's home screen has it
  expect(cards(pump, { ...off(), childz: { mia: off('PUMP') } })).toBe('Diaper,Sleep,Feed')
})

test('only the card that has changed is drawn again', () => {
  const diaper = track('d1', 'DIAPER', at('12:00'), { diaperTypePee: true })
  const typez: TrackTypeKey[] = ['DIAPER', 'ALBUM', 'GROW.MILESTONE', 'FEED.BOTTLE']
  const before = sectionsOf(summaryOf(diaper), typez)
  const milestone = track('m1', 'GROW.MILESTONE', at('13:00'), { milestoneName: 'Smiles' })
  // Lists the labels of the sections that aren't the same object as before. The identity matters,
  // since that is what spares a memoized card from being drawn.
  const redrawn = (next: ReturnType<typeof sectionsOf>) =>
    keepUnchanged(next, before).flatMap((section, at) => (section === before[at] ? [] : section.label))
  // A copy of the record with equal content must not count as a change.
  expect(redrawn(sectionsOf(summaryOf({ ...diaper }), typez))).toEqual([])
  expect(redrawn(sectionsOf(summaryOf(diaper, milestone), typez))).toEqual(['Growth'])
  // a minute later the diaper is a minute older
  expect(redrawn(sectionsOf(summaryOf(diaper), typez, new Date(nowDt.getTime() + 3_600_000)))).toEqual(['Diaper'])
})

test('presses lead to the right place', () => {
  const routes: [string, object?][] = []
  const actions = createActions(
    { navigate: (...target: unknown[]) => void routes.push(target as [string, object?]) },
    () => ({ childKey: 'mia', familyKey: 'f1', childz: [mia] }),
  )
  // Clears the list first, so the result belongs to this press alone; it is undefined if nothing
  // was opened.
  const press = (act: () => void) => {
    routes.length = 0
    act()
    return routes[0]
  }
  const profile = { childKey: 'mia', familyKey: 'f1' }
  const album = track('a1', 'ALBUM', at('11:00'), { albumName: 'First smile' })
  const weight = track('g1', 'GROW', at('11:00'))
  const running = track('s1', 'SLEEP', at('14:00'))
  // Six types make five cards, as both feeds share one.
  const sections = sectionsOf(summaryOf(running, album, weight), [
    'SLEEP',
    'DIAPER',
    'FEED.BOTTLE',
    'FEED.SOLID',
    'ALBUM',
    'GROW.MILESTONE',
  ])
  // The casts only satisfy the parameter types of the actions; the values are ordinary sections.
  const [sleep, diaper, feed, firsts, grow] = sections as [never, never, never, (typeof sections)[0], never]

  // with the entry itself: a timer must not look stopped until it has been read
  expect(press(() => actions.add(sleep))).toEqual(['/activity/sleep', { ...profile, track: running, trackKey: 's1' }])
  // Nothing is running here, so there is no key and a new entry is opened.
  expect(press(() => actions.add(diaper))).toEqual(['/activity/diaper', { ...profile, trackKey: undefined }])
  expect(press(() => actions.add(grow))).toEqual([
    '/history/grow/milestone',
    { ...profile, subtitle: null, trackTypeKey: 'GROW.MILESTONE' },
  ])
  // With two types on one card the press can't know which is meant, so it opens the choice, whose
  // callback then leads to the entry screen.
  const choice = press(() => actions.add(feed)) as [
    string,
    { trackTypeKeyz: string[]; onChange: (key: string) => void },
  ]
  expect(choice).toMatchObject(['/select/trackType', { trackTypeKeyz: ['FEED.BOTTLE', 'FEED.SOLID'] }])
  expect(press(() => choice[1].onChange('FEED.SOLID'))?.[0]).toBe('/activity/feed/solid')
  expect(press(() => actions.openRow(firsts, firsts.itemz?.[0] ?? {}))).toEqual([
    '/activity/album',
    { ...profile, track: album, trackKey: 'a1' },
  ])
  expect(press(() => actions.openHistory(firsts))?.[0]).toBe('/history/album')
})

test('a card gets the reminders of its profile, and those for all', () => {
  const reminderz = {
    a: { type: 'FEED_GAP_DAY', childKey: 'mia' },
    b: { type: 'FEED_GAP_DAY', childKey: 'ben' },
    c: { type: 'PUMP_GAP_DAY', childKey: 'ben' },
    d: { type: 'SIMPLE' },
  } as Record<string, Reminder>
  // `c` is set for Ben but still appears for Mia, as pumping reminders aren't tied to one profile.
  // `b` is Ben's alone.
  expect(Object.keys(reminderzOf(reminderz, 'mia') ?? {})).toEqual(['a', 'c'])
  // When nothing is left the result is undefined, not an empty object.
  expect(reminderzOf({ d: reminderz.d as Reminder }, 'mia')).toBeUndefined()
})

test.each([
  ['its own sessions', undefined, ['Past session by 3h 0m']],
  ['another family’s, which pumped last', [track('p2', 'PUMP', at('14:00'))], ['Next session in 1h 0m at 4:00 PM']],
  ['what isn’t known yet', [], []],
])('the pump card names the time at which the reminder rings: by %s', (_, pumpTrackz, expected) => {
  // The reminder is due two hours after the last session. From 10:00 that is 12:00, three hours
  // past; from 14:00 it is 16:00, one hour ahead. An empty `pumpTrackz` names no time, even though
  // the summary holds a session.
  const [card] = toHomeSections({
    child: mia,
    familyUserConfig: { trackTypeKeyz: ['PUMP'], trackGroupKeyz: ['PUMP'] },
    nowDt,
    pumpTrackz,
    reminderz: {
      a: { type: 'PUMP_GAP_DAY', duration: 7_200_000, nightBeginEnd: { begin: { hours: 19 }, end: { hours: 7 } } },
    },
    trackSummary: summaryOf(track('p1', 'PUMP', at('10:00'))),
    ui: uiConfig.std,
  })
  // Time formatting may put a no-break space before AM or PM; any white space is made plain before
  // comparing.
  expect(card?.nextz?.map(({ body }) => body.replace(/\s/g, ' '))).toEqual(expected)
})

test('an entry of a kind that is off here is offered, the latest first', () => {
  // The user `x` has no name, so entries by that key can't be offered.
  const find = (...trackz: Track[]) =>
    getMostRecentHiddenTrack({
      enabled: ['SLEEP'],
      ignored: ['PUMP'],
      familyUserz: [{ key: 'ben', name: 'Ben' }, { key: 'x' }],
      nowDt,
      summary: summaryOf(...trackz),
      userKey: 'anna',
    })?.track.key
  const by = (createUserKey: string) => ({ createUserKey })
  expect(find(track('1', 'DIAPER', at('12:00'), by('ben')), track('2', 'FEED.BOTTLE', at('13:00'), by('ben')))).toBe(
    '2',
  )
  // Each fails for one reason: the user's own, an author without a name, a kind that is on.
  const others = [
    track('3', 'DIAPER', at('12:00'), by('anna')),
    track('4', 'DIAPER', at('12:00'), by('x')),
    track('5', 'SLEEP', at('12:00'), by('ben')),
  ]
  // The last two fail as well: pumping is ignored, and the diaper is 24 hours and 1 minute old.
  expect(
    find(
      ...others,
      track('6', 'PUMP', at('12:00'), by('ben')),
      track('7', 'DIAPER', new Date('2025-03-09T14:59:00Z'), by('ben')),
    ),
  ).toBeUndefined()
})

test('when that was', () => {
  // Covers each wording: minutes up to an hour, whole hours below three, then the clock time.
  // 12:01 is 2 hours 59 minutes ago and is rounded down.
  const cases = { '14:59': '1 minute ago', '14:30': '30 minutes ago', '12:01': '2 hours ago', '09:05': 'at 9:05' }
  for (const [time, text] of Object.entries(cases)) expect(toWhen(at(time), nowDt)).toBe(text)
  // Not quite 18 hours ago, but on another date, so no clock time is given.
  expect(toWhen(new Date('2025-03-09T21:05:00Z'), nowDt)).toBe('yesterday')
})

test('other work waits until every screen is filled, and keeps its order', () => {
  // The work is started through `setTimeout`, so the test has to control the timers.
  vi.useFakeTimers()
  const done: number[] = []
  // Two holders at once: clearing one must not release the work.
  const [first, second] = [setForeground(), setForeground()]
  for (const each of [1, 2]) runInBackground(() => done.push(each))
  clearForeground(first)
  vi.runAllTimers()
  expect(done).toEqual([])
  clearForeground(second)
  // Releasing only schedules the work; it never runs inside `clearForeground` itself.
  expect(done).toEqual([])
  vi.runAllTimers()
  expect(done).toEqual([1, 2])
  vi.useRealTimers()
})

describe('what began before midnight counts today', () => {
  // The evening is 1,200,000 ms, or 20 minutes, before midnight: 23:40 on the day before.
  const [evening, morning, midnight] = [at('00:00').getTime() - 1_200_000, at('00:10'), at('00:00')].map(
    (dt) => new Date(dt),
  ) as [Date, Date, Date]
  // Each record begins at 23:40 and is tested against the day that follows, so only its type and
  // fields decide.
  const check = (what: string, type: TrackTypeKey, fields: Partial<TrackForm>, expected: boolean) =>
    test(what, () => {
      expect(isInPeriod(track('t', type, evening, fields), midnight, new Date('2025-03-11T00:00Z'))).toBe(expected)
    })
  check('a pumping that has ended: no', 'PUMP', { endDt: morning }, false)
  // The running left side outweighs the end time, so this counts although the same pumping without
  // it doesn't.
  check('a pumping that still runs: yes', 'PUMP', { endDt: morning, breastLeftBeginDt: evening }, true)
  check('a sleep: yes', 'SLEEP', { endDt: morning }, true)
  check('a feed that still runs: yes', 'FEED.BREAST', { breastLeftBeginDt: evening }, true)
  // Has no duration that could reach into the new day.
  check('a diaper: no', 'DIAPER', {}, false)
})
