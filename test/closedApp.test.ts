/** Reminders of an app that is closed: from the page over the back end and a push service to the service worker, and back. */
import type { BrowserContext, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import type { Mailbox } from '../server/testing/pushService'
import { phoneOf, profile } from '../src/activity/editors/testing/openCaregivers'
import type { Schedule } from '../src/commons/reminder/schedule'
import { createFirebase, memoryStore } from '../src/platform/firebase'
import { setClock } from '../src/util/clock'
import { HOUR } from '../src/util/date'
import { pushKey } from '../src/util/dbKey'
import { notificationsOf } from './notifications'
import { openBrowser } from './openBrowser'

/** In New York, where the clocks go forward three nights later. */
const at = (time: string) => Date.parse(time.length > 5 ? time : `2026-03-05T${time}-05:00`)
let aheadMs = at('12:00') - Date.now()
const now = () => Date.now() + aheadMs

let browser: Awaited<ReturnType<typeof openBrowser>>
let context: BrowserContext
let box: Mailbox
let anna: Page
/** A tab without the app, which reads the browser's notifications. */
let onlooker: Page
let annaKey: string
let ben: ReturnType<typeof createFirebase>

beforeAll(async () => {
  setClock(now)
  browser = await openBrowser('editors', { now })
  anna = await browser.newPage('', { timezoneId: 'America/New_York', permissions: ['notifications'] })
  context = anna.context()
  box = browser.mailboxOf(context)
  await context.clock.install({ time: now() })
  await anna.waitForSelector('body[data-ready]')
  annaKey = (await phoneOf(anna).call('signUp', 'anna')) as string
  await phoneOf(anna).call('createFamily', annaKey, profile.familyKey, profile.childKey)
  const { familyKey } = profile
  await phoneOf(anna).call('call', '/familyInvite/create', { email: 'ben@example.org', familyKey, name: 'Ben' })
  ben = createFirebase({
    url: browser.server.url,
    store: memoryStore(),
    WebSocket,
  })
  await ben.auth.createUserWithEmailAndPassword('ben@example.org', 'correct horse')
  await ben.callable('app')({ action: '/familyInvite/join', familyKey, multiFamily: true })
  await anna.evaluate(async () => void (await navigator.serviceWorker.ready))
  await anna.close()
  onlooker = await context.newPage()
  await onlooker.goto(`${browser.address}push/key`)
  await openApp()
})
afterAll(async () => {
  await ben?.close()
  await browser?.close()
  setClock()
})

async function openApp(query = '') {
  anna = await context.newPage()
  await anna.goto(`${browser.address}?app&${query}`)
  await anna.getByText('Mia').first().waitFor()
}

/** Does it, and waits until the back end has a schedule that says so. */
async function handsIn(text: string, work: () => Promise<unknown>): Promise<Schedule> {
  const taken = context.waitForEvent('response', {
    predicate: (answer) => answer.url().endsWith('/push/schedule') && !!answer.request().postData()?.includes(text),
    timeout: 60_000,
  })
  const [answer] = await Promise.all([taken, work()])
  expect(answer.status()).toBe(200)
  return answer.request().postDataJSON()
}

const bensRecord = (key: string, fields: object) =>
  ben.database
    .ref(`instreamz/familyz/${profile.familyKey}/trackz/${ben.auth.currentUser?.uid}`)
    .push()
    .update({ value: { [key]: { childKey: profile.childKey, ...fields, updateDt: now(), etag: pushKey() } } })
const bensFeed = (time: string) => bensRecord(pushKey(), { type: 'FEED', feedType: 'BOTTLE', beginDt: at(time) })

async function turnTo(ms: number) {
  aheadMs = ms + 10_000 - Date.now()
  await context.clock.fastForward(now() - (await onlooker.evaluate(() => Date.now())))
  await browser.server.reminders.sendDue()
}

/** Brings what the push service holds to the service worker, and gives the texts. */
async function deliver(): Promise<string[]> {
  const session = await context.newCDPSession(onlooker)
  const registered = new Promise<string>((resolve) =>
    session.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [first] }) => {
      if (first) resolve(first.registrationId)
    }),
  )
  await session.send('ServiceWorker.enable')
  const [origin, registrationId] = [new URL(browser.address).origin, await registered]
  // the mark of `shownByNow` is pushed as well, when the back end hears of it before the page has rung it
  const messages = box.messages.splice(0).filter(({ notification }) => notification.body !== 'mark')
  for (const message of messages)
    await session.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data: JSON.stringify(message) })
  return messages.map(({ notification }) => notification.body)
}

