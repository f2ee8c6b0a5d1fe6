/*
 * Checks when reminders fire and what the list says about them, with fixed dates and the current
 * time passed in as an argument. Short texts such as '2 10:15' become dates through `at`, and
 * results return to a like form through `shown`. `plan` puts a recurring reminder through both
 * `toNextNotificationz` and `toDetail`, whose answers can differ: one that is due or missed has no
 * notification to plan but still has a text. Daily and one-time notifications are checked through
 * `toNotificationz`.
 */
import { describe, expect, test } from 'vitest'
import { toDayBeginEndDt } from '~/commons/reminder/dayWindow'
import type { Reminder } from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
import { uiConfig } from '~/ui/uiConfig'
import { HOUR, MINUTE, type TimePartial } from '~/util/date'
import { ReminderType } from '.'

const ui = uiConfig()
/** "2 10:15" is the second day of the month. */
const at = (text: string): Date => {
  // The day must be a single digit, since a zero is put before it. Seconds are added only to a
  // time of five characters, so '2 10:15:40' keeps its own. Without an offset the text is read as
  // local time, which is also what `shown` prints.
  const [day = '', time = ''] = text.split(' ')
  return new Date(`2026-03-0${day}T${time.length === 5 ? `${time}:00` : time}`)
}
/**
 * Cuts at fixed places, so the hour needs two digits: '07:00', not '7:00'.
 */
const clock = (text: string): TimePartial => ({ hours: Number(text.slice(0, 2)), minutes: Number(text.slice(3)) })
const night = { begin: clock('19:00'), end: clock('07:00') }
/**
 * Time formatting may put a no-break or narrow no-break space before AM and PM; the expected texts
 * use ordinary ones.
 */
const plain = (text: string | undefined) => text?.replace(/[\u00a0\u202f]/g, ' ')
const shown = (dt: Date | undefined) => dt && `${dt.getDate()} ${dt.toTimeString().slice(0, 8)}`

// A day runs from the end of one night to the begin of the next. At 03:00 the day before still
// counts, so both bounds lie on the 1st. A night from 01:00 pushes the day's end onto the 3rd, and
// equal times give a day of no length.
test.each([
  ['19:00', '07:00', '2 10:00', '2 07:00:00', '2 19:00:00'],
  ['19:00', '07:00', '2 22:00', '2 07:00:00', '2 19:00:00'],
  ['19:00', '07:00', '2 03:00', '1 07:00:00', '1 19:00:00'],
  ['01:00', '06:00', '2 10:00', '2 06:00:00', '3 01:00:00'],
  ['07:00', '07:00', '2 10:00', '2 07:00:00', '2 07:00:00'],
])('with the night %s to %s, the day of %s goes from %s to %s', (begin, end, dt, from, to) => {
  const { dayBeginDt, dayEndDt } = toDayBeginEndDt({ begin: clock(begin), end: clock(end) }, at(dt))
  expect([shown(dayBeginDt), shown(dayEndDt)]).toEqual([from, to])
})

/** When the notification comes, and what the list says. */
function plan(reminder: Reminder, now: string, trackz: Partial<Track>[]) {
  const full = {
    key: 'r',
    notificationKey: '1',
    notificationKeyz: '12345678'.split(''),
    nightBeginEnd: night,
    childName: 'Mia',
    ...reminder,
  }
  const type = ReminderType.of(full)
  const tracks = trackz.map((track, i) => ({ key: `t${i}`, ...track }) as Track)
  // 'Mia B' differs from the `childName` above, which shows that the message takes its name from
  // this argument.
  const next = type?.toNextNotificationz?.(full, {}, tracks, { name: 'Mia B' }, at(now))[0]
  return [shown(next?.date), next?.message, plain(type?.toDetail(full, at(now), ui, { trackz: tracks }).detail)]
}

