/** The Trends tab and its screens, at noon on a day after two regular weeks. */
import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import { Decimal } from '../src/util/decimal'
import { range } from '../src/util/list'
import { accessibilityFaults } from './accessibility'
import { openApp, type Phone } from './browser'
import { record } from './diaper'
import { swipe } from './finger'
import { seedFamily } from './seed'

/**
 * Noon leaves today half over. Averages that count elapsed time therefore divide this week by 6.5
 * days, and the filter below drops today's diapers of 15:00 and 21:00.
 */
const nowDt = new Date('2026-03-18T12:00Z')
/**
 * `Date.UTC` counts months from 0, so 2 is March. The oldest day that `twoWeeks` asks for is 13
 * days ago, March 5.
 */
const at = (daysAgo: number, hour: number) => new Date(Date.UTC(2026, 2, 18 - daysAgo, hour))

/** Four diapers a day this week and six the week before, the first of each day a mixed one; and a bottle a day. */
const twoWeeks = range(14)
  .flatMap((daysAgo): TrackForm[] => [
    ...(daysAgo < 7 ? [3, 9, 15, 21] : [3, 6, 9, 15, 18, 21]).map(
      (hour): TrackForm => ({
        trackTypeKey: 'DIAPER',
        beginDt: at(daysAgo, hour),
        diaperTypePee: true,
        diaperTypePoop: hour === 3,
      }),
    ),
    { trackTypeKey: 'FEED.BOTTLE', beginDt: at(daysAgo, 8), bottleVolume: Decimal(130), bottleVolumeUnitKey: 'ML' },
  ])
  .filter(({ beginDt }) => beginDt && beginDt < nowDt)

let app: Awaited<ReturnType<typeof openApp>>
let family: Awaited<ReturnType<typeof seedFamily>>
let anna: Phone

/**
 * The clock is set before the reload, so that the app starts under the pretended noon; from there
 * the time runs on. UTC makes the hours of `at` the hours that the phone shows, and the dark
 * scheme gives the test of the shared picture its point.
 */
async function openPhone(email: string): Promise<Phone> {
  const phone = await app.newPhone({ colorScheme: 'dark', timezoneId: 'UTC' })
  await phone.page.clock.install({ time: nowDt })
  await phone.page.reload()
  await phone.logIn(email)
  await phone.at('section_DIAPER').waitFor()
  return phone
}

beforeAll(async () => {
  app = await openApp()
  family = await seedFamily({
    url: app.server.url,
    email: 'anna@home.test',
    days: -1,
    nowDt,
    more: twoWeeks,
    caregiver: { name: 'Ben', email: 'ben@home.test' },
    profiles: {
      own: {
        stored: { type: 'PARENT', name: 'Anna' },
        trackz: [
          { trackTypeKey: 'PARENT_DRINK', beginDt: at(0, 8), drinkVolume: Decimal(2), drinkVolumeUnitKey: 'GLASS' },
          { trackTypeKey: 'PARENT_SLEEP', beginDt: at(1, 23), endDt: at(0, 6) },
        ],
      },
    },
  })
  anna = await openPhone('anna@home.test')
})
afterAll(() => app?.close())

/**
 * The default phone is looked up at each call, after `beforeAll` has set `anna`. What comes back
 * is a polling assertion: it has to be awaited, and it reads the text again until it fits or the
 * time is up.
 */
const expectText = (testID: string, phone = anna) => expect.poll(() => phone.read(testID))
/**
 * White space of any kind, such as a no-break space between a figure and its unit, becomes a plain
 * space, so that the expected sentence can be written normally.
 */
const spoken = async (testID: string) =>
  (await anna.at(testID).getByRole('button').getAttribute('aria-label'))?.replace(/\s/g, ' ')
/**
 * Hidden rows are left out, since a page that stays in the document behind another would otherwise
 * add its own to the count.
 */
const rowz = (phone = anna) => phone.page.getByTestId(/^trend_/).filter({ visible: true })
/**
 * The colon ends the date. Without it, "March 1" would match "March 17", too.
 */
const column = (date: string) => anna.page.getByRole('img', { name: new RegExp(`^${date}:`) })
const show = (view: 'Calendar' | 'Graph' | 'Entries') => anna.press(`viewType!item:${view}`)

async function choosePeriod(name: string) {
  await anna.press('period')
  await anna.page.getByRole('button', { name, exact: true }).click()
}

