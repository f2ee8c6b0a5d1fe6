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
import { untilReady } from './untilReady'

/** In New York, where the clocks go forward three nights later. */
const at = (time: string) => Date.parse(time.length > 5 ? time : `2026-03-05T${time}-05:00`)
/**
 * The offset between the machine's clock and the story's clock, which starts at noon. Time goes on
 * running at its natural pace, and `turnTo` sets a new offset to jump.
 */
let aheadMs = at('12:00') - Date.now()
/**
 * Handed over as a function to `setClock` and the browser's server, so that they see a later
 * change of `aheadMs` at their next reading.
 */
const now = () => Date.now() + aheadMs

let browser: Awaited<ReturnType<typeof openBrowser>>
let context: BrowserContext
let box: Mailbox
let anna: Page
/** A tab with the help page, which isn't the app. It reads the browser's notifications. */
let onlooker: Page
let annaKey: string
/**
 * Ben has no browser. He is a client in the test's own process, so his records reach the back end
 * while Anna's app is closed.
 */
let ben: ReturnType<typeof createFirebase>

// The order matters. The clock is set before anything reads it, the family exists before Ben joins
// it, and the service worker is ready before it is patched and the first page is closed. The last
// call opens the app in the way in which the tests reopen it.
beforeAll(async () => {
  setClock(now)
  browser = await openBrowser('editors', { now })
  anna = await browser.newPage('', { permissions: ['notifications'] })
  context = anna.context()
  box = browser.mailboxOf(context)
  // An init script reaches documents that load later, not those already open and not a service
  // worker. That is why the worker gets the same function separately below.
  await context.addInitScript(keepShown)
  await context.clock.install({ time: now() })
  await untilReady(anna)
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
  // The promise is awaited inside the page and its value dropped with `void`, as a registration
  // can't be carried over to the test process.
  await anna.evaluate(async () => void (await navigator.serviceWorker.ready))
  await context.serviceWorkers().at(-1)?.evaluate(keepShown)
  await anna.close()
  onlooker = await context.newPage()
  await onlooker.goto(`${browser.address}support/faq`)
  await openApp()
})
afterAll(async () => {
  // The optional calls let the clean-up run through when `beforeAll` failed before these were
  // assigned.
  await ben?.close()
  await browser?.close()
  setClock()
})

/** Where the system has no place for notifications, Chromium takes them down after 25 s, which a busy machine may need. */
function keepShown(): void {
  // The function is sent to the browser as source text, so it can't use anything from this module.
  // Where the global doesn't exist, the optional chain leaves `show` undefined and nothing is
  // patched.
  const shower = globalThis.ServiceWorkerRegistration?.prototype
  const show = shower?.showNotification
  if (show)
    shower.showNotification = function (title, options) {
      // `requireInteraction` comes after the spread, so it wins over what the caller passes. The
      // other options stay as given.
      return show.call(this, title, { ...options, requireInteraction: true })
    }
}

/**
 * Read at each `openApp`, so a change counts for the next page that opens and not for one that is
 * already open.
 */
let zone = 'America/New_York'

/**
 * Opens a new page as Anna's app and leaves it in `anna`, so helpers that go through that variable
 * follow to the new page. It settles once the text in `sees` stands there, which by default is the
 * child's name.
 */
async function openApp({ query = '', sees = 'Mia' } = {}) {
  anna = await context.newPage()
  const session = await context.newCDPSession(anna)
  // The override belongs to this page and has to come before `goto`, or the app's first scripts
  // would still plan in the machine's own zone.
  await session.send('Emulation.setTimezoneOverride', { timezoneId: zone })
  await anna.goto(`${browser.address}?app&${query}`)
  await anna
    .getByText(sees)
    .first()
    .waitFor()
    .catch(async (cause) => {
      // A bare timeout would say only that the text is missing. The page's actual text goes into
      // the error, and the timeout stays as its cause.
      throw new Error(`instead of “${sees}” there is: ${await anna.innerText('body')}`, { cause })
    })
}