describe('after the latest feed', () => {
  const feed = (time: string): Partial<Track> => ({ trackTypeKey: 'FEED.BOTTLE', beginDt: at(time) })
  const running: Partial<Track> = {
    trackTypeKey: 'FEED.BREAST',
    beginDt: at('2 10:00'),
    breastLeftBeginDt: at('2 10:00'),
  }
  const hours = (n: number, more?: Reminder): Reminder => ({ type: 'FEED_GAP_DAY', duration: n * HOUR, ...more })
  const message = '🍼 Feeding Reminder for Mia B'
  // The night includes its begin but not its end: 17:00 plus 2 hours is 19:00 and stays silent,
  // while 04:00 plus 3 hours is 07:00 and fires. Seconds are dropped, so a feed at 10:15:40 gives
  // 12:15:00.
  test.each<[string, Reminder, string, Partial<Track>[], ReturnType<typeof plan>]>([
    [
      'cut to the minute',
      hours(2),
      '2 11:00',
      [feed('2 10:15:40')],
      ['2 12:15:00', message, 'Next feeding in 1h 15m at 12:15 PM'],
    ],
    ['none at night', hours(3), '2 17:00', [feed('2 16:30')], [undefined, undefined, '3h 0m recurring reminder']],
    [
      'exactly at the begin of the night',
      hours(2),
      '2 17:30',
      [feed('2 17:00')],
      [undefined, undefined, '2h 0m recurring reminder'],
    ],
    [
      'exactly at its end',
      hours(3),
      '2 04:30',
      [feed('2 04:00')],
      ['2 07:00:00', message, 'Next feeding in 2h 30m at 7:00 AM'],
    ],
    ['due this minute', hours(2), '2 12:15', [feed('2 10:15')], [undefined, undefined, 'Next feeding now']],
    ['missed', hours(2), '2 13:15', [feed('2 10:15')], [undefined, undefined, 'Past feeding by 1h 0m']],
    ['feeding now', hours(2), '2 10:05', [running], [undefined, undefined, '2h 0m recurring reminder']],
    [
      'switched off',
      hours(2, { disabled: true }),
      '2 11:00',
      [feed('2 10:15')],
      [undefined, undefined, 'Reminder off'],
    ],
  ])('%s', (_, reminder, now, trackz, expected) => expect(plan(reminder, now, trackz)).toEqual(expected))
})