test('the tab shows every trend over 1, 7 and 14 days, in words, too, and keeps the period offline', async () => {
  await anna.press('#tabTrends')
  await expectText('trend_DIAPER_COUNT').toBe('Total Diapers 2 diapers Dirty 1 Wet 2')
  await expect.poll(() => rowz().count()).toBe(21)

  await anna.press('period_D14')
  // 26 diapers of this week and 42 of the week before, over 13.5 elapsed days, make 5.04.
  await expectText('trend_DIAPER_COUNT').toContain('5 diapers per day')
  await anna.press('period_D07')
  // This week has 6 × 4 + 2 = 26 diapers, 7 of them dirty. Over 6.5 elapsed days that is 4 and
  // 1.08, shown as 1.1; seven whole days would give 3.7 and 1. The bottles agree: 7 × 130 mL / 6.5
  // = 140 mL. The lone 2 is the change from the 42 / 7 = 6 of the week before.
  await expectText('trend_DIAPER_COUNT').toBe('Total Diapers 4 diapers per day 2 Dirty 1.1 Wet 4')
  await expectText('trend_FEED_BOTTLE_AMOUNT').toContain('140 mL per day')
  expect(await spoken('trend_DIAPER_COUNT')).toBe(
    'Total Diapers: 4 diapers per day, Dirty 1.1, Wet 4. Down 2 diapers. Fewer diapers than the previous 7 days',
  )
  expect(await accessibilityFaults(anna.page)).toEqual([])

  // Once offline, the page can be loaded again only through the service worker, so it has to be
  // active first.
  await anna.page.evaluate(() => navigator.serviceWorker.ready)
  await anna.page.context().setOffline(true)
  await anna.page.reload()
  await anna.press('#tabTrends')
  // One day would say 2 diapers and 14 days 5, so the 4 also proves that the chosen period
  // outlived the reload.
  await expectText('trend_DIAPER_COUNT').toContain('4 diapers per day')
})

// The tests share `anna` and run in order: this one goes on from the page, the 7 days and the lost
// connection that the one above left behind.
test('a trend as calendar and graph, still offline: a day, the week before, and both views on the same page', async () => {
  await anna.press('trend_DIAPER_COUNT')
  await expectText('headline').toBe('4 diapers per day')
  await expectText('graphFooter').toBe('Dirty 1.1 Wet 4 2 diapers Fewer diapers than the previous 7 days')
  const today = anna.page.getByRole('button', { name: 'Today', exact: true })
  await today.click()
  await expectText('headline').toBe('2 diapers')
  // The chosen day is held against the average of its week: 2 diapers against 4.
  await expectText('graphFooter').toContain('Fewer diapers than the 7 day average')
  // A second click on the same day gives up the choice, and the headline speaks of the week again.
  await today.click()
  await expectText('headline').toBe('4 diapers per day')

  await show('Graph')
  // the calendar has a column of that name, too
  await expect.poll(() => column('March 17').getAttribute('aria-label')).toMatch(/4\sdiapers, Dirty 1, Wet 4/)
  // a pill a diaper, and the line of the average, whose dashes begin at the same edge in every column
  await expect.poll(() => column('March 17').locator('> div').count()).toBe(5)
  // The edge is measured in the window and not within the column, so equal values for two days
  // mean one shared edge.
  const rightEdge = (date: string) =>
    column(date)
      .getByTestId('averageLine')
      .evaluate((line) => line.getBoundingClientRect().right)
  expect(await rightEdge('March 13')).toBe(await rightEdge('March 17'))

  const marker = async () => (await anna.page.getByText('AVG').boundingBox())?.y ?? 0
  const before = await marker()
  // A finger that moves to the right brings in the page before, March 5 to 11. Its seven days are
  // complete, 42 / 7 = 6, and the footer compares with nothing, as no diapers were recorded
  // earlier.
  await swipe(await anna.page.context().newCDPSession(anna.page), { x: 60, y: 400 }, { x: 300 })
  await expectText('headline').toBe('6 diapers per day')
  await expectText('graphFooter').toBe('Dirty 1 Wet 6')
  // Positions grow downwards, so the line of 6 has a smaller one than the line of 4.
  expect(await marker()).toBeLessThan(before)

  await show('Calendar')
  // A column on a page to the left of the window would have a negative position. A positive one
  // shows that the calendar opened on the week reached by the swipe in the graph.
  await expect.poll(async () => (await column('March 5').boundingBox())?.x).toBeGreaterThan(0)
  expect(await anna.read('headline')).toBe('6 diapers per day')
})

