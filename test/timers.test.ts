/** A feed, a sleep and a pumping go on while nobody looks, on every caregiver's phone. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays, MINUTE } from '../src/util/date'
import { openApp, type Phone } from './browser'
import { Device } from './device'
import { card, Editor } from './editor'
import { keptText } from './kept'
import { watchRecords } from './records'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let records: Awaited<ReturnType<typeof watchRecords>>
let device: Device
let anna: Phone
let ben: Phone

beforeAll(async () => {
  app = await openApp()
  const { url } = app.server
  const caregiver = { name: 'Ben', email: 'ben@home.test' }
  const seed = await seedFamily({ url, email: 'anna@home.test', days: 0, nowDt: addDays(new Date(), -3), caregiver })
  records = await watchRecords(url, seed)
  device = new Device(url)
  anna = await device.start()
  ben = await app.newPhone()
  await Promise.all([anna.logIn(seed.email), ben.logIn(caregiver.email)])
  await anna.see('Mia')
  await anna.installed()
})
afterAll(async () => {
  await records?.close()
  await device?.remove()
  await app?.close()
})

const timers = [
  { group: 'FEED', choice: 'FEED.BREAST', title: 'Breastfeed', runs: 'Feeding', stop: 'Stop Right' },
  { group: 'SLEEP', title: 'Sleep', runs: 'Sleeping', stop: 'Stop Timer' },
  { group: 'PUMP', title: 'Pump', runs: 'Pumping', stop: 'Stop Timer' },
]

async function seeRunning(phone: Phone) {
  for (const { group, runs } of timers) await card(phone, group).getByText(runs, { exact: true }).waitFor()
}

/** What the phone has been told to show outside the app. */
async function outside({ page }: Phone) {
  const text = await keptText(page, 'system/outside')
  const { activities, appGroup } = JSON.parse(text) as { activities: { patch: { type: string } }[]; appGroup: object }
  return {
    activities: activities.map(({ patch }) => patch.type).sort(),
    sessions: Object.keys(appGroup)
      .flatMap((key) => /^active(\w+)Session_/.exec(key)?.[1] ?? [])
      .sort(),
  }
}

/** A browser without a screen grants no wake lock, so one is handed out here. */
async function watchWakeLock({ page }: Phone) {
  await page.evaluate(() => {
    const request = async () => {
      document.body.dataset.awake = 'true'
      return { release: async () => delete document.body.dataset.awake }
    }
    Object.defineProperty(navigator, 'wakeLock', { value: { request } })
  })
  return () => page.evaluate(() => document.body.dataset.awake === 'true')
}

test('started offline, they outlive the sheet, a reload and a killed browser, and run on the other phone too', async () => {
  await device.context.setOffline(true)
  const isAwake = await watchWakeLock(anna)
  const feed = await new Editor(anna, 'Breastfeed').add('FEED', 'FEED.BREAST')
  expect(await isAwake()).toBe(false)
  await feed.press('Start Left')
  await expect.poll(isAwake).toBe(true)
  await expect.poll(() => anna.at('breastLeftDuration!seconds').inputValue()).toMatch(/[1-9]/)
  await feed.press('Start Right')
  await feed.button('Start Left').waitFor()
  await feed.close()
  await expect.poll(isAwake).toBe(false)
  for (const { group, title } of timers.slice(1)) {
    const editor = await new Editor(anna, title).add(group)
    await editor.press('Start Timer')
    await editor.close()
  }
  await seeRunning(anna)
  await expect
    .poll(() => outside(anna))
    .toEqual({ activities: ['FEED', 'PUMP', 'SLEEP'], sessions: ['Breastfeed', 'Pump', 'Sleep'] })

  await expect.poll(() => keptText(anna.page, '.navState')).toBe('')
  await anna.page.reload()
  await seeRunning(anna)
  // with its sheet open
  await new Editor(anna, 'Breastfeed').add('FEED')
  await expect.poll(() => keptText(anna.page, '.navState')).toContain('breastRightBeginDt')
  await device.kill()
  anna = await device.start({ offline: true })
  const reopened = await new Editor(anna, 'Breastfeed').loaded()
  await reopened.button('Stop Right').waitFor()
  await reopened.close()
  await seeRunning(anna)

  await device.context.setOffline(false)
  await seeRunning(ben)
  expect(await records.added()).toHaveLength(3)
})