describe('naps', () => {
  const nap = (begin: string, end?: string): Partial<Track> => ({
    trackTypeKey: 'SLEEP',
    beginDt: at(begin),
    ...(end && { endDt: at(end) }),
  })
  const lastNight = nap('1 19:30', '2 06:45')
  const first = nap('2 10:20', '2 11:30')
  const second = nap('2 14:45', '2 16:00')
  // Each window is 3 hours 15 minutes and runs from the last waking, but no earlier than the day's
  // begin: awake at 06:45 counts from 07:00 and gives 10:15. After the second nap, 16:00 plus a
  // window is 19:15, past the night's begin at 19:00, so bedtime comes instead.
  const windows: Reminder = { type: 'SLEEP_GAP_DAY', sleepGapDurationz: [195 * MINUTE, 195 * MINUTE, 195 * MINUTE] }
  // `plan` expects no notification for these, as fixed times are set as daily repeats by
  // `toNotificationz`. A sleep from 09:50 to 10:40 covers the 10:00 nap, which leaves 14:00 as the
  // next.
  const fixed: Reminder = {
    type: 'SLEEP_GAP_DAY',
    scheduleTypeKey: 'FIXED',
    scheduleTimePartialz: [clock('10:00'), clock('14:00')],
  }
  const napMessage = '🛏 Nap Reminder for Mia B'
  // A sleep begun at 07:30 the day before is over 24 hours old and no longer counts as being
  // asleep, whereas one begun ten minutes ago does.
  test.each<[string, Reminder, string, Partial<Track>[], ReturnType<typeof plan>]>([
    [
      'one wake window into the day',
      windows,
      '2 08:00',
      [lastNight],
      ['2 10:15:00', napMessage, 'Next nap in 2h 15m at 10:15 AM'],
    ],
    [
      'awake before the day begins',
      windows,
      '2 06:50',
      [lastNight],
      ['2 10:15:00', napMessage, '2-nap recurring reminder'],
    ],
    [
      'after the first nap',
      windows,
      '2 12:00',
      [first, lastNight],
      ['2 14:45:00', napMessage, 'Next nap in 2h 45m at 2:45 PM'],
    ],
    [
      'bedtime when no nap fits',
      windows,
      '2 17:00',
      [second, first],
      ['2 19:00:00', '🛏 Bedtime Reminder for Mia B', 'Bedtime in 2h 0m'],
    ],
    ['still awake at night', windows, '2 19:30', [second], [undefined, undefined, 'Past bedtime by 30m']],
    [
      'a timer that nobody has stopped for a day',
      windows,
      '2 08:00',
      [nap('1 07:30')],
      ['2 10:15:00', napMessage, 'Next nap in 2h 15m at 10:15 AM'],
    ],
    ['asleep', windows, '2 10:30', [nap('2 10:20')], [undefined, undefined, '2-nap recurring reminder']],
    [
      'a fixed nap that was slept already',
      fixed,
      '2 11:00',
      [nap('2 09:50', '2 10:40')],
      [undefined, undefined, 'Next nap in 3h 0m at 2:00 PM'],
    ],
    [
      'a fixed nap after a timer that nobody has stopped for a day',
      fixed,
      '2 08:00',
      [nap('1 07:30')],
      [undefined, undefined, 'Next nap in 2h 0m at 10:00 AM'],
    ],
  ])('%s', (_, reminder, now, trackz, expected) => expect(plan(reminder, now, trackz)).toEqual(expected))

  test('fixed times come again every day from their next occurrence on', () => {
    const type = ReminderType.byKey.SLEEP_GAP_DAY
    const reminder = { ...fixed, nightBeginEnd: night, notificationKeyz: ['1', '2', '3'], childName: 'Mia' }
    const daily = type.toNotificationz(reminder, {}, at('2 11:00'))
    // At 11:00 the 10:00 time has passed and moves to the 3rd, yet keeps the first key: the order
    // is that of the plan, not of the dates. Bedtime takes the last key.
    expect(daily.map(({ date, key, repeatType }) => [shown(date), key, repeatType])).toEqual([
      ['3 10:00:00', '1', 'day'],
      ['2 14:00:00', '2', 'day'],
      ['2 19:00:00', '3', 'day'],
    ])
    // Two naps and a bedtime need three keys, and with two the call throws rather than drop one.
    expect(() => type.toNotificationz({ ...reminder, notificationKeyz: ['1', '2'] }, {}, at('2 11:00'))).toThrow()
  })
})

test('a custom reminder carries its name', () => {
  const reminder: Reminder = {
    type: 'CUSTOM_GAP_DAY',
    name: 'Vitamin D',
    childName: 'Mia',
    notificationKeyz: ['1', '2'],
    scheduleTimePartialz: [clock('08:00')],
  }
  // At noon 08:00 is over, so the first alert falls on the next day.
  const [first] = ReminderType.byKey.CUSTOM_GAP_DAY.toNotificationz(reminder, {}, at('2 12:00'))
  expect([shown(first?.date), first?.message]).toEqual(['3 08:00:00', '⏰ Vitamin D Reminder for Mia'])
})

test.each([
  [null, '⏰ Reminder', '2h reminder'],
  ['FEED', '⏰ Feed Reminder', '2h feed reminder'],
  ['MEDICAL', '⏰ Medication Reminder', '2h medication reminder'],
] as const)('a one-time reminder about %s', (trackGroupKey, message, label) => {
  // A reminder without a type is taken as a one-time one.
  const type = ReminderType.of({})
  const reminder: Reminder = { key: 'r', trackGroupKey, beginDt: at('2 10:00'), endDt: at('2 12:00') }
  expect(type?.toNotificationz?.(reminder, {}, at('2 10:00'))).toMatchObject([{ key: 'r', message }])
  expect(type?.formatLabel(reminder)).toBe(label)
  expect(type?.filter?.(reminder, at('2 12:00'))).toBe(false)
})
