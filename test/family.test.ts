/** Who belongs to a family, as two phones see it: invitations, removal, leaving, and what is left afterwards. */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { addDays } from '../src/util/date'
import { openApp, type Phone } from './browser'
import { record } from './diaper'
import { openReader, seedFamily } from './seed'

/**
 * The tests follow one another on the same two phones. Each begins on the screens, and with the
 * members, that the one before has left.
 */
let app: Awaited<ReturnType<typeof openApp>>
let gina: Phone
let hugo: Phone
let nia: Awaited<ReturnType<typeof seedFamily>>
let server: Awaited<ReturnType<typeof openReader>>
beforeAll(async () => {
  app = await openApp()
  nia = await seedFamily({ url: app.server.url, email: 'gina@home.test', name: 'Gina', babyName: 'Nia', days: 1 })
  await seedFamily({ url: app.server.url, email: 'hugo@home.test', name: 'Hugo', babyName: 'Max', days: 1 })
  // Reads as Gina straight from the server, so that membership can be checked apart from what the
  // phones show.
  server = await openReader(app.server.url, 'gina@home.test')
  ;[gina, hugo] = await Promise.all([openAccount('gina@home.test'), openAccount('hugo@home.test')])
  // Gina stays on this screen, where the helpers below expect to find the button for adding a
  // caregiver.
  await gina.tap('Family')
})
// Errors are never cleared in between, so one that occurs in an early test also fails those after
// it.
afterEach(() => expect([...gina.errors, ...hugo.errors]).toEqual([]))
afterAll(async () => {
  await server?.close()
  await app?.close()
})

async function openAccount(email: string) {
  const phone = await app.newPhone()
  await phone.logIn(email)
  await phone.press('#tabAccount')
  await phone.installed()
  return phone
}
/**
 * Only visible text counts, since a screen lower in the stack may still hold the same words.
 */
const missing = (phone: Phone, text: string) =>
  phone.page.getByText(text, { exact: true }).filter({ visible: true }).first().waitFor({ state: 'detached' })
const members = async () => Object.keys(await server.read(`familyz/${nia.familyKey}/userKeyz`))

/** What needs the server says so without one, and works with one. */
async function failsOfflineThenWorks(phone: Phone, act: () => Promise<void>, dismiss?: () => Promise<void>) {
  // The action runs twice, so its first, failed run must leave the screen ready for another. Where
  // a message would be in the way, dismiss closes it before the second run.
  await phone.page.context().setOffline(true)
  await act()
  await phone.see('Failed to connect to the server')
  await dismiss?.()
  await phone.page.context().setOffline(false)
  await act()
}
async function fillInvitation() {
  await gina.tap('Add caregiver')
  await gina.type('name', 'Hugo')
  await gina.type('email', 'hugo@home.test')
}
/**
 * Ends with the invitation open on Hugo's phone, so that the caller only has to accept or decline
 * it.
 */
async function inviteAndOpen() {
  await fillInvitation()
  await gina.press('send')
  await gina.answer('OK')
  await gina.gone('send')
  await hugo.tap('Invitation to “Nia”')
}

test('an invitation is sent and taken back; another is declined', async () => {
  await fillInvitation()
  // Only the sending is repeated: the form has to keep the name and address when the attempt
  // without a connection fails.
  await failsOfflineThenWorks(gina, () => gina.press('send'))
  await gina.answer('OK')
  await gina.see('Invited')
  await hugo.see('Family Invitations', 'From Gina')
  expect(await hugo.read('badge')).toBe('1')
  await gina.tap('Hugo')
  await gina.see('hugo@home.test')
  await failsOfflineThenWorks(gina, () => gina.press('delete'))
  await gina.gone('delete')
  await missing(hugo, 'Family Invitations')

  await inviteAndOpen()
  await failsOfflineThenWorks(hugo, () => hugo.press('delete'))
  await hugo.gone('delete')
  await missing(gina, 'Invited')
  // Neither an invitation taken back nor one declined may add a member, so Gina is still the only
  // one.
  expect(await members()).toHaveLength(1)
})

test('the owner removes a caregiver, whose phone loses the family at once; nobody else may', async () => {
  await inviteAndOpen()
  await failsOfflineThenWorks(hugo, () => hugo.press('accept'))
  await hugo.gone('accept')
  await hugo.tap('Family')
  await hugo.tap('Nia')
  await hugo.tap('Gina')
  await hugo.see('Caregiver')
  // Hugo is looking at Gina, the owner, and is offered no way to remove her.
  expect(await hugo.page.getByTestId('remove').count()).toBe(0)
  await hugo.page.goBack()
  await hugo.tap('Nia Age')
  // Left unsaved on purpose: Hugo is in the middle of a change when he is removed, and the form
  // must give way to the message.
  await hugo.type('name', 'Changed')

  await missing(gina, 'Invited')
  await gina.tap('Hugo')
  // The confirmation belongs to the action, so it is asked for and answered again in the second
  // run.
  await failsOfflineThenWorks(gina, async () => {
    await gina.press('remove')
    await gina.see('Remove Caregiver')
    await gina.tap('Remove')
  })
  await gina.gone('remove')
  await missing(gina, 'Hugo')
  expect(await gina.page.getByTestId('readFailure').count()).toBe(0)
  // Hugo's open screens are walked back one by one. The profile and the family each say that they
  // are no longer his, and the list of families beneath still has Max.
  await hugo.see('This profile is not part of your account')
  expect(await hugo.page.getByRole('button', { name: 'Save' }).count()).toBe(0)
  await hugo.page.goBack()
  await hugo.see('This family is not part of your account')
  await hugo.page.goBack()
  await hugo.see('Families', 'Max')
  await hugo.page.goBack()
})

