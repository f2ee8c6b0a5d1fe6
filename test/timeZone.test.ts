/** Days and times of day where midnight, a change of clocks or an ocean lies between entering and reading them. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import { Decimal } from '../src/util/decimal'
import { openApp } from './browser'
import { Editor } from './editor'
import { keptText } from './kept'
import { watchRecords } from './records'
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

test('a day that was entered in New York is the same day in Chicago, and stays it when its entry is changed there', async () => {
  const nowDt = new Date('2026-11-17T04:00:00Z')
  const born = { type: 'CHILD', name: 'Zoe', birthDate: '2022-11-16', gender: 'FEMALE' }
  const on = (trackTypeKey: TrackForm['trackTypeKey'], day: Date, fields: Partial<TrackForm>): TrackForm => ({
    trackTypeKey,
    beginDt: day,
    tz: 'America/New_York',
    ...fields,
  })
  const [birthday, fourth] = [new Date(2022, 10, 16), new Date(2026, 10, 16)]
  const trackz = [
    on('GROW', birthday, { weight: Decimal('3.4'), weightUnitKey: 'KG' }),
    on('GROW', new Date(2022, 10, 26), { weight: Decimal('2.3'), weightUnitKey: 'KG' }),
    on('GROW.MILESTONE', fourth, { milestoneName: 'Is keen to help out' }),
    on('MEDICAL.VACCINE', fourth, { vaccinez: { MMR: {} }, note: 'At the clinic' }),
    on('ALBUM', fourth, { albumName: 'First candles' }),
    // where it has begun already
    on('ALBUM', new Date(2026, 10, 17), { albumName: 'First kiwi', tz: 'Pacific/Auckland' }),
  ]
  const family = await seedFamily({
    url: app.server.url,
    email: 'zoe@home.test',
    days: -1,
    nowDt,
    profiles: { zoe: { stored: born, trackz } },
  })
  const phone = await app.newPhone({ timezoneId: 'America/Chicago' })
  await phone.page.clock.install({ time: nowDt })
  await phone.page.reload()
  await phone.logIn(family.email)
  const open = (page: string, params: object = {}) =>
    phone.open(`child/history/${page}`, { childKey: 'zoe', familyKey: family.familyKey, ...params })
  const rows = phone.page.getByTestId('trackRow').filter({ visible: true })
  const seen = () => expect.poll(async () => (await rows.allInnerTexts()).join(' | ').replace(/\s+/g, ' '))

  await open('grow')
  await expect.poll(() => phone.read('growSummary')).toMatch(/Nov 26, 2022 .*Weight 2.3 kg Girls Percentile 1st/)
  await phone.tap('List')
  await seen().toMatch(/Weight 3.4 kg Girls Percentile 64th Birth$/)
  await open('grow/milestone', { trackTypeKey: 'GROW.MILESTONE' })
  await phone.page.getByRole('checkbox', { checked: true, name: /Is keen to help out Age 4 years/ }).waitFor()
  await open('album', { trackTypeKey: 'ALBUM' })
  await seen().toMatch(/First kiwi Nov 17, 2026 • Age 4 years.* \| First candles Nov 16, 2026 • Age 4 years/)
  await open('medical', { trackGroupKey: 'MEDICAL', trackTypeKey: 'MEDICAL.VACCINE' })
  await phone.see('Nov 16, 2026', 'MMR')

  // changed here, in the evening of that day
  const stored = await watchRecords(app.server.url, family)
  const vaccine = async () => Object.values(await stored.all()).find(({ type }) => type === 'MEDICAL.VACCINE')
  const before = await vaccine()
  expect(before?.beginDt).toBe(Date.parse('2026-11-16T00:00-05:00'))
  await rows.first().click()
  const editor = await new Editor(phone, 'Vaccine').loaded()
  await expect.poll(() => phone.read('beginDt!editor')).toBe('Date Today')
  await editor.type('note', ', asleep')
  await editor.save()
  await expect
    .poll(vaccine)
    .toMatchObject({ note: 'At the clinic, asleep', beginDt: before?.beginDt, ord: before?.ord })
  await rows.first().click()
  await editor.loaded()
  await phone.pickDate('beginDt', new Date(2026, 10, 12))
  await editor.save()
  await expect.poll(vaccine).toMatchObject({ beginDt: Date.parse('2026-11-12T00:00-05:00'), tz: 'America/New_York' })
  await stored.close()
})

test('after midnight, the time of the evening before can be picked', async () => {
  const nowDt = new Date('2026-03-10T01:40:20-04:00')
  const seed = await seedFamily({ url: app.server.url, email: 'owl@home.test', days: -1, nowDt })
  const stored = await watchRecords(app.server.url, seed)
  const phone = await app.newPhone({ timezoneId: 'America/New_York' })
  await phone.page.clock.install({ time: nowDt })
  await phone.page.reload()
  await phone.logIn(seed.email)

  const diaper = await new Editor(phone, 'Diaper').add('DIAPER')
  const row = expect.poll(() => phone.read('beginDt!editor'))
  await diaper.pickTime('Time', '11:40 PM')
  await row.toBe('Time Yesterday 11:40 PM')
  await diaper.pickTime('Time', '12:10 AM')
  await row.toBe('Time Today 12:10 AM')
  await diaper.pickTime('Time', '11:40 PM')
  await diaper.toggle('wet')
  await diaper.save()

  const sleep = await new Editor(phone, 'Sleep').add('SLEEP')
  await sleep.pickTime('Start Time', '11:50 PM')
  await sleep.pickTime('End Time', '1:10 AM')
  await phone.see('11:50 PM', '1:10 AM')
  await sleep.save()
  const at = (text: string) => Date.parse(`2026-03-${text}-04:00`)
  await expect.poll(stored.added).toMatchObject([
    { type: 'DIAPER', beginDt: at('09T23:40') },
    { type: 'SLEEP', beginDt: at('09T23:50'), endDt: at('10T01:10') },
  ])
  await stored.close()
})

test('an app that comes into sight further west starts anew, also offline; an open entry comes back, another form is finished first', async () => {
  const nowDt = new Date('2026-06-10T04:30:00Z')
  const changed = { trackTypeKey: 'DIAPER', beginDt: new Date('2026-06-10T02:00:00Z'), diaperTypePee: true, tz: 'UTC' }
  const { email } = await seedFamily({
    url: app.server.url,
    email: 'west@home.test',
    days: 0,
    nowDt: new Date('2026-06-09T12:00:00Z'),
    more: [changed as TrackForm],
  })
  const phone = await app.newPhone()
  const { page } = phone
  const session = await page.context().newCDPSession(page)
  const show = (visible: boolean) =>
    page.evaluate((hidden) => {
      Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, !visible)
  const travel = async (timezoneId: string) => {
    await show(false)
    await session.send('Emulation.setTimezoneOverride', { timezoneId })
    await show(true)
  }
  const lastDiaper = expect.poll(() => phone.read('section_DIAPER'))
  await session.send('Emulation.setTimezoneOverride', { timezoneId: 'America/New_York' })
  await page.clock.install({ time: nowDt })
  await page.reload()
  await phone.logIn(email)
  await lastDiaper.toContain('YD 10:00 PM')
  await phone.installed()
  await page.context().setOffline(true)

  await travel('America/Chicago')
  await lastDiaper.toMatch(/(?<!YD )9:00 PM/)

  const diaper = await new Editor(phone, 'Diaper').add('DIAPER')
  await diaper.type('note', 'on the plane')
  await expect.poll(() => keptText(page, '.navState')).toContain('on the plane')
  await travel('America/Denver')
  await expect.poll(() => phone.read('section_DIAPER')).toContain('8:00 PM')
  expect(await phone.at('note').inputValue()).toBe('on the plane')
  await diaper.toggle('wet')
  await diaper.save()

  await phone.press('#tabAccount')
  await phone.tap('Family')
  await phone.tap('Mia')
  await phone.type('name', 'Mia Sky')
  await travel('America/Los_Angeles')
  await page.waitForTimeout(3000)
  expect(await phone.at('name').inputValue()).toBe('Mia Sky')
  await phone.tap('Save')
  await lastDiaper.toContain('7:00 PM')
  await phone.see('Mia Sky')
  expect(phone.errors).toEqual([])
})
