/** The Trends tab and one trend's screen, on a phone that isn't new. */
import type { Phone } from '../test/browser'
import { type Figure, median, spread } from './figure'
import { slowDown } from './phones'
import { FEW, MANY, restart, SLOW, stage } from './stage'

const RUNS = 5
const FIRST_ROW = 'trend_FEED_COUNT'

export async function trendFigures(): Promise<Figure[]> {
  const [few, many] = [await onTrends(FEW), await onTrends(MANY)]
  const opening = { few: [] as number[], many: [] as number[] }
  // in turns, so that whatever else this machine does slows both alike
  for (let i = 0; i < RUNS; i++) {
    opening.few.push(await openTab(few))
    opening.many.push(await openTab(many))
  }
  return [
    { what: 'opening the tab with 14 days, 1,000 records, slow phone', measured: spread(opening.few), unit: 'ms' },
    {
      what: 'the same with 100,000 records',
      measured: spread(opening.many),
      unit: 'ms',
      beside: { what: 'with 1,000 records', value: median(opening.few) },
      atMost: 1.5,
    },
  ]
}

export async function periodFigures(): Promise<Figure[]> {
  const many = await onTrends(MANY)
  const onTab = await changePeriods(many, FIRST_ROW, (days) => many.press(`period_D${days.padStart(2, '0')}`))
  await many.press('trend_SLEEP_DURATION_NIGHT')
  const choose = async (days: string) => {
    await many.press('period')
    await many.page.getByRole('button', { name: new RegExp(`^${days} days?$`) }).click()
  }
  const inCalendar = await changePeriods(many, 'headline', choose)
  await many.press('viewType!item:Graph')
  const inGraph = await changePeriods(many, 'headline', choose)
  return [
    { what: 'from 1 day to 14 on the tab, slow phone', measured: spread(onTab), unit: 'ms', atMost: 200 },
    { what: 'the same in a calendar', measured: spread(inCalendar), unit: 'ms', atMost: 200 },
    { what: 'the same in a graph', measured: spread(inGraph), unit: 'ms', atMost: 200 },
  ]
}

async function onTrends(size: number): Promise<Phone> {
  const phone = await stage.phoneWith(size)
  await phone.press('#tabTrends')
  await phone.press('period_D14')
  await slowDown(phone, SLOW)
  return phone
}

/** The first time after a start, when its code and its records are still to be read. */
async function openTab(phone: Phone): Promise<number> {
  await phone.press('#tabActivity')
  await phone.page.waitForTimeout(500)
  await restart(phone)
  return untilFigure(phone, FIRST_ROW, () => phone.press('#tabTrends'))
}

/** To the longest period, which is the most work. It begins and ends there. */
async function changePeriods(phone: Phone, testID: string, choose: (days: string) => Promise<void>): Promise<number[]> {
  const times: number[] = []
  for (let i = 0; i < RUNS; i++) {
    await choose('1')
    await phone.page.waitForTimeout(1000)
    times.push(await untilFigure(phone, testID, () => choose('14')))
    await phone.page.waitForTimeout(1000)
  }
  return times
}

async function untilFigure({ page }: Phone, testID: string, press: () => Promise<void>): Promise<number> {
  const [ms] = await Promise.all([page.evaluate<number>(`bench.figure('${testID}')`), press()])
  return ms
}
