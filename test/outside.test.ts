/** The watch, the lock screen, the widgets and the icon's shortcuts, through the panel beside the app on a wide screen. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OutsideState } from '../src/platform/shared/outside'
import { addDays, MINUTE, setTimePartial, toIsoDate } from '../src/util/date'
import { accessibilityFaults } from './accessibility'
import { openApp, type Phone } from './browser'
import { card, Editor } from './editor'
import { keptText } from './kept'
import { watchRecords } from './records'
import { seedFamily } from './seed'

/**
 * Anna's wide screen shows the app with the panel beside it, and Ben's phone is the other
 * caregiver's. What is pressed in the panel goes through Anna's app to the server and on to Ben,
 * and what either of them records comes back to the panel's widgets, lock screen and watch. The
 * tests build on each other: the panel stays open, the watch stays paired, its version counts on,
 * and records of one test are expected or filtered out in the next. The last one uses an Android
 * phone of its own, since Anna has been logged out by then.
 */
const wide = { viewport: { width: 1280, height: 800 }, hasTouch: false }
let app: Awaited<ReturnType<typeof openApp>>
let records: Awaited<ReturnType<typeof watchRecords>>
let seed: Awaited<ReturnType<typeof seedFamily>>
let anna: Phone
let ben: Phone

beforeAll(async () => {
  app = await openApp()
  const { url } = app.server
  const caregiver = { name: 'Ben', email: 'ben@home.test' }
  const profiles = {
    self: { stored: { type: 'PARENT', name: 'Nora' } },
    bean: { stored: { type: 'PREGNANCY', name: 'Pea', dueDate: toIsoDate(addDays(new Date(), 100)) } },
  }
  seed = await seedFamily({
    url,
    email: 'anna@home.test',
    days: 1,
    // at this time of day the last record is a diaper, which the widget is expected to show
    nowDt: setTimePartial(addDays(new Date(), -3), { hours: 12, minutes: 55 }),
    caregiver,
    profiles,
  })
  // Started after the seeding, so the seeded records are not among those it reports as added.
  records = await watchRecords(url, seed)
  anna = await app.newPhone(wide)
  ben = await app.newPhone()
  await Promise.all([anna.logIn(seed.email), ben.logIn(caregiver.email)])
  await Promise.all([card(anna, 'DIAPER').waitFor(), card(ben, 'DIAPER').waitFor()])
})
afterAll(async () => {
  await records?.close()
  await app?.close()
})

/**
 * The default is looked up at each call, by when `anna` has been set.
 */
const region = (name: string, { page } = anna) => page.getByRole('complementary').getByRole('region', { name })
const onWatch = (name: string) => region('Watch').getByRole('button', { name, exact: true }).click()
const wire = (name: string) => region('Watch').getByLabel(name)
/**
 * What the app last sent to the watch, read from a field of the panel.
 */
const context = async () => JSON.parse(await wire('From the app').inputValue()) as Record<string, unknown> | null
/**
 * Gives back a function, so that polling reads the text anew each time. Line breaks become single
 * spaces, which lets a test expect "Pump Just now" across several elements.
 */
const textOf = (name: string) => async () => (await region(name).innerText()).replace(/\s+/g, ' ')
const storedOutside = async ({ page }: Phone) => JSON.parse(await keptText(page, 'system/outside')) as OutsideState
/**
 * Looks through what the page has fetched since it was loaded; a reload starts that list afresh.
 */
const loaded = ({ page }: Phone, file: string) =>
  page.evaluate((name) => performance.getEntriesByType('resource').some((entry) => entry.name.includes(name)), file)

test('the app is a column in the middle, with its sheets and dialogs; the panel loads when it is asked for', async () => {
  const sheet = await new Editor(anna, 'Diaper').add('DIAPER')
  // The column is centred: (1280 - 432) / 2 = 424.
  expect(await sheet.sheet.boundingBox()).toMatchObject({ x: 424, width: 432 })
  await sheet.close()
  await anna.page.getByRole('button', { name: 'Menu' }).click()
  const menu = await anna.page.getByRole('menu').boundingBox()
  // The column ends at 424 + 432 = 856. The menu has to lie inside it, with its right edge within
  // the last 56 pixels.
  expect(menu && menu.x > 424 && menu.x + menu.width > 800 && menu.x + menu.width < 856).toBe(true)
  await anna.page.keyboard.press('Escape')

  // Asked before the panel is opened, since afterwards it couldn't show that the code had been
  // held back.
  expect(await loaded(anna, 'OutsidePanel')).toBe(false)
  await anna.tap('Around the app')
  await region('Widgets').waitFor()
  for (const file of ['OutsidePanel', 'Companions']) await expect.poll(() => loaded(anna, file)).toBe(true)
})

