/** The guides that come with the server, from their card on the home screen. */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { accessibilityFaults } from './accessibility'
import { openApp, type Phone } from './browser'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
/** "200 pages/guides light" */
const answers: string[] = []
beforeAll(async () => {
  app = await openApp()
  // The family must exist before the log-in below, which uses the same e-mail address.
  await seedFamily({ url: app.server.url, email: 'anna@guides.test', days: 1 })
  phone = await app.newPhone()
  // Listens before the log-in, so that the answer for the card on the first home screen is noted
  // as well. Each entry is status, path and colour scheme, joined by spaces.
  phone.page.on('response', (response) => {
    const { pathname, searchParams: query } = new URL(response.url())
    if (pathname === '/dynamicPage')
      answers.push(`${response.status()} ${query.get('path')} ${query.get('colorScheme')}`)
  })
  await phone.logIn('anna@guides.test')
})
afterAll(() => app?.close())

/**
 * Counts what is there at this moment and doesn't wait. Where a change is still on its way, the
 * tests put it inside `expect.poll`.
 */
const count = (text: string) => phone.page.getByText(text, { exact: true }).count()
const colorOf = (text: string) =>
  phone.page
    .getByRole('heading', { name: text })
    .last()
    .evaluate((node) => getComputedStyle(node).color)

/** The app reads the phone's scheme when it comes to the front. */
async function turn(colorScheme: 'light' | 'dark') {
  await phone.page.emulateMedia({ colorScheme })
  // Changing the emulated scheme doesn't send this event, so it is dispatched by hand. Without it
  // the app would have no reason to look at the scheme again.
  await phone.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
}

/** Keeps the next request for a page waiting until the result is called. */
async function holdBack(): Promise<() => void> {
  let release = () => {}
  // The executor runs at once, so `release` is already the real resolver when it is returned, no
  // longer the empty function.
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  // Only one request is held, later ones pass. The route has to be in place before the tap or
  // reload that sends the request.
  await phone.page.route('**/dynamicPage?*', (route) => released.then(() => route.continue()), { times: 1 })
  return release
}

async function back(from: string) {
  await phone.tap('Back')
  // The screen that was left may stay in the document for a while; the next step must not find its
  // texts.
  await expect.poll(() => count(from)).toBe(0)
}

test('the card leads to the guides, a filter to fewer of them, one of them to its article, and back', async () => {
  await phone.see('Guides')
  const release = await holdBack()
  await phone.tap('Guides')
  await phone.see('first year', 'All', 'Feeding', 'Sleep')
  // An immediate count is enough here: the answer is still held back, so the filters above were
  // drawn without it.
  expect(await count('Hungry, or full?')).toBe(0)
  release()
  await phone.see('Hungry, or full?', 'A safe place to sleep')
  expect(await accessibilityFaults(phone.page)).toEqual([])

  await phone.page.getByRole('button', { name: 'Feeding', exact: true }).click()
  await expect.poll(() => count('A safe place to sleep')).toBe(0)
  await phone.tap('Storing breast milk')
  await phone.see('Freshly pumped', 'Source')
  expect(await accessibilityFaults(phone.page)).toEqual([])
  await back('Freshly pumped')
  await phone.see('Starting solid foods')
})

test('offline, an article says so, and comes when the network is back', async () => {
  await phone.installed()
  await phone.page.context().setOffline(true)
  await phone.tap('Starting solid foods')
  await phone.page.getByText('Unable to load this article.').waitFor()
  // Nothing is tapped after this line, so the article has to load by itself.
  await phone.page.context().setOffline(false)
  await phone.see('Signs of being ready')
})

test('at nightfall the open page fetches itself again; the unchanged cards cost a 304 in the morning', async () => {
  // The article is still open from the test before. Its light colour is awaited first, so that
  // white afterwards is a real change.
  await expect.poll(() => colorOf('Signs of being ready')).toBe('rgb(49, 83, 124)')
  await turn('dark')
  await expect.poll(() => colorOf('Signs of being ready')).toBe('rgb(255, 255, 255)')
  await expect.poll(() => answers).toContain('200 pages/activity-card dark')
  // Emptied in place, because the listener keeps pushing into this same array. The comparison
  // below then sees only what the morning brings.
  answers.length = 0
  await turn('light')
  // Equality, not containment: any other answer arriving before the 304 would make the list differ
  // for good, and the poll would time out.
  await expect.poll(() => answers).toEqual(['304 pages/activity-card light'])
  // Two steps back, from the article to the list and on to the home screen, where the next test
  // begins.
  await back('Signs of being ready')
  await back('first year')
})

test('a dismissed card stays away, and without a card the renderer is never loaded', async () => {
  const assets = join(process.env.APP_DIR ?? 'dist', 'assets')
  // The file is recognised by a word in its content, so the test doesn't depend on its name in the
  // build.
  const renderer = readdirSync(assets).filter((name) => readFileSync(join(assets, name), 'utf8').includes('altStyle'))
  const loaded = () =>
    phone.page.evaluate(() =>
      performance
        .getEntriesByType('resource')
        .map(({ name }) => name)
        .join(),
    )
  // With no match, `renderer[0]` would be undefined, and with several the check at the end would
  // cover just the first.
  expect(renderer).toHaveLength(1)

  await phone.tap('Dismiss guides')
  await expect.poll(() => answers).toContain('200 callback/dismiss light')
  await expect.poll(() => count('Guides')).toBe(0)

  // Browsers stop noting resources when this buffer is full, by default at 250 entries. A renderer
  // loaded after that would go unnoticed, so the limit is raised before the reloaded page runs its
  // scripts.
  await phone.page.addInitScript(() => performance.setResourceTimingBufferSize(2000))
  const release = await holdBack()
  await phone.page.reload()
  // the home screen doesn't wait for the page service
  await phone.see('Mia', 'Edit Activities')
  release()
  await expect.poll(() => answers).toContain('200 pages/activity-card light')
  // the screens that are fetched in advance come in the order of their features, the trends after the content pages
  await expect.poll(loaded).toContain('TrendDetailScreen')
  // Means something only after the wait above: by then the fetching in advance has come as far as
  // the trends.
  expect(await loaded()).not.toContain(renderer[0])
  expect(await count('Guides')).toBe(0)
  expect(phone.errors).toEqual([])
})
