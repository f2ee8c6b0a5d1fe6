/** The size of text that somebody has set in the browser. */
import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { fillIn, notes, save } from './diaper'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  const { email, password } = await seedFamily({ url: app.server.url, email: 'anna@size.test', days: 1 })
  phone = await app.newPhone()
  await phone.logIn(email, password)
})
afterAll(() => app?.close())

/** As the browser's own settings do; 16 is usual. */
async function setFontSize(standard: number): Promise<void> {
  const browser = await phone.page.context().newCDPSession(phone.page)
  await browser.send('Page.setFontSizes', { fontSizes: { standard } })
}
const font = (text: Locator) =>
  text.evaluate((node) => `${getComputedStyle(node).fontSize}/${getComputedStyle(node).lineHeight}`)

test('texts and fields follow at once, each up to its limit, and a record can still be made', async () => {
  const name = phone.at('childName').getByText('Mia')
  const band = phone.at('section_DIAPER').getByText('Diaper', { exact: true })
  expect([await font(name), await font(band)]).toEqual(['28px/36px', '24px/30px'])

  await setFontSize(32)
  await expect.poll(() => font(name)).toBe('56px/72px')
  expect(await font(band)).toBe('30px/37.5px')

  await fillIn(phone, 'note large')
  expect(await font(phone.at('sheetHeader').getByRole('heading'))).toMatch(/^37.5px/)
  expect(await font(phone.at('note'))).toMatch(/^32px/)
  await save(phone)
  await expect.poll(() => notes(phone)).toContain('note large')
})