/** Settles once the service worker is done with the push that `work` brings. */
async function untilHandled<T>(work: () => Promise<T>): Promise<T> {
  const worker = context.serviceWorkers().at(-1)
  await worker?.evaluate(`void (self.handled = new Promise((resolve) => {
    PushEvent.prototype.waitUntil = function (handling) {
      delete PushEvent.prototype.waitUntil
      this.waitUntil(handling)
      resolve(handling)
    }
  }))`)
  const result = await work()
  await worker?.evaluate('self.handled')
  return result
}

const shown = async () => (await notificationsOf(onlooker)).map(({ body, rang }) => (rang ? body : `(${body})`))
const wipe = () => notificationsOf(onlooker, { close: true })

/** Presses the one that stands there. Only a real press may open a window, so the test opens what the worker asks for. */
async function pressWhileClosed() {
  await onlooker.goto('about:blank')
  const query = await context
    .serviceWorkers()
    .at(-1)
    ?.evaluate(async () => {
      const worker = self as unknown as ServiceWorkerGlobalScope
      const [notification] = (await worker.registration.getNotifications()) as [Notification]
      return new Promise<string>((openWindow) => {
        Object.assign(worker.clients, { openWindow })
        worker.dispatchEvent(
          Object.assign(new NotificationEvent('notificationclick', { notification }), { waitUntil() {} }),
        )
      })
    })
  await onlooker.goto(`${browser.address}push/key`)
  await openApp(query?.replace('/?', ''))
}

/** Whatever the page rings at its start has come before this one. */
async function shownByNow() {
  await phoneOf(anna).call('remind', { key: 'mark', message: 'mark', date: new Date(now() - 5000) }, '', {})
  await expect.poll(shown).toContain('mark')
  const others = (await shown()).filter((body) => body !== 'mark')
  await wipe()
  return others
}

const FEEDING = '🍼 Feeding Reminder for Mia'

test('Ben’s feed moves the reminder of Anna’s closed app; it rings at the new time, and its press opens its screen', async () => {
  await bensFeed('11:30')
  await handsIn(`"dueMs":${at('14:30')}`, () =>
    phoneOf(anna).call('saveReminder', {
      type: 'FEED_GAP_DAY',
      ...profile,
      duration: 3 * HOUR,
      nightBeginEnd: { begin: { hours: 19 }, end: { hours: 7 } },
      notificationKey: '7',
    }),
  )
  await anna.close()
  await turnTo(at('14:00'))
  await bensFeed('14:00')
  await turnTo(at('14:30'))
  expect(await deliver()).toEqual([])

  await turnTo(at('17:00'))
  await deliver()
  await expect.poll(shown).toEqual([FEEDING])
  await pressWhileClosed()
  await anna.getByText(FEEDING).waitFor()
  expect(await shownByNow()).toEqual([])
})

/** Not one that follows records: whenever the open app plans those anew, it also takes down the one that has rung. */
const remindAt = (time: string) =>
  handsIn(`"dueMs":${at(time)}`, () =>
    phoneOf(anna).call('remind', { key: 'bath', message: 'Bath', date: new Date(at(time)) }, '', {}),
  )

test('an open app rings by itself, also offline, and the push that follows makes no second sound', async () => {
  await remindAt('17:30')
  await context.setOffline(true)
  await turnTo(at('17:30'))
  await expect.poll(shown).toEqual(['Bath'])
  expect(await untilHandled(deliver)).toEqual(['Bath'])
  expect(await shown()).toEqual(['(Bath)'])
  await context.setOffline(false)
  await wipe()
})

/** Makes the next showing of a notification take that long. */
const slowShowing = (ms: number) => `{
  const { prototype } = ServiceWorkerRegistration
  const show = prototype.showNotification
  prototype.showNotification = async function (...given) {
    prototype.showNotification = show
    self.isShowing = true
    await new Promise((resolve) => setTimeout(resolve, ${ms}))
    return show.apply(this, given)
  }
} undefined`

test('a push that comes while the page is ringing leaves the notification standing', async () => {
  await remindAt('18:00')
  await anna.evaluate(slowShowing(1500))
  await context.serviceWorkers().at(-1)?.evaluate(slowShowing(2000))
  await context.setOffline(true)
  await turnTo(at('18:00'))
  await expect.poll(() => anna.evaluate('self.isShowing')).toBe(true)
  expect(await untilHandled(deliver)).toEqual(['Bath'])
  expect(await shown()).toEqual(['(Bath)'])
  await context.setOffline(false)
  await wipe()
})