test('widgets show each profile in its colour, with its last records by the app’s names', async () => {
  const tints = () =>
    region('Widgets')
      .locator('[data-tint]')
      .evaluateAll((avatars) => avatars.map((avatar) => avatar.getAttribute('data-tint')))
  // One colour each for Mia, Nora and Pea, in that order.
  await expect.poll(tints).toEqual(['profileBlue', 'profileGreen', 'profileYellow'])
  const feed = await new Editor(anna, 'Breastfeed').add('FEED', 'FEED.BREAST')
  await feed.press('Start Left')
  // The running feeding already counts as Mia's last record before it is saved, and stands ahead
  // of the diaper.
  await expect.poll(textOf('Widgets')).toMatch(/Mia Breastfeed Just now Diaper .* Nora .*Pea/)
  await expect.poll(textOf('Lock screen')).toContain('Breastfeed Running')
  await feed.press('Stop Left')
  await feed.save()
  await expect.poll(textOf('Lock screen')).toContain('No timer is running.')
})

test('a paired watch gets everything, and again with each change', async () => {
  await region('Watch').getByRole('switch', { name: 'Paired' }).check()
  // Only the fields named here are compared. The last feeding is the one from the test before, and
  // the version is null because the watch hasn't sent anything yet.
  await expect.poll(context).toMatchObject({
    userKey: seed.userKey,
    childKey: seed.childKey,
    childz: [{ name: 'Mia', type: 'CHILD', tintKey: 'profileBlue' }, { name: 'Nora' }, { name: 'Pea' }],
    childUserConfigz: { [seed.childKey]: { trackGroupKeyz: expect.arrayContaining(['DIAPER']) } },
    childzLastTrackz: { [seed.childKey]: { FEED: { trackTypeKey: 'FEED.BREAST' } } },
    version: null,
  })
  expect(await accessibilityFaults(anna.page)).toEqual([])
  // Ben's timer takes the whole way: through the server to Anna's app, and from there to the
  // watch. It is deleted again, so it isn't counted among the added records later.
  const pump = await new Editor(ben, 'Pump').add('PUMP')
  await pump.press('Start Timer')
  await expect.poll(textOf('Watch')).toContain('Pump Just now')
  await pump.delete()
  await expect.poll(textOf('Watch')).not.toContain('Pump Just now')
})

test('a record, an edit and a deletion from the watch reach both phones once, also offline and when sent again', async () => {
  // Leaves out the feeding that was saved in an earlier test.
  const added = async () => (await records.added()).filter(({ type }) => type !== 'FEED')
  await anna.installed()
  await anna.page.context().setOffline(true)
  await onWatch('Start sleep')
  // Seen while Anna is offline, so her app has taken the record from the watch without the server.
  await card(anna, 'SLEEP').getByText('Sleeping', { exact: true }).waitFor()
  await anna.page.context().setOffline(false)
  await card(ben, 'SLEEP').getByText('Sleeping', { exact: true }).waitFor()
  await onWatch('Stop sleep')
  for (const phone of [anna, ben])
    await card(phone, 'SLEEP').getByText('Sleeping', { exact: true }).waitFor({ state: 'detached' })
  // Start and stop came as two messages, the first of them offline, and still made one record,
  // with an end and with Anna as its author.
  await expect.poll(added).toMatchObject([{ type: 'SLEEP', endDt: expect.any(Number), createUserKey: seed.userKey }])

  await onWatch('Add wet diaper')
  // Kept as it was before the deletion, to be sent again below.
  const withDiaper = await wire('From the watch').inputValue()
  for (const phone of [anna, ben]) await card(phone, 'DIAPER').getByText('Just finished').waitFor()
  await onWatch('Delete Diaper')
  for (const phone of [anna, ben]) await card(phone, 'DIAPER').getByText('Just finished').waitFor({ state: 'detached' })
  // Four presses have changed something: start, stop, add and delete.
  await expect.poll(context).toMatchObject({ version: 4 })

  // After the reload the app can recognise the old message only by what it has stored. The panel
  // has to be opened again.
  await anna.page.reload()
  await anna.tap('Around the app')
  await region('Watch').getByText('Show what is sent').click()
  await wire('From the watch').fill(withDiaper)
  await onWatch('Send context')
  // what follows is stored after it, and shows that the app has been through it
  const sent = JSON.parse(withDiaper) as { updatedTrackz: object }
  const track = { trackTypeKey: 'ROUTINE', routineName: 'Bath', beginDt: Date.now() }
  const bath = { childKey: seed.childKey, track, updateDt: Date.now(), version: 5 }
  // The old records go along once more beside the new bath, under the next version.
  await wire('From the watch').fill(
    JSON.stringify({ ...sent, updatedTrackz: { ...sent.updatedTrackz, bath }, version: 5 }),
  )
  await onWatch('Send context')
  // The old message was sent first, so once version 5 is back, the deleted diaper would have shown
  // if it had been taken in again. Only then is a single look at the card enough.
  await expect.poll(context).toMatchObject({ version: 5 })
  expect(await card(anna, 'DIAPER').innerText()).not.toContain('Just finished')
  // Sorted, since the order of arrival doesn't matter. A repeated sleep or the diaper would make
  // the list longer.
  await expect.poll(async () => (await added()).map(({ type }) => type).sort()).toEqual(['ROUTINE', 'SLEEP'])
})