/** Does it, and waits until the back end has a schedule that says so. */
async function handsIn(text: string, work: () => Promise<unknown>): Promise<Schedule> {
  // The wait starts before the work does, since a quick answer could otherwise pass unheard. The
  // text is looked for in the raw JSON of the request, so a caller has to write it as it is
  // serialised, such as `"dueMs":` directly followed by the number.
  const taken = context.waitForEvent('response', {
    predicate: (answer) => answer.url().endsWith('/push/schedule') && !!answer.request().postData()?.includes(text),
    timeout: 60_000,
  })
  // `Promise.all` also makes a failure of the work surface at once, not after the minute that the
  // wait may take.
  const [answer] = await Promise.all([taken, work()])
  expect(answer.status()).toBe(200)
  return answer.request().postDataJSON()
}

/**
 * Each call pushes a new entry under Ben's own user id, even for a record key that is already in
 * use. The timer test relies on this to end a sleep that Anna has begun. `updateDt` and `etag`
 * come after the spread, so `fields` can't replace them.
 */
const bensRecord = (key: string, fields: object) =>
  ben.database
    .ref(`instreamz/familyz/${profile.familyKey}/trackz/${ben.auth.currentUser?.uid}`)
    .push()
    .update({ value: { [key]: { childKey: profile.childKey, ...fields, updateDt: now(), etag: pushKey() } } })
const bensFeed = (ms: number) => bensRecord(pushKey(), { type: 'FEED', feedType: 'BOTTLE', beginDt: ms })

/**
 * Jumps to ten seconds past `ms`, so that what is due at that very moment is due without doubt:
 * `turnTo(at('14:30'))` leaves the clock at 14:30:10. The pages' clock can only be moved forward,
 * so the tests go through their times in ascending order.
 */
async function turnTo(ms: number) {
  aheadMs = ms + 10_000 - Date.now()
  // The step is the difference to what the help page reads, as that page stays open throughout and
  // shares the context's clock with the app. `aheadMs` has to be set first, because `now()` is the
  // target.
  await context.clock.fastForward(now() - (await onlooker.evaluate(() => Date.now())))
  // The back end is told to send by hand, after both clocks agree. What it sends lands in `box`
  // and stays there until `deliver`.
  await browser.server.reminders.sendDue()
}

/** Brings what the push service holds to the service worker, and gives the texts. */
async function deliver(): Promise<string[]> {
  const session = await context.newCDPSession(onlooker)
  // The listener stands before `ServiceWorker.enable` is sent, as that command sets off the event
  // that carries the registration.
  const registered = new Promise<string>((resolve) =>
    session.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [first] }) => {
      // An update may list no registration. It is passed over, and the promise waits for one that
      // does.
      if (first) resolve(first.registrationId)
    }),
  )
  await session.send('ServiceWorker.enable')
  const [origin, registrationId] = [new URL(browser.address).origin, await registered]
  // the mark of `shownByNow` is pushed as well, when the back end hears of it before the page has rung it
  const messages = box.messages.splice(0).filter(({ notification }) => notification.body !== 'mark')
  // `splice(0)` has emptied the box, so a message is delivered once, and a second call brings only
  // what has been sent since. With an empty box nothing is sent and the result is an empty list.
  for (const message of messages)
    await session.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data: JSON.stringify(message) })
  return messages.map(({ notification }) => notification.body)
}

/** Settles once the service worker is done with the push that `work` brings. */
async function untilHandled<T>(work: () => Promise<T>): Promise<T> {
  const worker = context.serviceWorkers().at(-1)
  // The patch shadows the inherited `waitUntil` for a single push and then removes itself, so the
  // real method is called and later pushes run unpatched. `void` keeps `evaluate` from waiting
  // here for a push that hasn't been sent yet.
  await worker?.evaluate(`void (self.handled = new Promise((resolve) => {
    PushEvent.prototype.waitUntil = function (handling) {
      delete PushEvent.prototype.waitUntil
      this.waitUntil(handling)
      resolve(handling)
    }
  }))`)
  const result = await work()
  // `handled` was resolved with the worker's own promise, so this waits until that one settles. If
  // `work` brings several pushes, it covers the first.
  await worker?.evaluate('self.handled')
  return result
}

/**
 * A notification that stands there without having rung is put in brackets: `(Bath)` is a silent
 * one, `Bath` one that made a sound.
 */
const shown = async () => (await notificationsOf(onlooker)).map(({ body, rang }) => (rang ? body : `(${body})`))
/**
 * For checks of whether a notification stands at all, whether or not it has rung.
 */
const bodies = async () => (await notificationsOf(onlooker)).map(({ body }) => body)
const wipe = () => notificationsOf(onlooker, { close: true })

