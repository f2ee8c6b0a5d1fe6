/** A newer version of the app arrives on a phone that has something unsent. */
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openApp } from './browser'
import { notes, record } from './diaper'
import { seedFamily } from './seed'

const appDir = mkdtempSync(join(tmpdir(), 'kuvi-update-'))
let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  cpSync(process.env.APP_DIR ?? 'dist', appDir, { recursive: true })
  vi.stubEnv('APP_DIR', appDir)
  app = await openApp()
  await seedFamily({
    url: app.server.url,
    email: 'anna@home.test',
    days: 0,
    caregiver: { name: 'Ben', email: 'ben@home.test' },
  })
})
afterAll(async () => {
  await app?.close()
  rmSync(appDir, { recursive: true, force: true })
})

/** The page and the list of the app's files change with every version. */
function release(version: string) {
  const change = (name: string, from: RegExp, to: string) => {
    const path = join(appDir, name)
    const text = readFileSync(path, 'utf8')
    expect(text).toMatch(from)
    writeFileSync(path, text.replace(from, to))
  }
  change('index.html', /<html/, `<html data-version="${version}"`)
  change('sw.js', /(?<="\/index.html",\s*"?revision"?:\s*")\w+/, version)
}

test('the app changes to the new version before anything is begun, and unsent records arrive', async () => {
  const [anna, ben] = [await app.newPhone(), await app.newPhone()]
  await anna.logIn('anna@home.test')
  await ben.logIn('ben@home.test')
  await anna.see('Mia')
  await anna.installed()
  const context = anna.page.context()
  await context.setOffline(true)
  await record(anna, 'note a')
  release('second')
  // someone in the middle of something keeps what they have
  await context.setOffline(false)
  await expect.poll(() => notes(ben)).toEqual(['note a'])
  const version = () => anna.page.evaluate(() => document.documentElement.dataset.version)
  expect(await version()).toBeUndefined()

  // the new version is fetched and waits, and the change to it happens with a record unsent
  await anna.page.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()))
  const isWaiting = () => anna.page.evaluate(async () => (await navigator.serviceWorker.ready).waiting !== null)
  await expect.poll(isWaiting).toBe(true)
  await context.setOffline(true)
  await record(anna, 'note b')
  await anna.page.reload()
  await expect.poll(() => version().catch(() => '')).toBe('second')
  await expect.poll(() => notes(anna)).toEqual(['note a', 'note b'])
  expect(await notes(ben)).toEqual(['note a'])
  await context.setOffline(false)
  for (const phone of [anna, ben]) await expect.poll(() => notes(phone)).toEqual(['note a', 'note b'])
  await context.setOffline(true)
  await anna.page.reload()
  await expect.poll(() => notes(anna)).toEqual(['note a', 'note b'])
  expect(await version()).toBe('second')
  expect([...anna.errors, ...ben.errors]).toEqual([])
})

test('without a service worker, a screen whose part an update took away comes with a new page, but not over a form', async () => {
  const anna = await app.newPhone({ serviceWorkers: 'block' })
  const { page } = anna
  // as after an update: this page's part is gone, and only a new page knows the new one
  let isOld = true
  await page.route(/FamilyTrackConfigScreen/, (route) => (isOld ? route.fulfill({ status: 404 }) : route.continue()))
  await anna.logIn('anna@home.test')
  await anna.see('Mia')
  const openFamily = async () => {
    await anna.press('#tabAccount')
    await anna.tap('Family')
  }
  const sees = (text: string) => anna.see(`This page could not be loaded. Please check your connection${text}`)
  const unsaved = ', or save what you have entered and open the page again.'
  await openFamily()
  await anna.tap('Mia')
  await anna.type('name', 'Changed')
  await anna.tap('Edit Activities')
  await sees(unsaved)
  await anna.tap('Try again')
  await sees(unsaved)
  await page.goBack()
  await expect.poll(() => anna.at('name').inputValue()).toBe('Changed')
  await anna.tap('Save')
  await anna.gone('name')

  await anna.tap('Changed')
  await anna.tap('Edit Activities')
  await sees('.')
  await page.context().setOffline(true)
  await anna.tap('Try again')
  await sees('.')
  await page.context().setOffline(false)
  page.once('domcontentloaded', () => {
    isOld = false
  })
  await anna.tap('Try again')
  await expect.poll(() => isOld).toBe(false)
  await openFamily()
  await anna.tap('Changed')
  await anna.tap('Edit Activities')
  await anna.page.getByRole('heading', { name: 'Edit Activities' }).waitFor()
  expect(anna.errors).toEqual([])
})
