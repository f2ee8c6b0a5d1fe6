/** From the address to the first screen: on a phone that has never seen the app, and on one that holds a family's records. */
import type { Phone } from '../test/browser'
import { buildCommit, buildEmptyPage } from './builds'
import { type Figure, median, spread } from './figure'
import { slowDown, withNewPhone } from './phones'
import { FEW, MANY, SLOW, stage, YEAR } from './stage'

/** The app before most of its features. */
const EARLIER = '75c96b3'
const FIRST_VISITS = 7
const WARM_STARTS = 11

export async function downloadFigures(): Promise<Figure[]> {
  const [url, emptyUrl] = [await stage.url(), await stage.serve(await buildEmptyPage())]
  const files = await withNewPhone((phone) => download(phone, url, 'logIn'))
  const bare = await withNewPhone((phone) => download(phone, emptyUrl, 'item'))
  return [
    { what: 'download before the first screen', measured: { median: sum(files) }, unit: 'kB', atMost: 300 },
    ...listed(files).map(({ name, kB }): Figure => ({ what: `  ${name}`, measured: { median: kB }, unit: 'kB' })),
    { what: 'the same for an empty page with a database', measured: { median: sum(bare) }, unit: 'kB' },
  ]
}

export async function firstVisitFigures(): Promise<Figure[]> {
  const earlier = await buildCommit(EARLIER)
  const urls = [await stage.url(), ...(earlier ? [await stage.serve(earlier)] : [])]
  // the server packs each file when it is first asked for
  const [now = [], then = []] = await inTurns(urls, 1, FIRST_VISITS, (url) =>
    withNewPhone(async (phone) => {
      await slowDown(phone, SLOW)
      // the browser itself has only just started
      await phone.page.waitForTimeout(500)
      return start(phone, url, 'logIn')
    }),
  )
  const what = 'first visit to the welcome screen, slow phone'
  const figure: Figure = { what, measured: spread(now), unit: 'ms' }
  if (!earlier) return [{ ...figure, what: `${what} (not compared: commit ${EARLIER} isn't at hand)` }]
  return [{ ...figure, beside: { what: `commit ${EARLIER}`, value: median(then) }, atMost: 0.8 }]
}

export async function warmStartFigures(): Promise<Figure[]> {
  const emptyUrl = await stage.serve(await buildEmptyPage())
  const year = await withRecords(YEAR)
  const [warm = [], bare = []] = await withNewPhone((phone) => warmStarts([year, { phone, url: emptyUrl }]))
  return [
    {
      what: 'warm start to the filled home screen, a year of records, slow phone',
      measured: spread(warm),
      unit: 'ms',
      beside: { what: 'an empty page of the same libraries', value: median(bare) },
      atMost: 2,
    },
  ]
}

export async function manyRecordsFigures(): Promise<Figure[]> {
  const [few = [], many = []] = await warmStarts([await withRecords(FEW), await withRecords(MANY)])
  return [
    {
      what: 'warm start with 100,000 records, slow phone',
      measured: spread(many),
      unit: 'ms',
      beside: { what: 'with 1,000 records', value: median(few) },
      atMost: 1.5,
    },
  ]
}

const withRecords = async (size: number) => ({ phone: await stage.phoneWith(size), url: await stage.url(size) })

async function warmStarts(all: readonly { phone: Phone; url: string }[]): Promise<number[][]> {
  for (const { phone } of all) {
    await phone.page.goto('about:blank')
    await slowDown(phone, SLOW)
  }
  // the browser keeps compiled code from the second start on
  return inTurns(all, 3, WARM_STARTS, async ({ phone, url }) => {
    const ms = await start(phone, url, 'item')
    await phone.page.waitForTimeout(300)
    // what a start leaves for later isn't the next one's
    await phone.page.goto('about:blank')
    return ms
  })
}

async function start({ page }: Phone, url: string, testID: string): Promise<number> {
  await page.goto(url, { waitUntil: 'commit' })
  return page.evaluate<number>(`bench.start('${testID}')`)
}

/** In turns, so that whatever else this machine does slows all of them alike. */
async function inTurns<T>(all: readonly T[], uncounted: number, runs: number, measure: (one: T) => Promise<number>) {
  const times = all.map((): number[] => [])
  for (let i = -uncounted; i < runs; i++)
    for (const [at, one] of all.entries()) {
      const ms = await measure(one)
      if (i >= 0) times[at]?.push(ms)
    }
  return times
}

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
async function download({ page }: Phone, url: string, testID: string): Promise<File[]> {
  await page.goto(url, { waitUntil: 'commit' })
  const files = await page.evaluate<File[]>(`bench.start('${testID}').then((drawn) =>
    [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
      .filter(({ responseEnd }) => responseEnd <= drawn)
      .map(({ name, encodedBodySize }) => ({ name: new URL(name).pathname.split('/').at(-1) || 'index.html', kB: encodedBodySize / 1000 })))`)
  return files.filter(({ kB }) => kB > 0).sort((a, b) => b.kB - a.kB)
}
