/** The same moments, read where the clocks are changed and on the other side of the ocean. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import { openApp } from './browser'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
})
afterAll(() => app?.close())

test('a sleep through the change of clocks lasts as long as it did, here and in another zone', async () => {
  const nowDt = new Date('2026-11-01T15:00:00Z')
  // in New York from 11 PM to 6 AM, in the night in which 1 o'clock comes twice
  const sleep = {
    trackTypeKey: 'SLEEP',
    beginDt: new Date('2026-11-01T03:00:00Z'),
    endDt: new Date('2026-11-01T11:00:00Z'),
    tz: 'America/New_York',
  }
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: -1, nowDt, more: [sleep as TrackForm] })
  for (const [timezoneId, times, today] of [
    ['America/New_York', 'YD 11:00 PM – 6:00 AM', '7h 0m total sleep'],
    ['Europe/Berlin', '4:00 AM – 12:00 PM', '8h 0m total sleep'],
  ] as const) {
    const phone = await app.newPhone({ timezoneId })
    await phone.page.clock.install({ time: nowDt })
    await phone.page.reload()
    await phone.logIn('anna@home.test')
    await expect.poll(() => phone.read('section_SLEEP')).toContain(`${times} 8h 0m`)
    await phone.press('todaySummary')
    await expect.poll(async () => (await phone.page.innerText('body')).replace(/\s+/g, ' ')).toContain(today)
  }
})