test('the page in view is shared as a picture, which is light also at night', async () => {
  // The second click of the pair must neither close the preview nor get in the way of the download
  // below, so the preview is looked for afterwards.
  await anna.at('share').dblclick()
  const corner = await anna.at('sharePreview').evaluate(async (preview) => {
    const image = preview.querySelector('img') ?? (preview as HTMLImageElement)
    // Drawn before it is decoded, the image could leave the canvas empty, and the pixel would read
    // as four zeros.
    await image.decode()
    const canvas = new OffscreenCanvas(1, 1).getContext('2d')
    canvas?.drawImage(image, 0, 0)
    return [...(canvas?.getImageData(0, 0, 1, 1).data ?? [])]
  })
  // Red, green, blue and opacity: a light and opaque corner, though `openPhone` asked for the dark
  // scheme.
  expect(corner).toEqual([238, 233, 219, 255])
  // Listening starts before the press, so that a quick download isn't missed.
  const [download] = await Promise.all([anna.page.waitForEvent('download'), anna.press('share')])
  const png = readFileSync(await download.path())
  // A PNG has its name in bytes 1 to 3, and its width and height as big-endian numbers at 16 and
  // 20. Comparing their ratio leaves the pixel density of the phone out of it.
  expect([
    download.suggestedFilename(),
    png.toString('latin1', 1, 4),
    png.readUInt32BE(16) / png.readUInt32BE(20),
  ]).toEqual(['Kuvi Baby Trend.png', 'PNG', 360 / 600])
  await anna.gone('sharePreview')
})

test('what the other caregiver records shows at once, and its entry opens', async () => {
  // Ends the offline state that began in the first test; without a connection nothing of Ben's
  // could arrive.
  await anna.page.context().setOffline(false)
  await choosePeriod('1 day')
  await expectText('headline').toBe('2 diapers')
  const ben = await openPhone('ben@home.test')
  await record(ben, 'from Ben')
  await ben.page.close()
  await expectText('headline').toBe('3 diapers')
  // By noon yesterday there were 2 diapers, at 3:00 and 9:00, so 3 are more. The graph below
  // compares with the whole of yesterday, which had 4, so there the same 3 are fewer.
  await expectText('graphFooter').toContain('More diapers compared to the same time yesterday')
  await show('Graph')
  await expectText('graphFooter').toContain('Fewer diapers than yesterday')
  expect(await anna.page.getByTestId('averageLine').count()).toBe(0)

  await show('Entries')
  await anna.gone('share')
  // Ben's clock has run on from noon by an unknown number of minutes, and `\s` also accepts a
  // no-break space before "PM".
  await anna.page.getByRole('button', { name: /12:\d\d\sPM/ }).click()
  await anna.page.getByRole('dialog').getByText('from Ben').waitFor()
})

test('a link opens a group; one that names nothing known opens an empty page', async () => {
  const { childKey } = family
  await anna.open('child/trends/group', { childKey, trendGroupKey: 'DIAPER', title: 'Diaper' })
  // The period is still one day. Of its three diapers the one at 3:00 falls in the night, those at
  // 9:00 and after noon don't.
  await expectText('trend_DIAPER_COUNT_NIGHT').toContain('1 diaper')
  await expect.poll(() => rowz().count()).toBe(3)
  await anna.press('trend_DIAPER_COUNT_NIGHT')
  await expectText('headline').toBe('1 diaper')

  // Ordinary objects inherit a property named "constructor", so a plain lookup by that key would
  // find a function where nothing is expected. The page has to treat it as unknown: a heading, but
  // no rows and no headline.
  for (const [path, title, params] of [
    ['group', 'Trends', { childKey, trendGroupKey: 'constructor' }],
    ['detail', 'Trend', { childKey, trendTypeKey: 'constructor' }],
  ] as const) {
    await anna.open(`child/trends/${path}`, params)
    await anna.page.getByRole('heading', { name: title, exact: true }).waitFor()
    expect([await rowz().count(), await anna.page.getByTestId('headline').count()]).toEqual([0, 0])
  }
  // The same key in place of the baby, this time with a trend that does exist.
  await anna.open('child/trends/detail', { childKey: 'constructor', trendTypeKey: 'DIAPER_COUNT' })
  await anna.page.getByRole('heading').first().waitFor()
  expect(await anna.page.getByTestId('headline').count()).toBe(0)
})