/** Presses the one that stands there. Only a real press may open a window, so the test opens what the worker asks for. */
async function pressWhileClosed() {
  // The result is the address that the worker hands to `openWindow`, because the promise's own
  // resolver takes that method's place. Should the worker ask for no window, the promise stays
  // open and the test times out.
  const query = await context
    .serviceWorkers()
    .at(-1)
    ?.evaluate(async () => {
      const worker = self as unknown as ServiceWorkerGlobalScope
      const [notification] = (await worker.registration.getNotifications()) as [Notification]
      return new Promise<string>((openWindow) => {
        Object.assign(worker.clients, { openWindow })
        // An event that a script dispatches isn't trusted, and the real `waitUntil` throws on such
        // an event. The empty one put on the object lets the worker's handler go through.
        worker.dispatchEvent(
          Object.assign(new NotificationEvent('notificationclick', { notification }), { waitUntil() {} }),
        )
      })
    })
  // `openApp` writes the query behind `?app&`, so the leading `/?` of the worker's address has to
  // go.
  await openApp({ query: query?.replace('/?', '') })
}

/** Whatever the page rings at its start has come before this one. */
async function shownByNow() {
  // Five seconds in the past makes the mark due at once. Waiting until it has rung gives the page
  // the time to ring whatever it would ring on its own, so an empty result means silence and not
  // haste.
  await phoneOf(anna).call('remind', { key: 'mark', message: 'mark', date: new Date(now() - 5000) }, '', {})
  await expect.poll(shown).toContain('mark')
  const others = (await shown()).filter((body) => body !== 'mark')
  // The others are read before this wipes everything, the mark included, so the next test starts
  // with no notification.
  await wipe()
  return others
}

const FEEDING = '🍼 Feeding Reminder for Mia'

test('Ben’s feed moves the reminder of Anna’s closed app; it rings at the new time, and its press opens its screen', async () => {
  await bensFeed(at('11:30'))
  // The feed at 11:30 plus three hours gives 14:30, which lies outside the night from 19 to 7.
  // Waiting for that due time in the schedule proves that the back end holds it before the app
  // closes.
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
  // The second feed moves the due time to 17:00 with no page of Anna's open. At 14:30 the box must
  // therefore be empty, and at 17:00 the reminder comes.
  await bensFeed(at('14:00'))
  await turnTo(at('14:30'))
  expect(await deliver()).toEqual([])

  await turnTo(at('17:00'))
  await deliver()
  await expect.poll(shown).toEqual([FEEDING])
  await pressWhileClosed()
  await anna.getByText(FEEDING).waitFor()
  // The app now opens after the due time and must not ring for the feed a second time.
  expect(await shownByNow()).toEqual([])
})

const remindAt = (time: string) =>
  handsIn(`"dueMs":${at(time)}`, () =>
    phoneOf(anna).call('remind', { key: 'bath', message: 'Bath', date: new Date(at(time)) }, '', {}),
  )