test('a caregiver leaves', async () => {
  await inviteAndOpen()
  await hugo.press('accept')
  await hugo.gone('accept')
  await hugo.tap('Family')
  await hugo.tap('Nia')
  await hugo.see('Gina')
  // The failure closes the question, so leaving starts from the first button each time; the
  // message itself is put away with OK.
  const leave = async () => {
    await hugo.tap('Remove family')
    await hugo.page.getByText('You will no longer have access to activity for Nia.').waitFor()
    await hugo.page.getByRole('button', { exact: true, name: 'Remove' }).click()
  }
  await failsOfflineThenWorks(hugo, leave, () => hugo.tap('OK'))
  await hugo.see('Families')
  await missing(gina, 'Hugo')
  // Compared with Gina's own key and not just counted, to show who is left.
  expect(await members()).toEqual([nia.userKey])
  // the last one takes the family along
  await gina.open('child/account/family', { childKey: nia.childKey, familyKey: nia.familyKey })
  await gina.tap('Remove family')
  await gina.page.getByText('You are its only caregiver, so everything recorded for Nia will be erased.').waitFor()
  // Only the wording of the question is checked. The later tests still need Nia, so the family
  // must not really be erased.
  await gina.answer('Cancel')
})

// Max is Hugo's only baby, and Hugo has left Nia's family, so removing Max leaves him with no
// profile at all.
test('the last baby is removed from the home screen’s header; the tabs rest until there is another', async () => {
  await hugo.open('child/activity', {})
  await hugo.tap('Child')
  await hugo.press('stopTracking')
  await hugo.press('removeProfile')
  await hugo.see('Your family has been updated')
  await hugo.gone('stopTracking')
  await hugo.page.goBack()
  await hugo.see('Edit Family')
  await hugo.press('updateFamily')
  await hugo.tap('Family')
  await hugo.tap('Add child')
  await hugo.type('name', 'Leo')
  await hugo.pickDate('birthDate', addDays(new Date(), -2))
  await hugo.tap('Save')
  await hugo.gone('name')
  await hugo.page.goBack()
  // The tab can be used again only because a child was added; seeing Leo shows that it leads to
  // the new profile.
  await hugo.page.getByRole('tab', { name: 'Activity' }).click()
  await hugo.see('Leo')
})

test.each([
  ['pregnancy/account/family/invite', {}, 'Send Email Invitation'],
  ['child/account/family/invite', { familyInviteKey: 'old' }, 'This invitation is no longer open'],
  ['child/account/family/invitee', {}, 'This invitation is no longer open'],
  ['child/account/family/user', { userKey: 'a.b' }, 'This caregiver is not part of your family'],
  ['child/account/family', { familyKey: 'a.b/c' }, 'This family is not part of your account'],
])('the link %s with %o has a way back', async (path, params, text) => {
  // Links that name a family also need a child, so Nia's key is added for those. For the others,
  // spreading false adds nothing.
  await gina.open(path, { ...params, ...('familyKey' in params && { childKey: nia.childKey }) })
  await gina.see(text)
  // Opened by link, these screens have no earlier one to return to, so leaving them must lead to
  // the home screen.
  await gina.page.keyboard.press('Escape')
  await gina.see('Last feeding')
})

test('log-out asks first, warns of entries that only this phone has, and works offline', async () => {
  const warning = gina.page.getByText('Some entries or photos are only on this phone and will be lost.')
  const ask = async () => {
    await gina.press('#tabAccount')
    await gina.tap('Settings')
    await gina.see('Dark Mode')
    await gina.press('logOut')
    await gina.page.getByText('Log out of Kuvi Baby?').waitFor()
  }
  await ask()
  // A count doesn't wait, but ask has already waited for the question, so a warning would be there
  // by now.
  expect(await warning.count()).toBe(0)
  await gina.tap('Cancel')
  await gina.open('child/activity', {})
  await gina.see('Nia')
  // Keeps the next entry from reaching the server, which is what makes the warning appear.
  await gina.page.context().setOffline(true)
  await record(gina, 'only here')
  await ask()
  await warning.waitFor()
  await gina.tap('Log Out')
  await gina.at('logIn').waitFor()
  // Still offline: the app has to start from what the phone holds and must not come back logged
  // in.
  await gina.page.reload()
  await gina.at('logIn').waitFor()
})
