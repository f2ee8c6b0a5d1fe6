/** The built app in a real browser, as a phone runs it. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import type { Phone } from '../test/browser'
import { type Figure, median, spread } from './figure'
import { logIn, slowDown, startPhones } from './phones'
import { startFamilies } from './startFamilies'

const FEW = 1_000
const YEAR = 10_000
const MANY = 100_000
const RUNS = 20
/** A phone that isn't new. */
const SLOW = 4

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export async function browserFigures(): Promise<Figure[]> {
  const emptyDir = mkdtempSync(join(tmpdir(), 'kuvi-bench-empty-'))
  await buildEmptyPage(emptyDir)
  const empty = await startFamilies({ port: 0, appDir: emptyDir, sizes: [] })
  const backEnd = await startFamilies({
    port: 0,
    appDir: process.env.APP_DIR ?? here('../dist'),
    sizes: [FEW, YEAR, MANY],
  })
  const phones = startPhones()
  try {
    const anna = await phones.create()
    const download = await firstDownload(anna, backEnd.url, 'logIn')
    const bareDownload = await firstDownload(await phones.create(), empty.url, 'item')

    await logIn(anna, backEnd.url, `anna${YEAR}@home.test`)
    const ben = await phones.create()
    await logIn(ben, backEnd.url, `ben${YEAR}@home.test`)
    const { own, other, stored } = await saves(anna, ben)
    const bareInserts = (await anna.page.evaluate(`bench.bareInserts(${5 * RUNS})`)) as number[]
    await ben.page.close()

    const frames = await scrolling(anna)
    const [warm, bareWarm] = await starts(
      [
        { phone: anna, url: backEnd.url },
        { phone: await phones.create(), url: empty.url },
      ],
      SLOW,
    )

    const others: Start[] = []
    for (const size of [FEW, MANY]) {
      const phone = await phones.create()
      await logIn(phone, backEnd.url, `anna${size}@home.test`)
      others.push({ phone, url: backEnd.url })
    }
    const [few, many] = await starts(others, 1)
    return [
      {
        what: 'warm start to the filled home screen, a year of records, slow phone',
        measured: spread(warm ?? []),
        unit: 'ms',
        beside: { what: 'an empty page of the same libraries', value: median(bareWarm ?? []) },
        atMost: 2,
      },
      { what: 'the same on a fast phone, 1,000 records', measured: spread(few ?? []), unit: 'ms' },
      {
        what: 'the same on a fast phone, 100,000 records',
        measured: spread(many ?? []),
        unit: 'ms',
        beside: { what: 'with 1,000 records', value: median(few ?? []) },
        atMost: 1.5,
      },
      {
        what: 'a save from the press to stored',
        measured: spread(stored),
        unit: 'ms',
        beside: { what: 'a bare insert and flush in the same file', value: median(bareInserts) },
        atMost: 2,
      },
      { what: 'a save from the press to the own screen', measured: spread(own), unit: 'ms' },
      {
        what: "a save from the press to the other caregiver's screen",
        measured: spread(other),
        unit: 'ms',
        atMost: 1000,
      },
      {
        what: 'slow frames while scrolling the home screen, slow phone',
        measured: { median: (100 * frames.filter((ms) => ms > 25).length) / frames.length },
        unit: '%',
        atMost: 5,
      },
      {
        what: 'download before the first screen',
        measured: { median: sum(download) },
        unit: 'kB',
        beside: { what: 'the libraries alone', value: sum(bareDownload) },
        atMost: 2,
      },
      ...listed(download).map(({ name, kB }): Figure => ({ what: `  ${name}`, measured: { median: kB }, unit: 'kB' })),
    ]
  } finally {
    await phones.close()
    await Promise.all([backEnd.stop(), empty.stop()])
    rmSync(emptyDir, { recursive: true, force: true })
  }
}

const buildEmptyPage = (outDir: string) =>
  build({
    configFile: here('../vite.config.ts'),
    root: here('./emptyPage'),
    publicDir: false,
    logLevel: 'silent',
    build: { outDir, emptyOutDir: true },
  })

interface File {
  name: string
  kB: number
}
/** The large files, and the others in one line. */
function listed(files: readonly File[]): File[] {
  const small = files.filter(({ kB }) => kB < 5)
  return [...files.filter(({ kB }) => kB >= 5), { name: `${small.length} smaller ones`, kB: sum(small) }]
}
const sum = (files: readonly File[]) => files.reduce((all, { kB }) => all + kB, 0)

/** What a new phone fetches until the first screen stands there, as it comes over the line. */
async function firstDownload({ page }: Phone, url: string, testID: string): Promise<File[]> {
  await page.goto(url, { waitUntil: 'commit' })
  const files = await page.evaluate(`bench.start('${testID}').then((drawn) =>
    [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
      .filter(({ responseEnd }) => responseEnd <= drawn)
      .map(({ name, encodedBodySize }) => ({ name: new URL(name).pathname.split('/').at(-1) || 'index.html', kB: encodedBodySize / 1000 })))`)
  return (files as File[]).filter(({ kB }) => kB > 0).sort((a, b) => b.kB - a.kB)
}

interface Start {
  phone: Phone
  url: string
}

/** In turns, so that whatever else this machine does slows all of them alike. */
async function starts(all: readonly Start[], slowdown: number): Promise<number[][]> {
  const times = all.map((): number[] => [])
  for (const { phone } of all) await slowDown(phone, slowdown)
  // the browser keeps compiled code from the second start on
  for (let i = -3; i < RUNS; i++)
    for (const [at, { phone, url }] of all.entries()) {
      await phone.page.goto('about:blank')
      await phone.page.goto(url, { waitUntil: 'commit' })
      const ms = (await phone.page.evaluate(`bench.start('item')`)) as number
      if (i >= 0) times[at]?.push(ms)
      // what a start leaves for later isn't the next one's
      await phone.page.waitForTimeout(300)
    }
  return times
}

/** Diapers on the first phone, seen on both. */
async function saves(anna: Phone, ben: Phone) {
  const times = { own: [] as number[], other: [] as number[], stored: [] as number[] }
  for (let i = 0; i < RUNS; i++) {
    await anna.at('section_DIAPER').getByTestId('add').click()
    await anna.press(i % 2 ? 'wet' : 'dirty')
    const seen = [anna, ben].map(({ page }) => page.evaluate(`bench.change('section_DIAPER')`) as Promise<number>)
    await anna.page.waitForTimeout(100)
    await anna.page.getByRole('dialog').getByText('Save', { exact: true }).click()
    const [own = 0, other = 0] = await Promise.all(seen)
    const { pressed, stored } = (await anna.page.evaluate('({ ...bench })')) as { pressed: number; stored: number }
    times.own.push(own - pressed)
    times.other.push(other - pressed)
    times.stored.push(stored - pressed)
    await anna.page.getByRole('dialog').waitFor({ state: 'detached' })
    await anna.page.waitForTimeout(300)
  }
  return times
}

/** The time between frames while a thumb goes down and up the page. */
async function scrolling(phone: Phone): Promise<number[]> {
  const session = await slowDown(phone, SLOW)
  const frames = phone.page.evaluate('bench.frames(4000)') as Promise<number[]>
  for (const yDistance of [-1500, 1500, -1500, 1500])
    await session.send('Input.synthesizeScrollGesture', {
      x: 195,
      y: 500,
      yDistance,
      speed: 2000,
      gestureSourceType: 'touch',
    })
  return frames
}
