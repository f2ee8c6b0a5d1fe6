/** The home screen of a family that has recorded for a while. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { card } from './editor'
import { keptText } from './kept'
import { runningSleep, seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  // The running sleep belongs to Ben, while the phone logs in as Anna. What the first test sees
  // running has therefore come through the server.
  const ben = { name: 'Ben', email: 'ben@home.test', trackz: [runningSleep(83)] }
  const { email, password } = await seedFamily({
    url: app.server.url,
    email: 'anna@home.test',
    days: 12,
    postpartum: true,
    caregiver: ben,
  })
  phone = await app.newPhone()
  await phone.logIn(email, password)
})
afterAll(() => app?.close())

test('what another caregiver has started runs here; entries can be folded away for good', async () => {
  await phone.see('Mia', 'Sleeping', 'Timer running')
  await expect.poll(() => card(phone, 'SLEEP').getByRole('button', { name: 'Timer', exact: true }).count()).toBe(1)
  // Entries must be there before the card is folded, or the zero below could merely mean that they
  // hadn't loaded yet.
  await expect.poll(() => card(phone, 'DIAPER').getByTestId('item').count()).toBeGreaterThan(0)
  await card(phone, 'DIAPER').getByTestId('toggle').click()
  await expect.poll(() => card(phone, 'DIAPER').getByTestId('item').count()).toBe(0)
  // The reload may come only when the setting is on the disk, or it could be lost. `keptText`
  // gives an empty string while there is none, so the poll simply goes on.
  await expect.poll(() => keptText(phone.page, '.localActivityConfig')).toContain('"detail.DIAPER":false')
  await phone.page.reload()
  await phone.see('Sleeping')
  await card(phone, 'DIAPER').getByText('Show More').waitFor()
})

test('a new entry stands on its card at once', async () => {
  await card(phone, 'DIAPER').getByTestId('add').click()
  await phone.page.getByText('dry', { exact: true }).click()
  await phone.page.getByText('Save', { exact: true }).click()
  // The card is still folded from the test before, and the new entry has to show on it all the
  // same.
  await card(phone, 'DIAPER').getByText('Just finished').waitFor()
  await card(phone, 'DIAPER').getByText('dry', { exact: true }).waitFor()
})

test('the name leads to the other profile and back', async () => {
  await phone.press('childName')
  await phone.see('Anna', 'Track your water intake')
  // The same control leads both ways, so the second press has to bring the child's screen back.
  await phone.press('childName')
  await phone.see('Mia', 'Sleeping')
})

test('the menu, today’s sums and the choice of a type open over the screen and close again', async () => {
  await phone.press('todaySummary')
  await phone.see('Summary', 'Last 24 Hours')
  // Each of the three layers is closed in another way: this one by the browser's history, the menu
  // by Escape, the sheet by a press on its backdrop.
  await phone.page.goBack()
  await phone.press('menu')
  await phone.see('Set Reminders', 'Edit Activities')
  await phone.page.keyboard.press('Escape')
  await card(phone, 'FEED').getByTestId('add').click()
  await phone.see('Breastfeed', 'Bottle Feed', 'Solids')
  await phone.press('sheetBackdrop')
  await expect.poll(() => phone.page.getByText('Solids').count()).toBe(0)
  // The tests here share one phone and none of them empties this list, so it stands for all of
  // them.
  expect(phone.errors).toEqual([])
})