test('a parent has trends of their own, and none once those activities are switched off', async () => {
  await anna.open('child/trends', { childKey: family.childKey })
  await anna.at('trend_DIAPER_COUNT').waitFor()
  await anna.press('childName')
  // Of the sleep from 23:00 to 6:00, the hour before midnight belongs to yesterday, which leaves 6
  // of the 7 hours for the one day shown.
  await expectText('trend_PARENT_SLEEP_DURATION').toBe('Total Sleep 6h')
  await expectText('trend_PARENT_DRINK_AMOUNT').toBe('Total Hydration 2 glasses')
  await expect.poll(() => rowz().count()).toBe(2)

  await anna.press('#tabActivity')
  await anna.press('trackConfig')
  await anna.press('PARENT_DRINK')
  await anna.press('PARENT_SLEEP')
  await anna.page.getByRole('button', { name: 'Save' }).click()
  await anna.gone('PARENT_SLEEP')
  await anna.press('#tabTrends')
  await anna.see('There are no trends for the enabled activities')
  expect(await anna.page.getByTestId('period_D07').count()).toBe(0)
  await anna.press('emptyTrend')
  await anna.at('PARENT_SLEEP').waitFor()
  // Checked here, after the last test that uses `anna`.
  expect(anna.errors).toEqual([])
})

test('a new family sees zeros, with no record and with one', async () => {
  await seedFamily({ url: app.server.url, email: 'new@home.test', days: -1, nowDt })
  const phone = await openPhone('new@home.test')
  await phone.press('#tabTrends')
  await phone.press('period_D07')
  await expectText('trend_DIAPER_COUNT', phone).toBe('Total Diapers 0 diapers per day')
  await phone.press('trend_SLEEP_MAX_DURATION')
  await phone.press('viewType!item:Graph')
  // With nothing but zeros to draw, the axis still needs a height, and gets one of five minutes.
  await expectText('axis', phone).toBe('0m 1m 2m 3m 4m 5m')
  await phone.press('viewType!item:Entries')
  await phone.see('No entries')
  await phone.page.goBack()
  await phone.press('#tabActivity')
  await record(phone, 'the first')
  await phone.press('#tabTrends')
  // The days before the first record don't count, or one diaper would read as 1 / 6.5 = 0.15 per
  // day. Nor is the half day that has passed scaled up, which would make it 2.
  await expectText('trend_DIAPER_COUNT', phone).toBe('Total Diapers 1 diaper per day Wet 1')
  expect((await rowz(phone).allInnerTexts()).join()).not.toMatch(/NaN|Infinity|undefined/)
  expect(phone.errors).toEqual([])
})

test('on the first day of diapers and bottles, a birth weight of last week thins nothing out', async () => {
  // Six entries, hourly from 5:00 to 10:00, so all lie before the noon of the phone.
  const today = (trackTypeKey: TrackForm['trackTypeKey'], fields: Partial<TrackForm>) =>
    range(6).map((hour): TrackForm => ({ trackTypeKey, beginDt: at(0, 5 + hour), ...fields }))
  const { email } = await seedFamily({
    url: app.server.url,
    email: 'first@home.test',
    days: -1,
    nowDt,
    more: [
      { trackTypeKey: 'GROW', beginDt: at(10, 0), tz: 'UTC', weight: Decimal('2.3'), weightUnitKey: 'KG' },
      ...today('DIAPER', { diaperTypePee: true }),
      ...today('FEED.BOTTLE', { bottleVolume: Decimal(120), bottleVolumeUnitKey: 'ML' }),
    ],
  })
  const phone = await openPhone(email)
  await phone.press('#tabTrends')
  await phone.press('period_D07')
  // Counted from the weight of March 8, six diapers would spread over 6.5 days and come to 0.9.
  // They stay 6, and the bottles 6 × 120 = 720 mL, because other kinds of entries don't set the
  // start.
  await expectText('trend_DIAPER_COUNT', phone).toBe('Total Diapers 6 diapers per day Wet 6')
  await expectText('trend_FEED_BOTTLE_AMOUNT', phone).toBe('Amount Bottlefed 720 mL per day Unspecified 720 mL')
  // A count without entries is 0, but the average length of no naps has no value, hence the dash.
  await expectText('trend_SLEEP_PER_DURATION', phone).toBe('Daytime Nap Length –')
  await phone.press('trend_SLEEP_PER_DURATION')
  await expectText('headline', phone).toBe('–')
  await phone.see('–')
})