/** A thumb that was on its way when the button changed. */
const pressWhenTurned = (editor: Editor, name: string) =>
  editor.button(name).evaluate((button: HTMLElement, name) => {
    const observer = new MutationObserver(() => {
      if (button.ariaLabel === name) return
      observer.disconnect()
      button.click()
    })
    observer.observe(button, { attributes: true })
  }, name)

test.each(timers)('$title: the other caregiver stops it, which shows in a sheet that is open', async (timer) => {
  const { group, runs, stop, title } = timer
  const annas = await new Editor(anna, title).add(group)
  const bens = await new Editor(ben, title).add(group)
  await annas.button(stop).waitFor()
  await pressWhenTurned(annas, stop)
  await bens.press(stop)
  await annas.button(stop).waitFor({ state: 'detached' })
  for (const editor of [bens, annas]) {
    await editor.close()
    await card(editor.phone, group).getByText(runs, { exact: true }).waitFor({ state: 'detached' })
  }
})

test('what was stopped elsewhere leaves the widgets of the phone that started it', async () => {
  await expect.poll(async () => (await outside(anna)).sessions).toEqual([])
})

test('each is one entry, with the time that it ran', async () => {
  const added = await records.added()
  const [feed, sleep, pump] = ['FEED', 'SLEEP', 'PUMP'].map((type) => added.find((track) => track.type === type))
  expect(added).toHaveLength(3)
  expect(feed).toMatchObject({ breastBeginSide: 'LEFT', breastEndSide: 'RIGHT' })
  const ran = [feed?.breastLeftDuration, feed?.breastRightDuration, pump?.breastLeftDuration]
  for (const millis of [...ran, Number(sleep?.endDt) - Number(sleep?.beginDt)]) expect(millis).toBeGreaterThan(0)
})

test('what is typed for one side stays while the other caregiver stops the other', async () => {
  const annas = await new Editor(anna, 'Breastfeed').add('FEED', 'FEED.BREAST')
  await annas.press('Start Left')
  await card(ben, 'FEED').getByText('Feeding', { exact: true }).waitFor()
  const bens = await new Editor(ben, 'Breastfeed').add('FEED')
  await anna.at('breastRightDuration!minutes').focus()
  await anna.page.keyboard.type('1')
  await bens.press('Stop Left')
  await annas.button('Stop Left').waitFor({ state: 'detached' })
  await anna.page.keyboard.type('2')
  await annas.save()
  await expect
    .poll(async () => (await records.added()).at(-1))
    .toMatchObject({ breastLeftDuration: expect.any(Number), breastRightDuration: 12 * MINUTE })
  await expect.poll(() => ben.at('breastRightDuration!minutes').inputValue()).toContain('12')
  await bens.delete()
})

test('quick presses make one entry, and deleting it takes it off the widgets', async () => {
  const sleep = await new Editor(ben, 'Sleep').add('SLEEP')
  await ben.at('duration!startStop').click({ clickCount: 3 })
  await expect.poll(async () => (await outside(ben)).sessions).toEqual(['Sleep'])
  await expect.poll(records.added).toHaveLength(4)
  await sleep.delete()
  await expect.poll(records.added).toHaveLength(3)
  await expect.poll(async () => (await outside(ben)).sessions).toEqual([])
  expect([...anna.errors, ...ben.errors]).toEqual([])
})

test('an open sheet says which side was last, also when the other caregiver’s feed comes meanwhile', async () => {
  const bens = await new Editor(ben, 'Breastfeed').add('FEED', 'FEED.BREAST')
  const lastSide = () => bens.sheet.getByText('last side').locator('xpath=../..').innerText()
  expect(await lastSide()).toContain('Right')
  const annas = await new Editor(anna, 'Breastfeed').add('FEED', 'FEED.BREAST')
  await annas.press('Start Left')
  await annas.press('Stop Left')
  await annas.save()
  await expect.poll(lastSide, { timeout: 8000 }).toContain('Left')
  await bens.close()
})

test('an open bottle sheet offers the last amount, also when the other caregiver’s bottle comes meanwhile', async () => {
  const bens = await new Editor(ben, 'Bottle Feed').add('FEED', 'FEED.BOTTLE')
  const annas = await new Editor(anna, 'Bottle Feed').add('FEED', 'FEED.BOTTLE')
  await annas.type('bottleVolume', '7.5')
  await annas.save()
  await bens.sheet.getByText(/^Use last amount: 7\.5\s/).waitFor({ timeout: 8000 })
  await bens.close()
})
