import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright-core'
import { Phone } from '../test/browser'
import { swipe } from '../test/finger'

export interface Phones {
  /** One with a disk of its own: a private window keeps its files in memory. */
  create(): Promise<Phone>
  close(): Promise<void>
}

export function startPhones(): Phones {
  const closers: (() => Promise<void>)[] = []
  return {
    async create() {
      const directory = mkdtempSync(join(tmpdir(), 'kuvi-bench-browser-'))
      closers.push(async () => rmSync(directory, { recursive: true, force: true, maxRetries: 5 }))
      const context = await chromium.launchPersistentContext(directory, {
        executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
        args: ['--no-sandbox'],
        viewport: { width: 390, height: 844 },
        hasTouch: true,
        // the measurements wait for conditions given as text, which the app's own policy would refuse to run
        bypassCSP: true,
      })
      closers.push(() => context.close())
      await context.addInitScript({ path: fileURLToPath(new URL('./inPage.js', import.meta.url)) })
      const page = context.pages()[0] ?? (await context.newPage())
      page.setDefaultTimeout(120_000)
      return new Phone(page)
    },
    async close() {
      for (const close of closers.reverse()) await close()
    },
  }
}

/** For as long as `use` takes, a phone that has never seen the app. */
export async function withNewPhone<T>(use: (phone: Phone) => Promise<T>): Promise<T> {
  const phones = startPhones()
  try {
    return await use(await phones.create())
  } finally {
    await phones.close()
  }
}

/** Settles once the phone has all that the back end holds. */
export async function logIn(phone: Phone, url: string, email: string): Promise<void> {
  await phone.page.goto(url)
  await phone.logIn(email)
  await phone.at('item').waitFor()
  await phone.page.waitForFunction('bench.used < Date.now() - 2000')
}

export async function slowDown({ page }: Phone, rate: number) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate })
  return session
}

/** A phone has no mouse: the one that has pressed the way here would hover over whatever scrolls past. */
export async function underThumb(phone: Phone, rate: number) {
  await phone.page.mouse.move(-1, -1)
  return slowDown(phone, rate)
}

/** The time between frames while a thumb goes up (negative) or down by each of these ways. Fails unless the page follows it. */
export async function framesOfScrolling(phone: Phone, rate: number, ways: readonly number[]): Promise<number[]> {
  const session = await underThumb(phone, rate)
  await phone.page.evaluate('void (bench.stop = bench.scrolling())')
  for (const y of ways) await swipe(session, { x: 195, y: 450 - y / 2 }, { y })
  const { frames, moved } = await phone.page.evaluate<{ frames: number[]; moved: number }>('bench.stop()')
  const way = ways.reduce((sum, y) => sum + Math.abs(y), 0)
  if (moved < way / 2) throw new Error(`the thumb went ${way} points, and the page ${moved}`)
  return frames
}