test('a timer stops on the lock screen when the other caregiver stops it, and leaves it ten minutes later', async () => {
  const annas = await new Editor(anna, 'Pump').add('PUMP')
  await annas.press('Start Timer')
  // Closing the sheet leaves the timer running.
  await annas.close()
  await expect.poll(textOf('Lock screen')).toContain('Pump Running')
  await card(ben, 'PUMP').getByText('Pumping', { exact: true }).waitFor()
  const bens = await new Editor(ben, 'Pump').add('PUMP')
  await bens.press('Stop Timer')
  await expect.poll(textOf('Lock screen')).toContain('Pump Stopped')
  // Eleven minutes are just past the ten. Setting the time fires no timers, so the app has to be
  // made to look at the clock again.
  await anna.page.clock.setSystemTime(Date.now() + 11 * MINUTE)
  // away and back
  await anna.page.evaluate(() => {
    for (const value of [true, false]) {
      // Overrides the page's own value, first with true and then with false. It has to be
      // configurable, or the second round would throw.
      Object.defineProperty(document, 'hidden', { configurable: true, value })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })
  await expect.poll(textOf('Lock screen')).toContain('No timer is running.')
  // Back to the present, or the tests that follow would record in the future.
  await anna.page.clock.setSystemTime(Date.now())
})

/** Presses all of them in turn. Each opens the sheet of its own name, but for those that are named here. */
async function followShortcuts(names: string[], sheets: Record<string, string> = {}) {
  const shortcuts = region('Shortcuts').locator('b')
  // The labels are sorted before they are compared, so `names` has to be in alphabetical order.
  // Both a missing and an extra shortcut fail.
  await expect.poll(async () => (await shortcuts.allInnerTexts()).sort()).toEqual(names.map((name) => `Add ${name}`))
  for (const name of names) {
    await shortcuts.getByText(`Add ${name}`).click()
    // Serves only to find the sheet by its title; nothing is added through it.
    const { sheet } = new Editor(anna, sheets[name] ?? name)
    await sheet.waitFor()
    await anna.page.keyboard.press('Escape')
    // The next shortcut has to meet a screen without a sheet, or the wait for its own could be met
    // by the one that is closing.
    await sheet.waitFor({ state: 'detached' })
  }
}

test('the watch picks a profile of any kind, and each shortcut of a baby and a parent opens its sheet', async () => {
  // Where a shortcut leads to a choice between several kinds of record, the sheet is called
  // "Choose".
  await followShortcuts(['Baby Firsts', 'Diaper', 'Feed', 'Growth', 'Health', 'Pump', 'Routine', 'Sleep'], {
    'Baby Firsts': 'Baby First',
    Feed: 'Choose',
    Growth: 'Choose',
    Health: 'Choose',
  })
  await onWatch('Nora')
  // Waits until the app has switched to the parent, whose shortcuts differ from the baby's.
  await expect.poll(context).toMatchObject({ childKey: 'self' })
  await followShortcuts(['Health', 'Hydration', 'Journal', 'Mood', 'Nutrition', 'Routine', 'Sleep'])
  await onWatch('Pea')
  await anna.at('#tabPregnancyAppt').waitFor()
  // Returns to Mia, whose cards and widget the next tests use.
  await onWatch('Mia')
  await card(anna, 'DIAPER').waitFor()
})

test('a profile’s photo is on its widget', async () => {
  await anna.page.getByRole('tab', { name: 'Account' }).click()
  await anna.tap('Family')
  await anna.page.locator('body').getByRole('button', { name: /^Mia/ }).last().click()
  await anna.press('avatar')
  // Begins to listen before the press and is awaited after it, since the event would be missed
  // otherwise.
  const picker = anna.page.waitForEvent('filechooser')
  await anna.tap('Choose From Library')
  await (await picker).setFiles('docs/app.png')
  await anna.at('imageCrop!photo').waitFor()
  await anna.tap('Save')
  const photo = region('Widgets').getByRole('article', { name: 'Mia' }).locator('img[src*="avatar"]')
  // The width stays 0 until the picture has loaded and been decoded, so a broken image isn't
  // enough.
  await expect.poll(() => photo.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0)
  await anna.gone('imageCrop')
  // Closes the profile and the sheets above the tabs, then returns to the activities, where the
  // next test adds its sleep.
  await anna.press('/account/family/child#!headerLeft')
  await anna.gone('avatar')
  await anna.page.keyboard.press('Escape')
  await anna.page.getByRole('tab', { name: 'Activity' }).click()
})

test('after the log-out nothing of the family is left around the app', async () => {
  const sleep = await new Editor(anna, 'Sleep').add('SLEEP')
  // A timer is left running on purpose, so that the log-out has something to clear from the lock
  // screen.
  await sleep.press('Start Timer')
  await sleep.close()
  await expect.poll(textOf('Lock screen')).toContain('Sleep Running')
  await anna.page.getByRole('tab', { name: 'Account' }).click()
  await anna.tap('Settings')
  await anna.press('logOut')
  await anna.answer('Log Out')
  // Compared as a whole: any profile or record still sent along would fail here.
  await expect.poll(context).toEqual({ userKey: null, _cacheBustTag: 1 })
  await expect.poll(textOf('Widgets')).toContain('Shown once someone is signed in.')
  await expect.poll(textOf('Lock screen')).toContain('No timer is running.')
  await expect.poll(textOf('Shortcuts')).toContain('The app offers none.')
  // The panel may look empty while data are still stored, so the stored state is checked as well,
  // down to the files of the photos.
  await expect.poll(async () => (await storedOutside(anna)).appGroup).toEqual({})
  await expect.poll(async () => JSON.stringify((await storedOutside(anna)).avatars)).not.toContain('filePath')
  expect([...anna.errors, ...ben.errors]).toEqual([])
})

test('an Android phone has none of it but the shortcuts, and says nothing about that', async () => {
  const android = await app.newPhone(wide)
  await android.page.goto(`${app.address}?os=android`)
  // Gathers warnings and errors of this page from the log-in on.
  const complaints: string[] = []
  android.page.on(
    'console',
    (message) => ['error', 'warning'].includes(message.type()) && complaints.push(message.text()),
  )
  await android.logIn(seed.email)
  await android.tap('Around the app')
  await region('Shortcuts', android).getByText('Add Pump').click()
  const pump = await new Editor(android, 'Pump').loaded()
  // Starts a timer that the app shows as running, so the empty list of activities below isn't
  // empty for want of one.
  await pump.press('Start Timer')
  await pump.close()
  await card(android, 'PUMP').getByText('Pumping', { exact: true }).waitFor()
  const titles = await android.page.getByRole('complementary').getByRole('heading').allInnerTexts()
  // The exact list of headings leaves no room for the watch, the lock screen or the widgets.
  expect(titles).toEqual(['Notifications', 'Shortcuts on the app’s icon', 'Kuvi may use'])
  expect(await storedOutside(android)).toMatchObject({ activities: [], watch: { applicationContext: null } })
  expect((await storedOutside(android)).appGroup).toEqual({})
  // Their code isn't even fetched, though the panel is open.
  expect(await loaded(android, 'Companions')).toBe(false)
  expect([...android.errors, ...complaints]).toEqual([])
})
