/** What caregivers change once they use the app: who belongs to the family, and what is recorded. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { toSafeKey } from '../src/util/dbKey'
import { openApp } from './browser'
import { card, Editor } from './editor'
import { watchRecords } from './records'
import { openReader, seedFamily } from './seed'
import { pickPhoto } from './tour/stops'

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
})
afterAll(() => app?.close())

test('two families that know each other: invite, take back, join', async () => {
  const { familyKey } = await seedFamily({ url: app.server.url, email: 'gina@home.test', babyName: 'Nia', days: 1 })
  const { childKey } = await seedFamily({ url: app.server.url, email: 'hugo@home.test', babyName: 'Max', days: 1 })
  const [gina, hugo] = [await app.newPhone(), await app.newPhone()]
  await gina.logIn('gina@home.test')
  await gina.see('Nia')
  await hugo.logIn('hugo@home.test')
  await hugo.see('Max')
  const invite = async (email: string) => {
    await gina.open('child/account/family/invite', { familyKey })
    await gina.see('Add Caregiver', 'Send Email Invitation')
    await gina.type('name', 'Hugo')
    // "Next" on the phone's keyboard
    await gina.page.keyboard.press('Enter')
    await expect.poll(() => gina.at('email').evaluate((field) => field === document.activeElement)).toBe(true)
    await gina.page.keyboard.type(email)
    await gina.press('send')
    await gina.answer('OK')
    await gina.gone('send')
  }
  await invite('hugo@home.test')
  await hugo.open('child/account/family/invitee', { childKey, familyKey })
  await hugo.see('Family Invitation', 'Nia')
  // it is withdrawn while he looks at it
  await gina.open('child/account/family/invite', { familyKey, familyInviteKey: toSafeKey('hugo@home.test') })
  await gina.see('hugo@home.test', 'Delete Invitation')
  await gina.press('delete')
  await gina.gone('delete')
  await hugo.press('accept')
  await hugo.see('This invitation is no longer open')
  await hugo.open('child/account/family/invitee', { childKey, familyKey })
  await hugo.see('Family Invitation', 'This invitation is no longer open')
  expect(await hugo.page.getByTestId('accept').count()).toBe(0)

  await invite('hugo@home.test')
  await hugo.open('child/account/family/invitee', { childKey, familyKey })
  await hugo.see('Family Invitation', 'Nia')
  await hugo.press('accept')
  await hugo.gone('accept')
  await hugo.open('child/activity', { familyKey })
  await hugo.see('Nia')
  expect([...gina.errors, ...hugo.errors]).toEqual([])
})

test('what is recorded is chosen, and its cards are put in order', async () => {
  await seedFamily({ url: app.server.url, email: 'ida@home.test', babyName: 'Kim', days: 0 })
  const phone = await app.newPhone()
  await phone.logIn('ida@home.test')
  await phone.press('trackConfig')
  await phone.see('Edit Activities')
  const { page } = phone
  for (const name of ['Bottle Feeding', 'Solid Feeding', 'Combo Feeding'])
    await page.getByRole('switch', { name }).click()
  const handle = await page.getByLabel('Move Sleep').boundingBox()
  const [x, y] = [(handle?.x ?? 0) + 20, (handle?.y ?? 0) + 20]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, 90, { steps: 20 })
  await page.mouse.up()
  await phone.press('/account/family/trackConfig#!headerRight')
  await page
    .getByText('Edit Activities', { exact: true })
    .and(page.locator('[role=heading]'))
    .waitFor({ state: 'detached' })
  const firstCards = () =>
    page
      .locator('[data-testid^=section_]')
      .evaluateAll((all) => all.slice(0, 3).map((card) => card.getAttribute('data-testid')))
  await expect.poll(firstCards).toEqual(['section_SLEEP', 'section_FEED', 'section_PUMP'])
})

test('a link to an entry that somebody has deleted says so, once the back end has been asked', async () => {
  const { childKey, familyKey } = await seedFamily({ url: app.server.url, email: 'jana@home.test', days: 0 })
  const phone = await app.newPhone()
  await phone.logIn('jana@home.test')
  await phone.installed()
  const { page } = phone
  await page.context().setOffline(true)
  await phone.open('child/activity/diaper', { childKey, familyKey, trackKey: 'deleted' })
  await phone.see('Diaper', 'This could not be loaded.')
  await page.context().setOffline(false)
  const answer = page.getByText('This entry no longer exists.')
  await expect
    .poll(async () => {
      // the connection may take a moment; the button may go before it is pressed, and then the answer takes the harmless press
      await page.getByTestId('tryAgain').or(answer).click()
      return answer.isVisible()
    })
    .toBe(true)
  await phone.tap('Close')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
})

test.each([
  { email: 'karl', does: 'adds a note to it', note: 'asleep' },
  { email: 'lara', does: 'only presses Save', note: undefined },
  { email: 'maja', does: 'presses Stop later', note: undefined, press: 'Stop Left' },
])('a feed that one stops stays as it was when the other $does without a network', async ({ email, note, press }) => {
  const caregiver = { name: 'Ben', email: `${email}.ben@home.test` }
  const seed = await seedFamily({ url: app.server.url, email: `${email}@home.test`, days: 0, caregiver })
  const records = await watchRecords(app.server.url, seed)
  const [anna, ben] = [await app.newPhone(), await app.newPhone()]
  await Promise.all([anna.logIn(seed.email), ben.logIn(caregiver.email)])
  await Promise.all([anna.installed(), ben.installed()])
  const runs = (phone: typeof ben) => card(phone, 'FEED').getByText('Feeding', { exact: true })
  const annas = await new Editor(anna, 'Breastfeed').add('FEED', 'FEED.BREAST')
  await annas.press('Start Left')
  await runs(ben).waitFor()

  await ben.page.context().setOffline(true)
  await expect.poll(() => anna.at('breastLeftDuration!seconds').inputValue()).not.toMatch(/^\D*0*$/)
  await annas.press('Stop Left')
  await annas.save()
  const duration = async () => (await records.added())[0]?.breastLeftDuration
  await expect.poll(duration).toBeGreaterThan(0)
  const annasDuration = await duration()
  const bens = await new Editor(ben, 'Breastfeed').add('FEED')
  await bens.button('Stop Left').waitFor()
  if (press) await bens.press(press)
  if (note) await bens.type('note', note)
  await bens.save()
  if (!press) await runs(ben).waitFor()
  await ben.page.context().setOffline(false)

  for (const phone of [anna, ben]) {
    await runs(phone).waitFor({ state: 'detached' })
    if (note) await card(phone, 'FEED').getByText(note).waitFor()
  }
  const [feed, ...others] = await records.added()
  expect([feed?.note, feed?.breastLeftBeginDt, others]).toEqual([note, undefined, []])
  await expect.poll(duration).toBe(annasDuration)
  await records.close()
})

test.each([
  { email: 'mona', does: 'replaces it', width: 192 },
  { email: 'nora', does: 'deletes the entry', width: 512 },
] as const)(
  'an entry whose photo Ben’s phone still lacks has one after his note, though Anna $does meanwhile',
  async ({ email, width }) => {
    const caregiver = { name: 'Ben', email: `${email}.ben@home.test` }
    const seed = await seedFamily({ url: app.server.url, email: `${email}@home.test`, days: 0, caregiver })
    const [anna, ben] = [await app.newPhone(), await app.newPhone()]
    await Promise.all([anna.logIn(seed.email), ben.logIn(caregiver.email)])
    await Promise.all([anna.installed(), ben.installed()])
    const photos = '**/*alt=media*'
    await ben.page.route(photos, (route) => route.abort())
    const isAsked = ben.page.waitForRequest(photos)
    const open = async (phone: typeof ben) => {
      await card(phone, 'DIAPER').getByText('rash').click()
      return new Editor(phone, 'Diaper').loaded()
    }
    const addPhoto = async (button: string, size: 192 | 512) => {
      await anna.tap(button)
      await pickPhoto(anna, size)
      await anna.page.getByLabel('Saving photo').waitFor({ state: 'detached' })
    }
    const annas = await new Editor(anna, 'Diaper').add('DIAPER')
    await annas.toggle('wet')
    await annas.type('note', 'rash')
    await addPhoto('Add Photo', 512)
    await annas.save()
    await isAsked
    await ben.page.context().setOffline(true)

    await open(anna)
    if (width === 512) await annas.delete()
    else {
      await addPhoto('Edit Photo', width)
      await annas.save()
    }
    const bens = await open(ben)
    await bens.type('note', ', cream')
    await bens.save()
    await ben.page.unroute(photos)
    await ben.page.context().setOffline(false)
    for (const phone of [anna, ben]) {
      await card(phone, 'DIAPER').getByText('rash, cream').waitFor()
      await phone.page.reload()
      const photo = (await open(phone)).sheet.locator('img')
      await expect.poll(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(width)
    }
  },
)

test('an entry for a baby that somebody has just removed is refused, and its form says why', async () => {
  const { childKey, email, familyKey } = await seedFamily({
    url: app.server.url,
    email: 'lena@home.test',
    days: 0,
    sibling: { name: 'Kim', days: 0 },
    caregiver: { name: 'Omar', email: 'omar@home.test' },
  })
  const lena = await openReader(app.server.url, email)
  const omar = await app.newPhone()
  await omar.logIn('omar@home.test')
  await omar.at('section_DIAPER').waitFor()
  await omar.open('child/activity/diaper', { childKey, familyKey })
  const diaper = await new Editor(omar, 'Diaper').loaded()
  await diaper.toggle('wet')
  await lena.call('/family/childz/delete', { childKey, familyKey })
  // until Omar's phone has heard of it
  await omar.page.waitForTimeout(2000)
  await diaper.press('Save')
  await omar.see('This profile is no longer in your family')
  await lena.close()
})
