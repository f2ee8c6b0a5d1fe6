/** The built app in a real browser, against a back end of its own. */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContextOptions, Locator, Page } from 'playwright-core'
import { regexpLiteral } from '../src/util/text'
import { openBrowser } from './openBrowser'

export async function openApp(options?: Parameters<typeof openBrowser>[1]) {
  const { dataDir, newPage, ...browser } = await openBrowser(undefined, options)
  return {
    ...browser,
    dataDir,
    /** A phone with nothing on it. */
    newPhone: async (options: BrowserContextOptions = {}): Promise<Phone> =>
      new Phone(await newPage('', { hasTouch: true, ...options })),
    /** Who was written to. */
    mails: () =>
      readdirSync(join(dataDir, 'outbox'))
        .filter((name) => name.endsWith('.json'))
        .map((name) => JSON.parse(readFileSync(join(dataDir, 'outbox', name), 'utf8')) as { to: string; link: string }),
  }
}

/** Does what a person does: reads, presses, types. A screen that is being left is still there, below the one that counts. */
export class Phone {
  readonly page: Page
  /** What went wrong without anybody seeing it. */
  readonly errors: string[] = []

  constructor(page: Page) {
    this.page = page
    page.on('pageerror', (error) => this.errors.push(String(error.stack ?? error)))
  }

  at(testID: string): Locator {
    return this.page.getByTestId(testID).last()
  }
  async press(testID: string): Promise<void> {
    await this.at(testID).click()
  }
  /** The button or row whose name begins so. */
  async tap(name: string): Promise<void> {
    const pattern = new RegExp(`^${regexpLiteral(name)}(\\s|$)`)
    await this.page.getByRole('button', { name: pattern }).last().click()
  }
  async type(testID: string, text: string): Promise<void> {
    await this.at(testID).fill(text)
  }
  /** Waits until it is no longer there: its screen has done its work and closed. */
  async gone(testID: string): Promise<void> {
    await this.page.getByTestId(testID).first().waitFor({ state: 'detached' })
  }
  /** The text there, whatever kind of spaces it has. */
  async read(testID: string): Promise<string> {
    return (await this.at(testID).innerText()).replace(/\s+/g, ' ').trim()
  }
  /** Waits until all of these texts are there, word for word. */
  async see(...texts: string[]): Promise<void> {
    try {
      for (const text of texts)
        await this.page.getByText(text, { exact: true }).filter({ visible: true }).last().waitFor()
    } finally {
      await this.keepPicture(texts[0] ?? '')
    }
  }
  /** Presses that button of the question on screen. */
  answer(name: string): Promise<void> {
    return this.page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click()
  }
  /** Only the form; a new user's questions follow. */
  async signIn(email: string, password = 'green-apple-7'): Promise<void> {
    await this.press('logIn')
    await this.type('email', email)
    await this.type('password', password)
    await this.press('logIn')
  }
  async logIn(email: string, password?: string): Promise<void> {
    await this.signIn(email, password)
    // the one question that a new device asks
    await this.press('skip')
  }
  /** Waits until the phone has all files of the app, without which it can't do without a network. */
  async installed(): Promise<void> {
    await this.page.waitForFunction(() => navigator.serviceWorker.controller)
  }
  /** Follows a link into the app, as from a mail. */
  async open(path: string, params: Record<string, string>): Promise<void> {
    await this.page.goto(`${new URL(this.page.url()).origin}/${path}?${new URLSearchParams(params)}`)
  }
  /** In a field that also has a time, the `part` to press is "date". */
  async pickDate(testID: string, date: Date, part = 'editor'): Promise<void> {
    await this.press(`${testID}!${part}`)
    // the year first, or the 29th of February may not be there yet
    for (const [wheel, value] of [
      ['Year', { year: 'numeric' }],
      ['Month', { month: 'long' }],
      ['Day', { day: 'numeric' }],
    ] as const)
      await this.turn(wheel, date.toLocaleDateString('en', value))
    await this.pressDone()
  }
  /** Of a picker or of the bar above the keyboard. Waits until that has gone, since the next one has a button of the same name. */
  async pressDone(): Promise<void> {
    const done = this.page.getByRole('button', { name: 'Done', exact: true })
    await done.click()
    await done.waitFor({ state: 'hidden' })
  }
  /** Types what a wheel of a picker is to show. */
  async turn(wheel: string, text: string): Promise<void> {
    const turned = this.page.locator(`[aria-label="${wheel}"][aria-valuetext="${text}"]`)
    // the wheel takes keys for one text only when they come within a second, which a busy machine may miss
    for (let tries = 0; tries < 3 && !(await turned.isVisible()); tries++) {
      await this.page.getByRole('spinbutton', { name: wheel }).pressSequentially(text)
      await turned.waitFor({ timeout: 3000 }).catch(() => undefined)
    }
    await turned.waitFor()
  }

  /** With SCREENSHOTS naming a folder, every screen that a journey sees is kept there, for people to look at. */
  private async keepPicture(name: string): Promise<void> {
    const folder = process.env.SCREENSHOTS
    if (!folder) return
    await this.page.waitForTimeout(600)
    await this.page.screenshot({ path: join(folder, `${Date.now()}-${name.replace(/\W+/g, '-').slice(0, 40)}.png`) })
  }
}
