/** A reminder, from its planning to the screen that its press opens. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { phoneOf } from '../src/activity/editors/testing/openCaregivers'
import { Phone } from './browser'
import { card, Editor } from './editor'
import { keptText } from './kept'
import { openBrowser } from './openBrowser'
import { seedFamily } from './seed'
import { untilReady } from './untilReady'

/**
 * All three tests share one browser opened on the "editors" page, but each takes a page of its
 * own, so storage, clock and log-in don't pass from one to the next. A reminder is planned from
 * outside, by calling "remind" with a title, a date and a target. It then shows up as a button
 * that bears the title, and pressing that button leads to the target.
 */
let browser: Awaited<ReturnType<typeof openBrowser>>
beforeAll(async () => {
  browser = await openBrowser('editors')
})
afterAll(() => browser?.close())

test('a daily reminder outlives a reload, comes at the same local time when the clocks change, and opens its link', async () => {
  // The time zone is fixed, so that 09:00-05:00 and 09:00-04:00 are both nine in the morning for
  // the page, wherever the test runs.
  const page = await browser.newPage('', { timezoneId: 'America/New_York' })
  await untilReady(page)
  const userKey = (await phoneOf(page).call('signUp', 'anna')) as string
  await phoneOf(page).call('createFamily', userKey, 'family1', 'child1')
  // clocks go forward in the night that follows. The page's clock runs meanwhile, so it begins well ahead
  await page.clock.install({ time: '2027-03-13T08:50:00-05:00' })
  await page.goto(`${browser.address}?app`)
  await page.getByText('Not Now').click()
  await page.getByText('Mia').first().waitFor()

  const date = new Date('2027-03-13T09:00:00-05:00')
  const target = ['/activity/diaper', { childKey: 'child1', familyKey: 'family1' }] as const
  await phoneOf(page).call('remind', { key: '1', title: 'Vitamin D', date, repeatType: 'day' }, ...target)
  // The reload drops every timer of the page that planned the reminder, so the banner can only
  // come from what was stored.
  await page.reload()
  await page.getByText('Mia').first().waitFor()
  const banner = page.getByRole('button', { name: 'Vitamin D' })
  // The clock can only be moved forward, so the steps above have to fit into the minutes since
  // 08:50. From 08:59:50, the 20 seconds below lead to 09:00:10.
  await page.clock.pauseAt('2027-03-13T08:59:50-05:00')
  expect(await banner.count()).toBe(0)
  await page.clock.fastForward(20_000)
  await banner.waitFor()
  // Timers that the press starts would stand still on a paused clock.
  await page.clock.resume()
  await banner.click()
  await page.getByRole('dialog', { name: 'Diaper' }).waitFor()
  await page.getByRole('button', { name: 'Close' }).click()

  // Nine o'clock is now 23 hours after the first banner, not 24. A repeat by plain 24 hours would
  // come at 10:00, and the clock stays paused at 09:00:10, so the wait would fail.
  await page.clock.pauseAt('2027-03-14T08:59:50-04:00')
  expect(await banner.count()).toBe(0)
  await page.clock.fastForward(20_000)
  await banner.waitFor()
})

test('without the permission, a reminder is a banner on Android, but a running timer covers nothing', async () => {
  const { email } = await seedFamily({ url: browser.server.url, email: 'ben@home.test', days: -1 })
  const ben = new Phone(await browser.newPage('?app&os=android'))
  await ben.logIn(email)
  const sleep = await new Editor(ben, 'Sleep').add('SLEEP')
  await sleep.press('Start Timer')
  await expect.poll(() => keptText(ben.page, 'system/tray')).toContain('"ongoing":true')

  // they are shown in turn, so the timer's would be there before this one
  await phoneOf(ben.page).call('remind', { key: '1', title: 'Vitamin D', date: new Date() }, '/activity', {})
  await ben.page.getByRole('button', { name: 'Vitamin D' }).waitFor()
  expect(await ben.page.getByRole('button', { name: 'Sleep Timer' }).count()).toBe(0)
})

test('over an entry for Leo, a pressed reminder for Mia asks first; the app stays with Leo, or goes over with it', async () => {
  const sibling = { name: 'Leo', days: 0 }
  const mia = await seedFamily({ url: browser.server.url, email: 'cleo@home.test', days: 0, sibling })
  const cleo = new Phone(await browser.newPage('?app&os=android'))
  await cleo.logIn(mia.email)
  await cleo.see('Leo')
  // The date is now, so the banner is due at once. The target names Mia while the app shows Leo.
  const pressReminder = async (key: string) => {
    const { childKey, familyKey } = mia
    const target = ['child/activity', { childKey, familyKey }] as const
    await phoneOf(cleo.page).call('remind', { key, title: 'Feed Mia', date: new Date() }, ...target)
    await cleo.page.getByRole('button', { name: 'Feed Mia' }).click()
  }
  const diaper = await new Editor(cleo, 'Diaper').add('DIAPER')
  await diaper.toggle('dry')
  await pressReminder('1')
  await cleo.answer('Cancel')
  // Saving works only if Cancel has left the editor open with its change.
  await diaper.save()
  await card(cleo, 'DIAPER').getByText('Just finished').waitFor()
  expect(await cleo.read('childName')).toBe('Leo')

  await diaper.add('DIAPER')
  await diaper.toggle('wet')
  await pressReminder('2')
  await cleo.answer('Discard')
  await expect.poll(() => cleo.read('childName')).toBe('Mia')
  // Mia's card shows neither the discarded entry nor the one that was saved for Leo.
  expect(await card(cleo, 'DIAPER').getByText('Just finished').count()).toBe(0)
  expect(cleo.errors).toEqual([])
})
