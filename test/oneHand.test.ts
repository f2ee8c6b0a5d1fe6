/** What a tired thumb does, and what happens when the network is away. */

import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { card, Editor } from './editor'
import { keptText } from './kept'
import { seedFamily } from './seed'
import { signUp } from './signUp'

/**
 * One phone stays logged in through the file, and the tests use it in turn, so each has to close
 * what it opened. The order matters: the timer test needs the PUMP card, which the Edit Activities
 * test removes for good. Double taps are sent as raw touch events with timestamps of their own,
 * while the later tests cut the network, drag a row, go back in the history and restart the app.
 * The first run and the second device get phones of their own.
 */
let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
let mia: Awaited<ReturnType<typeof seedFamily>>
beforeAll(async () => {
  app = await openApp()
  mia = await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 1 })
  phone = await app.newPhone()
  await phone.logIn(mia.email)
  await phone.see('Last feeding', 'Last change')
})
afterAll(() => app?.close())

const addDiaper = () => card(phone, 'DIAPER').getByTestId('add')
const editor = () => phone.page.getByRole('dialog', { name: 'Diaper' })

/** Two taps on one spot, `millis` apart by the touch screen's clock however slow the machine is; `between` sees the first one's work. */
async function doubleTap({ page }: Phone, control: Locator, millis: number, between: () => Promise<unknown>) {
  // Hovering scrolls the control into view and waits until it stands still, so the box is measured
  // at its final place.
  await control.hover()
  const box = await control.boundingBox()
  // The middle is worked out once, before the first tap. The second one lands there even if the
  // control has gone by then.
  const touchPoints = box ? [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }] : []
  const screen = await page.context().newCDPSession(page)
  const tap = async (atMillis: number) => {
    // The protocol counts in seconds: taps 300 ms apart get timestamps that differ by 0.3, and
    // each finger lifts 0.02 s after it came down.
    const timestamp = atMillis / 1000
    await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp })
    await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: timestamp + 0.02 })
  }
  const beginMillis = Date.now()
  await tap(beginMillis)
  await between()
  // The time comes from the first tap, not from the clock. If `between` takes 900 ms and `millis`
  // is 300, the page still sees events 300 ms apart.
  await tap(beginMillis + millis)
}

test.each([
  { millis: 300, isRash: false },
  { millis: 600, isRash: true },
])('a second tap $millis ms after the one that opened an editor: pressed is $isRash', async ({ isRash, millis }) => {
  const rash = editor().getByRole('switch', { name: 'Diaper Rash' })
  // This first opening only measures how high the switch lies. The editor is closed again before
  // the tap that counts.
  await addDiaper().click()
  await rash.hover()
  const { y = 0 } = (await rash.boundingBox()) ?? {}
  await phone.page.keyboard.press('Escape')
  await editor().waitFor({ state: 'detached' })
  // the button where the switch will be
  await addDiaper().evaluate((button, top) => {
    // Climbs to the nearest ancestor that scrolls by itself.
    let list = button.parentElement
    while (list && getComputedStyle(list).overflowY !== 'auto') list = list.parentElement
    // With the button at 500 and the switch at 320, the list scrolls by 180, which brings the
    // button up to 320.
    list?.scrollBy(0, button.getBoundingClientRect().top - top)
  }, y)

  // The second tap waits until the switch can be hit. Otherwise it might fall on a sheet that is
  // still moving, and the 300 ms case would pass for the wrong reason.
  await doubleTap(phone, addDiaper(), millis, () => rash.hover())
  await editor().getByRole('checkbox', { name: 'wet' }).click()
  expect(await rash.isChecked()).toBe(isRash)
  await editor().getByRole('button', { name: 'Save' }).click()
  await editor().waitFor({ state: 'detached' })
})

test('a double tap on a control that stays counts twice', async () => {
  await addDiaper().click()
  const wet = editor().getByRole('checkbox', { name: 'wet' })
  // Only 150 ms apart, less than the 300 ms that are ignored above, yet both count, since the box
  // was already there before the first tap. The first one ticks it, the second clears it.
  await doubleTap(phone, wet, 150, () => expect.poll(() => wet.isChecked()).toBe(true))
  await expect.poll(() => wet.isChecked()).toBe(false)
  // The two taps cancelled each other out, so a third press ticks the box before saving.
  await wet.click()
  await editor().getByRole('button', { name: 'Save' }).click()
  await editor().waitFor({ state: 'detached' })
})

test('a double tap on a name that was found picks no other from the list that comes back', async () => {
  const editor = await new Editor(phone, 'Medical').add('MEDICAL', 'MEDICAL.MEDICINE')
  await editor.sheet.getByRole('button', { name: /^Medication/ }).click()
  await phone.type('search', 'motrin')
  // The first tap picks the medicine and brings the list back. Its heading shows that the list is
  // there before the second tap falls on the same spot.
  await doubleTap(phone, phone.at('Motrin'), 200, () =>
    editor.sheet.getByText('Medications', { exact: true }).waitFor(),
  )
  await editor.press('Back')
  await editor.button('Remove Motrin').waitFor()
  // A second tap that picked something would have left a second Remove button.
  expect(await editor.sheet.getByRole('button', { name: /^Remove / }).count()).toBe(1)
  await editor.discard()
})