/** Starts a sleep and closes the app. Gives the record's key. */
async function startSleep(): Promise<string> {
  await phoneOf(anna).call('open', '/activity/sleep', profile)
  const editor = anna.getByRole('dialog', { name: 'Sleep' })
  const { alerts } = await handsIn('timerTrackKey', () => editor.getByRole('button', { name: 'Start Timer' }).click())
  await editor.getByRole('button', { name: 'Close' }).click()
  await editor.waitFor({ state: 'detached' })
  await anna.close()
  return alerts.find(({ timerTrackKey }) => timerTrackKey)?.timerTrackKey ?? ''
}

test('a timer that Ben has stopped is never told of; a forgotten one is, and its press opens its editor', async () => {
  const stopped = await startSleep()
  await turnTo(at('18:30'))
  await bensRecord(stopped, { type: 'SLEEP', beginDt: at('18:00'), endDt: now() })
  await turnTo(at('2026-03-06T07:30-05:00'))
  expect(await deliver()).toEqual([])
  await openApp()
  expect(await shownByNow()).toEqual([])

  await anna.getByText('Woke up').waitFor()
  await startSleep()
  await turnTo(at('2026-03-06T19:35-05:00'))
  await deliver()
  await expect.poll(shown).toEqual([expect.stringContaining('Sleep timer running')])
  await pressWhileClosed()
  await anna.getByRole('dialog', { name: 'Sleep' }).waitFor()
  expect(await shownByNow()).toEqual([])
})

const VITAMINS = '⏰ Vitamin D Reminder'

test('a daily reminder comes day after day, across a restart and a clock change, and not again when the app opens', async () => {
  const daily = { name: 'Vitamin D', notificationKeyz: ['1', '2'], scheduleTimePartialz: [{ hours: 9 }] }
  await handsIn('Vitamin D', () => phoneOf(anna).call('saveReminder', { type: 'CUSTOM_GAP_DAY', ...daily }))
  await anna.close()
  await browser.restartServer()
  for (const time of ['2026-03-07T09:00-05:00', '2026-03-08T09:00-04:00']) {
    await turnTo(at(time) - 60_000)
    expect(await deliver()).toEqual([])
    await turnTo(at(time))
    await deliver()
    await expect.poll(shown).toEqual([VITAMINS])
    await wipe()
  }
  await openApp()
  expect(await shownByNow()).toEqual([])
})

test('a log-out without a network ends the subscription at once, and the schedule as soon as it can', async () => {
  const isSubscribed = () =>
    anna.evaluate(async () => Boolean(await (await navigator.serviceWorker.ready).pushManager.getSubscription()))
  expect(await isSubscribed()).toBe(true)
  await context.setOffline(true)
  await phoneOf(anna).call('logOut')
  await expect.poll(isSubscribed).toBe(false)
  const ended = anna.waitForResponse(/schedule\/end$/)
  await context.setOffline(false)
  await ended
  await turnTo(at('2026-03-09T09:00-04:00'))
  expect(await deliver()).toEqual([])
})

test.each(['ios', 'android'])('on %s the permission is asked of the browser, and read from it anew', async (os) => {
  const page = await browser.newPage(`?os=${os}`)
  await page.waitForSelector('body[data-ready]')
  const session = await page.context().newCDPSession(page)
  const { targetInfo } = await session.send('Target.getTargetInfo')
  const choose = (setting: 'granted' | 'denied' | 'prompt') =>
    session.send('Browser.setPermission', {
      permission: { name: 'notifications' },
      setting,
      browserContextId: targetInfo.browserContextId,
    })
  const check = () => phoneOf(page).call('permissions', 'check')

  await choose('prompt')
  let questions = 0
  await page.exposeFunction('ask', async () =>
    ++questions === 2 ? choose('granted').then(() => undefined) : undefined,
  )
  await page.evaluate('Notification.requestPermission = () => ask()')
  // the first question is closed unanswered, which isn't a refusal
  expect(await phoneOf(page).call('permissions', 'request')).toMatchObject({ alert: false, obstacle: undefined })
  await phoneOf(page).call('permissions', 'request')
  expect(questions).toBe(2)
  await expect.poll(check).toMatchObject({ alert: true, alarm: true, obstacle: undefined })
  await choose('denied')
  await expect.poll(check).toMatchObject({ alert: false, obstacle: { reason: 'refused' } })
  await page.context().close()
})