test('an open app rings by itself, also offline, and the push that follows makes no second sound', async () => {
  await remindAt('17:30')
  // Without a network the page can ring by its own timer only. The push is then delivered through
  // the browser's debugging session, which needs no network.
  await context.setOffline(true)
  await turnTo(at('17:30'))
  await expect.poll(shown).toEqual(['Bath'])
  // The notification is read after the worker has finished with the push. Read earlier, it could
  // still be the page's own, and the brackets below would prove nothing.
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
  // The page needs 1.5 s for its notification and the worker 2 s for its own. As the push follows
  // when the page has already begun, the two overlap and the worker's comes last.
  await anna.evaluate(slowShowing(1500))
  await context.serviceWorkers().at(-1)?.evaluate(slowShowing(2000))
  await context.setOffline(true)
  await turnTo(at('18:00'))
  // Delivers the push only once the page is in the middle of showing. Without this wait the push
  // could come first, which is another case.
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
  // The schedule that the click brings about is caught for its alerts, as one of them carries the
  // key of the running timer.
  const { alerts } = await handsIn('timerTrackKey', () => editor.getByRole('button', { name: 'Start Timer' }).click())
  await editor.getByRole('button', { name: 'Close' }).click()
  // The editor has to be gone before the page closes, so that its closing isn't cut short.
  await editor.waitFor({ state: 'detached' })
  await anna.close()
  // Without an alert that has a key the result is an empty string.
  return alerts.find(({ timerTrackKey }) => timerTrackKey)?.timerTrackKey ?? ''
}

test('a timer that Ben has stopped is never told of; a forgotten one is, and its press opens its editor', async () => {
  const stopped = await startSleep()
  await turnTo(at('18:30'))
  // Under the same key as Anna's sleep, this record gives it an end. By 7:30 the next morning the
  // sleep would have run for 13.5 hours, longer than the 12 hours and 5 minutes after which the
  // forgotten timer below is told of, so the silence means something.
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
  // The app is closed, so no page can hand the schedule in again. The reminders that follow show
  // that it has outlived the restart.
  await browser.restartServer()
  // Both are nine o'clock in New York, but the clocks go forward in the night between them, so
  // they lie 23 hours apart. A fixed step of 24 hours would miss the second one.
  for (const time of ['2026-03-07T09:00-05:00', '2026-03-08T09:00-04:00']) {
    // With the ten seconds that `turnTo` adds this is 8:59:10, still too early for a push.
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

/**
 * Builds a full time with its offset, which `at` then parses as it stands: `hour(8, '09:00',
 * '-10:00')` becomes `2026-03-08T09:00-10:00`, or 15:00 in New York.
 */
const hour = (day: number, time: string, offset = '-04:00') =>
  at(`2026-03-${`${day}`.padStart(2, '0')}T${time}${offset}`)

test('in another time zone a daily reminder keeps its time of day, in the closed app and in the open one', async () => {
  await anna.close()
  zone = 'Pacific/Honolulu'
  // Merely opening the app in the other zone has to hand in a new schedule, with nine o'clock in
  // Honolulu as the due time.
  await handsIn(`"dueMs":${hour(8, '09:00', '-10:00')}`, () => openApp())
  await anna.close()
  await turnTo(hour(8, '09:00', '-10:00'))
  await deliver()
  await expect.poll(shown).toEqual([VITAMINS])
  await wipe()
  // where it would have rung at home
  await turnTo(hour(9, '09:00'))
  expect(await deliver()).toEqual([])
  await openApp()
  expect(await shownByNow()).toEqual([])
  await context.setOffline(true)
  await turnTo(hour(9, '09:00', '-10:00'))
  await expect.poll(shown).toEqual([VITAMINS])
  await context.setOffline(false)
  // The push for the reminder that the page has just rung is used up here, and its handling
  // awaited. Otherwise it could put a notification back after the wipe.
  await untilHandled(deliver)
  await wipe()
  await anna.close()
  zone = 'America/New_York'
  // Leaves the app open and planned in the home zone, which the next test builds on.
  await openApp()
})

const feedReminder = (hours: number, notificationKey: string) =>
  phoneOf(anna).call('saveReminder', {
    type: 'FEED_GAP_DAY',
    ...profile,
    duration: hours * HOUR,
    nightBeginEnd: { begin: { hours: 23 }, end: { hours: 7 } },
    notificationKey,
  })

test('a reminder that has rung stands whatever else is recorded, also after a start, and goes with the feed', async () => {
  await turnTo(hour(10, '10:00'))
  // The jump to ten o'clock passes the vitamins due at nine. They are cleared away first, so that
  // the lists below hold the feeding reminder alone.
  await expect.poll(shown).toEqual([VITAMINS])
  await wipe()
  // The three-hour reminder of the first test is still in force: a feed at 10:00 gives 13:00.
  await handsIn(`"dueMs":${hour(10, '13:00')}`, () => bensFeed(hour(10, '10:00')))
  await context.setOffline(true)
  await turnTo(hour(10, '13:00'))
  await expect.poll(shown).toEqual([FEEDING])
  await context.setOffline(false)
  await bensRecord(pushKey(), { type: 'DIAPER', beginDt: now() })
  // all reminders are planned anew for this one
  await handsIn(`"dueMs":${hour(10, '17:00')}`, () => feedReminder(7, '70'))
  expect(await bodies()).toEqual([FEEDING])

  // The new feed at 13:05 gives 16:05, and it is this feed that takes the old notification down.
  await handsIn(`"dueMs":${hour(10, '16:05')}`, () => bensFeed(hour(10, '13:05')))
  await expect.poll(bodies).toEqual([])
  await anna.close()
  // Throws away what was pushed while the app was open, so that `deliver` brings only what 16:05
  // sets off.
  box.messages.length = 0
  await turnTo(hour(10, '16:05'))
  await deliver()
  await expect.poll(bodies).toEqual([FEEDING])
  await openApp()
  // Eight hours after 13:05 is 21:05. This repeats the check for a notification that the worker
  // has shown and an app that has started since.
  await handsIn(`"dueMs":${hour(10, '21:05')}`, () => feedReminder(8, '71'))
  expect(await bodies()).toEqual([FEEDING])
  await wipe()
})

test('a deleted baby’s reminders are silent in the closed app and in the open one, and none of them is left', async () => {
  const leo = { ...profile, childKey: 'child2' }
  const remind = (name: string, hours: number, child: typeof profile) => {
    const times = { notificationKeyz: [`${name}1`, `${name}2`], scheduleTimePartialz: [{ hours }] }
    return handsIn(name, () => phoneOf(anna).call('saveReminder', { type: 'CUSTOM_GAP_DAY', ...child, name, ...times }))
  }
  const remove = (child: typeof profile) => ben.callable('app')({ action: '/family/childz/delete', ...child })
  const reminders = () => phoneOf(anna).call('reminders')
  await ben.database
    .ref(`familyz/${leo.familyKey}/childz/${leo.childKey}`)
    .update({ type: 'CHILD', name: 'Leo', birthDate: '2026-01-05' })
  // One reminder for each child and one that names no child. Together with the daily vitamins they
  // show below which ones go when a child does.
  await remind('Drops', 12, profile)
  await remind('Bath', 18, leo)
  await phoneOf(anna).call('saveReminder', { type: 'PUMP_GAP_DAY', duration: HOUR, notificationKey: '80' })
  await anna.close()
  await remove(profile)
  await turnTo(hour(11, '12:01'))
  expect(await deliver()).toEqual([])
  // Mia is deleted, so the usual text would not appear, and the other child's name is waited for
  // instead.
  await openApp({ sees: 'Leo' })
  await expect.poll(reminders).toEqual(['Vitamin D', 'Bath', 'PUMP_GAP_DAY'])
  await turnTo(hour(11, '12:02'))
  const told = await shownByNow()
  // it was due hours ago, which is no reason to ring now
  expect(told).toContain(`(${VITAMINS})`)
  expect(told.join()).not.toContain('Drops')

  await remove(leo)
  // With the last child gone the pump reminder disappears too, while the vitamins, which were
  // saved without a child, stay.
  await expect.poll(reminders).toEqual(['Vitamin D'])
  await turnTo(hour(11, '18:00'))
  expect(await shownByNow()).toEqual([])
  expect(await deliver()).toEqual([])
})

test('a log-out without a network ends the subscription at once, and the schedule as soon as it can', async () => {
  const isSubscribed = () =>
    anna.evaluate(async () => Boolean(await (await navigator.serviceWorker.ready).pushManager.getSubscription()))
  // Without this the later `false` would also hold for an app that had never subscribed.
  expect(await isSubscribed()).toBe(true)
  await context.setOffline(true)
  await phoneOf(anna).call('logOut')
  await expect.poll(isSubscribed).toBe(false)
  // The wait is set up before the network returns, as the request may go out the moment it does.
  const ended = anna.waitForResponse(/schedule\/end$/)
  await context.setOffline(false)
  await ended
  // A later morning at nine, when the daily vitamins would be due if the schedule still stood.
  await turnTo(hour(20, '09:00'))
  expect(await deliver()).toEqual([])
})

test.each(['ios', 'android'])('on %s the permission is asked of the browser, and read from it anew', async (os) => {
  const page = await browser.newPage(`?os=${os}`)
  await untilReady(page)
  const session = await page.context().newCDPSession(page)
  // The id of this page's own browser context confines the changed permission to it, so the
  // context of the other tests keeps its grant.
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
  // The first question changes nothing, and the second grants the permission in the browser. Both
  // give back `undefined`, so the app can't learn the outcome from the call and has to read the
  // permission itself.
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
  // The change comes from outside the app, as in the browser's settings, so the check is repeated
  // until it shows.
  await expect.poll(check).toMatchObject({ alert: false, obstacle: { reason: 'refused' } })
  await page.context().close()
})
