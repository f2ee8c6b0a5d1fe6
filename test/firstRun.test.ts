/** From an empty phone to the home screen, as people go through it. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp } from './browser'
import { invite, signUp, tellBaby } from './signUp'

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
})
afterAll(() => app?.close())

const inDays = (days: number) => new Date(Date.now() + days * 86_400_000)

test('a new parent sets up and invites; the invited caregiver joins and sees the same baby', async () => {
  const anna = await app.newPhone()
  await anna.see('Keep track of the things you care about.', 'Get Started')
  await anna.press('next')
  await anna.see("I'm new to Kuvi", "I'm joining a family")
  await anna.press('register')
  await anna.see('Create an Account')
  await anna.press('register')
  expect(await anna.read('name!error')).toBe('Your first name is required')
  await anna.type('name', 'Anna')
  await anna.type('email', 'anna@example.com')
  await anna.type('password', 'green-apple-7')
  await anna.press('register')
  await expect
    .poll(() => anna.read('email!error'))
    .toMatch(/^This email address is invalid\. Please enter an address like /)
  await anna.type('email', 'anna@home.test')
  await anna.press('register')

  await anna.see('Tell us about your baby', 'Don’t worry, you can always update the baby’s information later.')
  await anna.press('next')
  expect(await anna.read('birthDate_0!error')).toBe('Birthdate is required')
  await anna.type('name_0', 'Mia')
  await anna.pickDate('birthDate_0', inDays(-30))
  await anna.gone('birthDate_0!error')
  await anna.press('gender_0!item:Girl')
  await anna.press('next')

  await anna.see(
    'What baby activities do you want to track?',
    'Not sure? You can always turn activities on and off based on your tracking needs.',
  )
  const switches = anna.page.getByRole('switch')
  await expect
    .poll(async () => (await switches.allTextContents()).join())
    .toBe(
      'Breastfeeding,Bottle Feeding,Solid Feeding,Combo Feeding,Pumping,Diaper Changes,Sleep,Routines,Baby Firsts,Growth,Milestones,Medical,Vaccines',
    )
  await switches.filter({ hasText: 'Combo Feeding' }).click()
  await anna.press('next')
  await anna.see('Do you want to track postpartum health for yourself?')
  await anna.press('skip')
  await anna.see('Forgot a timer was running?  Turn on notifications and we’ll remind you.', 'Enable Notifications')
  await anna.press('skip')
  await anna.see(
    'Do you want to invite a caregiver for Mia?',
    'Add partners, family members, and more. They can view and contribute to the information you track on Kuvi.',
  )
  await anna.press('invite')
  await anna.see('The caregiver will have to accept your invitation to join your family on Kuvi.')
  await anna.type('name', 'Ben')
  await anna.type('email', 'ANNA@home.test')
  await anna.press('send')
  await anna.see('You cannot invite yourself', 'There is a problem with your entry')
  await anna.type('email', 'ben@home.test')
  await anna.press('send')
  // no mail tells him
  await anna.page.getByRole('alertdialog').getByText('sign up or log in with ben@home.test').waitFor()
  await anna.answer('OK')
  await anna.see('Welcome to the Kuvi family, Anna!')
  await expect.poll(() => app.mails().map(({ to }) => to)).toContain('ben@home.test')

  const ben = await app.newPhone()
  await ben.press('next')
  await ben.press('registerJoin')
  await ben.see('Join a Family', 'To join a family, use the email address you were invited with.')
  await ben.type('name', 'Ben')
  await ben.type('email', 'carl@home.test')
  await ben.type('password', 'blue-pear-8')
  await ben.press('register')
  await ben.see('No invitation found for this email address')
  await ben.type('email', 'ben@home.test')
  await ben.press('register')
  await ben.press('skip')
  await ben.see('Welcome to the Kuvi family, Ben!')

  for (const phone of [anna, ben]) {
    await phone.press('continue')
    await phone.see('Mia', 'Activity', 'History', 'Trends', 'Account')
    await phone.page.reload()
    await phone.see('Mia')
    expect(phone.errors).toEqual([])
  }

  const cards = anna.page.locator('[data-testid^=section_]')
  // those below the screen are drawn a moment later
  await expect
    .poll(() => cards.evaluateAll((all) => all.map((card) => card.getAttribute('data-testid')?.slice(8))))
    .toEqual(sections)
  await cards.first().getByTestId('add').click()
  await anna.see('Breastfeed', 'Bottle Feed', 'Solids')
  expect(await anna.page.getByText('Combo Feed').count()).toBe(0)
})

const sections = ['FEED', 'PUMP', 'DIAPER', 'SLEEP', 'ROUTINE', 'ALBUM', 'GROW', 'MEDICAL']

test('an expected baby begins as a pregnancy', async () => {
  const phone = await app.newPhone()
  await signUp(phone, 'Cleo')
  await tellBaby(phone, 'Bean', inDays(60))
  await phone.see('Do you want to track your pregnancy?')
  await phone.press('yes')
  await phone.see('Great! You’ve chosen to track your pregnancy.')
  await phone.page.getByText('Not now').click()
  await phone.see('Don’t miss important updates. Turn on notifications to stay informed.')
  await phone.press('skip')
  await phone.press('continue')
  await phone.see('Activity', 'Appointments', 'Account')
  expect(phone.errors).toEqual([])
})

test('a parent who tracks themselves, too, still begins with the baby', async () => {
  const phone = await app.newPhone()
  await signUp(phone, 'Dora')
  await phone.see('Tell us about your baby')
  await phone.installed()
  await phone.page.context().setOffline(true)
  await tellBaby(phone, 'Tom', inDays(-3))
  await phone.see('What baby activities do you want to track?')
  await phone.page.context().setOffline(false)
  await phone.press('next')
  await phone.press('create')
  await phone.see('What do you want to track?')
  const switches = phone.page.getByRole('switch').filter({ visible: true })
  await expect
    .poll(async () => (await switches.allTextContents()).slice(-7).join())
    .toBe('Hydration,Nutrition,Health,Mood,Journal,Routines,Sleep')
  await phone.press('next')
  await phone.press('skip')
  await phone.see('Do you want to invite a caregiver for Tom?')
  await phone.press('skip')
  await phone.press('continue')
  await phone.see('Tom', 'Postpartum Tracking')
  // as the bubble says, and while it is there
  await phone.press('childName')
  await phone.see('Dora', 'Track your water intake')
  expect(phone.errors).toEqual([])
})

test('whom a family has invited is asked to join it, and hears when that fails', async () => {
  const phone = await app.newPhone()
  const host = await app.newPhone()
  await signUp(host, 'Eva')
  await tellBaby(host, 'Lou', inDays(-9))
  // each question first: a press that still meets the one before counts as a double tap
  await host.see('What baby activities do you want to track?')
  await host.press('next')
  await host.see('Do you want to track postpartum health for yourself?')
  await host.press('skip')
  await host.see('Enable Notifications')
  await host.press('skip')
  await invite(host, 'Finn')
  await host.answer('OK')
  await host.see('Welcome to the Kuvi family, Eva!')

  await signUp(phone, 'Finn')
  await phone.see('Join a Family', 'Lou', 'Join Family', 'Create a New Family')
  await phone.installed()
  await phone.page.context().setOffline(true)
  await phone.press('accept')
  await phone.see('Failed to connect to the server')
  await phone.page.context().setOffline(false)
  await phone.press('accept')
  await phone.press('skip')
  await phone.press('continue')
  await phone.see('Lou')
})
