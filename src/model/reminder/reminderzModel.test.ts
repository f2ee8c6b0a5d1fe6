/*
 * Runs the reminders model against an in-memory platform, on each of the two systems, and compares
 * the pending notifications with what was saved. The model is loaded anew for every test, after
 * its platform is installed, and the clock is turned by hand, so that firing and expiry happen at
 * exact instants.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Reminder } from '~/commons/reminder/types'
import type { MemoryPlatform } from '~/platform/memory'
import type { ReminderzModel as Model } from './reminderzModel'

let phone: MemoryPlatform
let model: Model
/**
 * Sorted as text, so '11' comes before '2'; the order in which they were scheduled doesn't matter.
 */
const pending = async () => (await phone.notifications.pending()).map(({ notification }) => notification.id).sort()
const simple = (hour: number): Reminder => ({
  type: 'SIMPLE',
  beginDt: new Date(2026, 2, 1, 9),
  endDt: new Date(2026, 2, 1, hour),
})
/**
 * Three keys for two times: a save asserts that there is one key more than times, and '13' stays
 * unused here.
 */
const daily: Reminder = {
  type: 'CUSTOM_GAP_DAY',
  notificationKeyz: ['11', '12', '13'],
  scheduleTimePartialz: [{ hours: 8 }, { hours: 20 }],
}

const home = process.env.TZ
afterEach(() => {
  process.env.TZ = home
})

describe.each(['ios', 'android'] as const)('on %s', (os) => {
  beforeEach(async () => {
    // the app's modules look at the system only once
    vi.resetModules()
    const [{ installPlatform }, { memoryPlatform }] = await Promise.all([
      import('~/platform'),
      import('~/platform/memory'),
    ])
    phone = memoryPlatform({ os })
    installPlatform(phone)
    const { ReminderzModel } = await import('./reminderzModel')
    model = new ReminderzModel('anna')
  })

  test('notifications follow every change of the reminders', async () => {
    phone.turnClock(new Date(2026, 2, 1, 9))
    // Started together on purpose: each save reads and rewrites the whole map, so overlapping ones
    // would lose each other's reminders.
    await Promise.all([model.setItem('1', simple(10)), model.setItem('2', simple(12)), model.setItem('3', daily)])
    expect(await pending()).toEqual(['1', '11', '12', '2'])

    await model.setItem('3', { ...daily, disabled: true })
    expect(await pending()).toEqual(['1', '2'])

    // the first one has fired in the meantime, and goes with the next save
    phone.turnClock(new Date(2026, 2, 1, 11))
    // Reminder 2 is deleted, 3 comes back on, 4 is dropped for its unknown type, and 1 ended at
    // 10:00, an hour before the clock's 11:00.
    await model.setItemz({ 2: null, 3: daily, 4: { type: 'NEWER' as 'SIMPLE' } })
    expect(await pending()).toEqual(['11', '12'])
    expect(Object.keys(await model.get())).toEqual(['3'])

    await model.setItem('3', null)
    expect(await pending()).toEqual([])
    // The last deletion removes the storage entry itself and leaves no empty map behind.
    expect(await phone.prefs.keys()).toEqual([])
  })

  test.each([
    ['America/New_York', 2, '2027-03-13T20:00-05:00', '2027-03-14T03:00-04:00', '2027-03-15T02:00-04:00'],
    ['Africa/Cairo', 0, '2027-04-29T20:00+02:00', '2027-04-30T01:00+03:00', '2027-05-01T00:00+03:00'],
  ])(
    'in %s, a daily one at %i:00 is late only in the night in which the clocks skip it',
    async (zone, hours, ...times) => {
      const [saved = '', late = '', next = ''] = times
      const nextMs = async () => (await phone.notifications.pending()).map(({ trigger }) => trigger.timestamp)
      process.env.TZ = zone
      phone.turnClock(new Date(saved))
      await model.setItem('3', { ...daily, scheduleTimePartialz: [{ hours }] })
      // In New York 2:00 doesn't exist that night, so it rings at 3:00 summer time; the day after
      // it is back at 2:00.
      expect(await nextMs()).toEqual([Date.parse(late)])
      phone.turnClock(new Date(late))
      expect(await nextMs()).toEqual([Date.parse(next)])
    },
  )

  test('a stored record without type is a one-time reminder, one of an unknown type none', async () => {
    await phone.prefs.set('anna.reminderz', '{"a":{"endDt":1772352000000},"b":{"type":"NEWER"}}')
    expect(await model.get()).toEqual({ a: { key: 'a', type: 'SIMPLE', endDt: new Date(1772352000000) } })
    await model.clear()
  })
})
