import type { Track } from '~/commons/types'
import { EnumItem, type EnumOf } from '~/util/enum'
import { dict } from '~/util/value'
import type { TrendDay } from './TrendDay'

/** The days and records that a trend compares, newest day first. A record over midnight counts on both sides. */
export interface TrendSelection {
  currentDayz: TrendDay[]
  prevDayz: TrendDay[]
  /** Each record once. */
  current: Set<Track>
  prev: Set<Track>
  trackz: Set<Track>
  dayCount: number
  label: string
}

export class TrendTimePeriodItem extends EnumItem {
  readonly label: string
  readonly labelDetail: string
  readonly dayCount: number

  constructor(key: string, dayCount: number) {
    super(key)
    this.dayCount = dayCount
    this.label = `${dayCount}d`
    this.labelDetail = dayCount === 1 ? '1 day' : `${dayCount} days`
  }

  /** Nothing while the days aren't loaded. */
  selectTrackz(dayz: readonly TrendDay[] | null | undefined, _nowDt?: Date): TrendSelection | undefined {
    if (!dayz) return undefined
    const { dayCount, label } = this
    const currentDayz = dayz.slice(0, dayCount)
    const prevDayz = dayz.slice(dayCount, 2 * dayCount)
    const current = toTrackz(currentDayz)
    const prev = toTrackz(prevDayz)
    return { currentDayz, prevDayz, current, prev, trackz: new Set([...current, ...prev]), dayCount, label }
  }
}

const toTrackz = (dayz: readonly TrendDay[]): Set<Track> =>
  new Set(dayz.flatMap(({ trackInfoz }) => trackInfoz.map(({ track }) => track)))

const initial = new TrendTimePeriodItem('D01', 1)
const all = [initial, new TrendTimePeriodItem('D07', 7), new TrendTimePeriodItem('D14', 14)]

/** For the selector of a screen. */
export interface TrendTimePeriodData {
  key: string
  value: string
  label: string
  labelDetail: string
  dayCount: number
}

export const TrendTimePeriod: EnumOf<TrendTimePeriodItem> & {
  readonly allData: readonly TrendTimePeriodData[]
  /** Until the user chooses one. */
  readonly initial: TrendTimePeriodItem
} = {
  all,
  initial,
  allKeyz: all.map(({ key }) => key),
  byKey: dict<TrendTimePeriodItem | undefined>(all.map((item) => [item.key, item])),
  allData: all.map(({ key, label, labelDetail, dayCount }) => ({ key, value: key, label, labelDetail, dayCount })),
}