test('a double tap on a timer starts it', async () => {
  await card(phone, 'PUMP').getByTestId('add').click()
  const pump = phone.page.getByRole('dialog', { name: 'Pump' })
  const stop = pump.getByRole('button', { name: 'Stop Timer' })
  await doubleTap(phone, pump.getByRole('button', { name: 'Start Timer' }), 300, () => stop.waitFor())
  // a stop would have had the time to show
  await phone.page.waitForTimeout(500)
  // This press finds its button only if the timer still runs. The Start button that follows shows
  // that it was this press that stopped it.
  await stop.click()
  await pump.getByRole('button', { name: 'Start Timer' }).waitFor()
  await pump.getByRole('button', { name: 'Close' }).click()
  await pump.waitFor({ state: 'detached' })
})

test('a double tap answers one question of the first run, not two', async () => {
  const ben = await app.newPhone()
  await signUp(ben, 'Ben')
  await ben.pickDate('birthDate_0', new Date())
  await ben.press('next')
  await ben.see('What baby activities do you want to track?')
  await ben.press('next')
  await ben.see('Do you want to track postpartum health for yourself?')
  // Both questions have a "skip" button. The second tap is held back until the next question is up
  // and its button can be hit, so an unguarded tap would answer that one too.
  await doubleTap(ben, ben.at('skip'), 200, async () => {
    await ben.see('Enable Notifications')
    await ben.at('skip').hover()
  })
  // an answer would have had the time to show
  await ben.page.waitForTimeout(1000)
  expect(await ben.page.getByText('Do you want to invite a caregiver').count()).toBe(0)
  await ben.page.context().close()
})

test('Edit Activities is saved without a network, outlives a restart, and reaches the server later', async () => {
  const { page } = phone
  // The reload without a network is answered by the service worker, so it has to be active before
  // the network goes.
  await page.evaluate(() => navigator.serviceWorker.ready)
  await phone.press('trackConfig')
  await page.context().setOffline(true)
  await phone.press('PUMP')
  await page.getByRole('button', { name: 'Save' }).click()
  await phone.gone('PUMP')
  await page.reload()
  await phone.see('Last feeding')
  // This is read once, so the home screen has to be up first. On a screen that is still empty, the
  // missing card would prove nothing.
  expect(await page.getByTestId('section_PUMP').count()).toBe(0)

  await page.context().setOffline(false)
  // A new phone has nothing stored, so it can know of the change only from the server.
  const tablet = await app.newPhone()
  await tablet.logIn('anna@home.test')
  await tablet.see('Last feeding')
  await tablet.gone('section_PUMP')
  await tablet.page.context().close()
})

test('a card that is held at the edge scrolls the list to its end, and no further', async () => {
  const { page } = phone
  const handle = page.getByRole('button', { name: 'Move Diaper Changes' })
  await phone.press('trackConfig')
  await page.getByRole('button', { name: 'Save', disabled: false }).waitFor()
  // This also places the mouse: the press below happens wherever the pointer was left.
  await handle.hover()
  const list = await handle.evaluateHandle((button) => {
    let list: Element = button
    while (list.parentElement && getComputedStyle(list).overflowY !== 'auto') list = list.parentElement
    return list
  })
  // Measured before the drag, so a list that grows under the held card is noticed as well. A
  // content of 1500 in a window of 700 ends at 800.
  const end = await list.evaluate((list) => list.scrollHeight - list.clientHeight)
  await page.mouse.down()
  // Moving starts only once the row is marked as held.
  await page.locator('.ui-drag-row[data-active]').waitFor()
  // The screen is 844 high, so the pointer rests 4 pixels above its lower edge, and the list
  // scrolls while it stays there.
  await page.mouse.move(20, 840, { steps: 5 })
  await page.waitForFunction(({ end, list }) => list.scrollTop >= end, { end, list })
  // Moves on within the edge and then lets two frames pass, so that any further scrolling would
  // show before the position is read.
  await page.mouse.move(20, 830, { steps: 5 })
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))))
  expect(await list.evaluate((list) => list.scrollTop)).toBe(end)
  await page.mouse.up()
  // Cancel drops the new order, so the cards stay as they were for the tests that follow.
  await phone.tap('Cancel')
  await phone.gone('DIAPER')
})

test('Back closes the menu', async () => {
  await phone.press('menu')
  await phone.see('Set Reminders')
  await phone.page.evaluate(() => history.back())
  await phone.gone('reminders')
  await phone.see('Last feeding')
})

test('after a restart in a changed editor, the first Back asks, and so does a reminder that started the app', async () => {
  const { page } = phone
  await addDiaper().click()
  await editor().getByRole('checkbox', { name: 'wet' }).click()
  // the draft is stored a moment after the change
  await expect.poll(() => keptText(page, '.navState')).toContain('"diaperTypePee":true')
  await page.reload()
  await editor().getByRole('checkbox', { name: 'wet', checked: true }).waitFor()
  // The editor was restored by the reload, not opened by a press, and still Back has to ask before
  // it leaves.
  await page.evaluate(() => history.back())
  await page.getByRole('alertdialog').waitFor()

  // where the press of one leads
  const { childKey, familyKey } = mia
  await phone.open('child/activity', { childKey, familyKey, toast: 'Feeding Reminder for Mia' })
  await phone.answer('Cancel')
  // Cancel keeps the draft too, not just the sheet.
  await editor().getByRole('checkbox', { name: 'wet', checked: true }).waitFor()
  await phone.open('child/activity', { childKey, familyKey, toast: 'Feeding Reminder for Mia' })
  await phone.answer('Discard')
  await phone.see('Feeding Reminder for Mia')
  expect(await editor().count()).toBe(0)
  // The phone is shared, so this covers the errors of all the tests above.
  expect(phone.errors).toEqual([])
})
