/** From the days of a profile to what the screens show: records are counted, measured, compared and put into words. */
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { UnitItem } from '~/commons/unit'
import type { NightBeginEnd } from '~/model/childType'
import type { TrendDay, TrendTrackInfo } from '~/model/trend/TrendDay'
import type { LayeredName } from '~/static'
import type { ColorKey, IconColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import type { Decimal } from '~/util/decimal'

export type TrendGraphTypeKey = 'BAR' | 'DURATION' | 'PILL'

export type TrendGroupKey = 'FEED' | 'DIAPER' | 'PUMP' | 'SLEEP' | 'PARENT'

export interface TrendTypeProps {
  label: string
  /** For rows and titles. */
  labelShort?: string
  trendGroupKey: TrendGroupKey
  /** The trend shows while this type, or else this group, is switched on, and reads its records. */
  trackTypeKey?: TrackTypeKey
  trackGroupKey?: TrackGroupKey
  colorKey: ColorKey
  colorIconBg?: IconColorKey
  icon: LayeredName
  dayNight?: 'day' | 'night'
  measure: Measure
  /** The records that it reads, where those are more than the type that switches it on. */
  displayTrack?(track: Track): boolean
  /** Which of them count on that day; the others are drawn faded. */
  matchTrack?(track: Track, context: TrendContext, day: TrendDay): boolean
  /** Each day counts just the one record that this picks, and no record counts for two days. */
  pickTrack?(trackz: readonly Track[], context: TrendContext): Track | undefined
  toSlicez?(track: Track, context: TrendContext): Slice[] | undefined
}

export interface TrendOptions {
  nightBeginEnd: NightBeginEnd
}

export interface TrendContext extends TrendOptions {
  nowDt: Date
  /** The hours of a daytime or nighttime trend. */
  window?: NightBeginEnd
}

// ---- measuring

/** A day with the records that a trend counts on it, oldest first. */
export interface CountedDay {
  day: TrendDay
  trackz: readonly Track[]
  /** Set for "yesterday until this time": no time after it counts. */
  untilDt?: Date
}

/** A part of an amount, such as the wet diapers. */
export interface Variant {
  colorKey: ColorKey
  /** For a record of two kinds at once. */
  halfColorKey?: ColorKey
  label?: string
  /** Drawn, but not in the legend. */
  hidden?: boolean
  match?(track: Track): boolean
  /** Narrower than `match` where a record belongs to two variants, since it is drawn only once. */
  matchGraph?(track: Track): boolean
}

export interface Quantity {
  /** A count, milliseconds, or a volume in `valueUnit`. */
  value: Decimal
  valueUnit?: UnitItem
}
export interface VariantSum {
  variant: Variant
  /** Absent: the variant is named without an amount. */
  value?: Decimal
  valueGraph?: Decimal
}
export interface Sum extends Quantity {
  variantz: VariantSum[]
  /** An average of nothing, which isn't 0. */
  isEmpty?: boolean
}

export interface SumOptions extends TrendContext {
  /** The days that a total is spread over. */
  divisor: number
  /** The unit that the answer is wanted in. */
  valueUnit?: UnitItem
}

/** How a trend turns records into an amount, and the amount into words. */
export interface Measure {
  trendGraphTypeKey: TrendGraphTypeKey
  /** A total per day, which grows while the day goes on; otherwise an average of single feeds, sleeps or gaps. */
  isPartialDay: boolean
  variantInfoz?: readonly Variant[]
  sum(dayz: readonly CountedDay[], options: SumOptions): Sum
  /** "2.5", "4 fl oz", "1h 5m" */
  format(quantity: Quantity, ui: Ui): string
  /** "2.5 diapers"; absent where `format` says it all. */
  formatLabeled?(quantity: Quantity, ui: Ui): string
  /** The sentence about a difference. */
  formatDiffDetail(diff: Quantity, period: ComparedPeriod): string | undefined
}

export interface ComparedPeriod {
  /** "the previous 7 days" */
  label: string
  partialDay: boolean
}

// ---- what the screens get

export interface AmountInfo {
  amount: string
  amountTypeLabel?: 'average' | 'per day'
  amountValue: number
}

/** The texts give the size of the difference; its direction is in `detail` and in the sign of `amountValue`. */
export interface DiffInfo {
  amount: string
  amountLabeled: string
  amountValue: number
  detail?: string
  /** False where the size reads as nothing, like the "0m" of a few seconds: no arrow stands beside that. */
  hasArrow: boolean
  partialDay: boolean
}

export interface VariantInfo extends Omit<Variant, 'match' | 'matchGraph'> {
  amount?: string
  amountValue: number
  /** Without the records that another variant draws. 0 is a value. */
  amountValueGraph?: number
}

/** A period or a day. */
export interface GraphItem {
  current: AmountInfo
  /** What it is compared with. */
  prev?: AmountInfo
  diff?: DiffInfo
  /** Today against the whole of yesterday, where `diff` stops at this time yesterday. */
  diffGraph?: DiffInfo
  variantz: VariantInfo[]
}

/** A stretch of a record that ends where the next one begins. */
export interface Slice {
  beginDt: Date
  include: boolean
}

export interface GraphTrackInfo extends TrendTrackInfo {
  /** False: shown, but not counted. */
  include: boolean
  colorKey?: ColorKey
  halfColorKey?: ColorKey
  slicez?: Slice[]
}

export interface GraphDay extends GraphItem {
  key: string
  dayIndex: number
  colorKey: ColorKey
  trackInfoz: GraphTrackInfo[]
}

export interface TrendGraph extends GraphItem {
  colorKey: ColorKey
  trendGraphTypeKey: TrendGraphTypeKey
  /** The current period's days, then the previous period's, each newest first. */
  dayz: GraphDay[]
  prevGraphItem: GraphItem
  /** Every record that counted, once, newest first. */
  trackz: Track[]
}
