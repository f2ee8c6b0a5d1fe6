/*
 * Runs takeDue with made-up alarms, times and page states, so no timer is involved. The first
 * table moves the clock around one noon and checks which alarms stay pending, are held back or are
 * shown. After that, the result of one call is fed into another, as a page would do after
 * sleeping. The last table also changes the time zone of the process between two calls.
 */
import { afterEach, expect, test } from 'vitest'
import { type Alarms, type PendingNotification, takeDue } from './takeDue'

/**
 * The ending completes the offset, not the time: "05T13:00-10" becomes 2026-03-05T13:00-10:00.
 */
const at = (text: string) => new Date(`2026-03-${text}:00`)
/**
 * Only "drops" gets a family as its subject, and without that takeDue would never hold it back.
 */
const alarm = (id: string, time: Date, more?: Partial<PendingNotification>): PendingNotification => ({
  notification: { id, title: id, body: '', data: {} },
  trigger: { timestamp: Number(time), ...(id === 'drops' && { subject: { familyKey: 'family1' } }) },
  ...more,
})
const ids = (list: Alarms['pending' | 'missed']) => list.map(({ notification }) => notification.id).join()

const noon = at('05T12:00+00')
/** "bath" is the user's own, "drops" are for a baby, and the back end keeps "feed" in line with the records. */
const alarms: Alarms = {
  pending: ['drops', 'feed', 'bath'].map((id) => alarm(id, noon)),
  missed: [],
  handed: { endpoint: 'https://push.example.org', followed: ['feed'] },
}
/**
 * With 5000 ms, ten seconds late already counts as away. The page below has the default of 30
 * seconds, so the same delay counts as present.
 */
const closed = { asleepMs: 5000, hasNews: false }
const woken = { hasNews: false }
const informed = { hasNews: true }
// At 600 s "feed" is in none of the lists: the back end follows it and it is over 30 s late, so it
// is left to the push. At 10 s it is still shown, even in an app just opened.
test.each([
  ['before their time', -1, woken, 'drops,feed,bath', '', ''],
  ['in time', 0, woken, '', '', 'drops,feed,bath'],
  ['on a busy phone', 10, woken, '', '', 'drops,feed,bath'],
  ['in an app that has just been opened', 10, closed, '', 'drops', 'feed,bath'],
  ['on a phone that slept', 600, woken, '', 'drops', 'bath'],
  ['once there is news of the family', 600, informed, '', '', 'drops,bath'],
])('%s, %i s late', (_, seconds, page, pending, missed, shown) => {
  const taken = takeDue(alarms, new Date(Number(noon) + seconds * 1000), page)
  expect([ids(taken.pending), ids(taken.missed), ids(taken.toShow)]).toEqual([pending, missed, shown])
})

test('what was held back is shown with the news, and gives way to a newer one of its own', () => {
  const drops = alarm('drops', noon, { daily: { hours: 12 } })
  const slept = takeDue({ ...alarms, pending: [drops] }, at('05T13:00+00'), woken)
  // Both times start from the same held-back state. A minute later the missed entry itself comes
  // out; a day later the pending one is due again under the same id and replaces it.
  const shownAt = (time: Date) => takeDue({ ...alarms, ...slept }, time, informed).toShow.map(({ dueMs }) => dueMs)
  expect(shownAt(at('05T13:01+00'))).toEqual([Number(noon)])
  expect(shownAt(at('06T13:00+00'))).toEqual([Number(at('06T12:00+00'))])
})

const home = process.env.TZ
afterEach(() => {
  process.env.TZ = home
})
const [newYork, honolulu, tokyo] = ['America/New_York', 'Pacific/Honolulu', 'Asia/Tokyo']
// The columns are zone and time of the first call, zone and time of the second, what the second
// shows, and when the alarm rings next. In the last row the offset goes from -05 to -04 because
// summer time begins in New York on 8 March 2026.
test.each([
  ['had not come that day', newYork, '05T12:00-05', honolulu, '05T12:01-05', [], '05T13:00-10'],
  ['had come that day', newYork, '05T13:00-05', honolulu, '05T20:00-05', [], '06T13:00-10'],
  ['had come hours ago', newYork, '05T13:00-05', honolulu, '05T14:00-05', [], '05T13:00-10'],
  ['was missed on the way', newYork, '04T12:00-05', honolulu, '05T08:00-10', ['04T13:00-10'], '05T13:00-10'],
  ['was missed there', honolulu, '04T12:00-10', newYork, '05T15:00-05', ['05T13:00-05'], '06T13:00-05'],
  ['had passed there', honolulu, '05T12:00-10', newYork, '05T18:00-05', ['05T13:00-05'], '06T13:00-05'],
  ['had come the evening before', tokyo, '05T14:00+09', honolulu, '05T12:00-10', [], '05T13:00-10'],
  ['was missed for days', newYork, '06T12:00-05', newYork, '09T15:00-04', ['09T13:00-04'], '10T13:00-04'],
])('a daily one at 1 PM keeps its time of day: %s', (_, from, left, to, opened, shown, next) => {
  process.env.TZ = from
  // setHours works in the zone of the process, so the zone has to be set before this line.
  const daily = alarm('bath', new Date(at(left).setHours(13)), { daily: { hours: 13 } })
  // Settles what rang before the journey: where the first time is 1 PM or later, the alarm moves
  // on to the next day here.
  const { pending } = takeDue({ ...alarms, pending: [daily] }, at(left), woken)
  process.env.TZ = to
  const taken = takeDue({ ...alarms, pending }, at(opened), woken)
  expect(taken.toShow.map(({ dueMs }) => new Date(dueMs))).toEqual(shown.map(at))
  expect(taken.pending.map(({ trigger }) => new Date(trigger.timestamp))).toEqual([at(next)])
})
