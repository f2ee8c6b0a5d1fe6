/** What track types and groups tell the screens: rows, headers, summaries, icons. */

import type { ByName, ChildTypeKey, FeedTypeKey, Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { UnitItem, UnitTypeItem } from '~/commons/unit'
import type { GrowFieldKey, NamedProfile, RouteName } from '~/navigation/params'
import type { NavTarget } from '~/navigation/target'
import type { ImageStyle, StyleProp } from '~/platform/ui'
import type { Icons, ImageSource } from '~/static'
import type { ColorKey, IconColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import type { Decimal } from '~/util/decimal'
import type { DateTimeOptions } from '~/util/format'

/** A period; a missing bound is open. */
export interface Window {
  beginDt?: Date
  endDt?: Date
}

/** Formatters all have this shape, so that a caller's own can stand in for the default one. */
export type FormatFn = (dt: Date, nowDt: Date, options?: DateTimeOptions) => string

// ---- icons

export interface ImagePropsOptions {
  baseTintColorKey?: IconColorKey
  bgTintColorKey?: IconColorKey
  outlineTintColorKey?: IconColorKey
  baseStyle?: StyleProp<ImageStyle>
  bgStyle?: StyleProp<ImageStyle>
  outlineStyle?: StyleProp<ImageStyle>
  /** Colours that replace the theme's. */
  uiColor?: Ui['color']
}
export interface IconSpec extends Icons, Omit<ImagePropsOptions, 'uiColor'> {
  colorKey?: ColorKey
}
export interface ImageLayer {
  source: ImageSource
  style: StyleProp<ImageStyle>
}
/** Gives base, background and outline, drawn over one another; `icons` replaces some of the pictures. */
export type GetImageProps = (ui: Ui, options?: ImagePropsOptions, icons?: Partial<IconSpec>) => ImageLayer[]

// ---- navigation

export type NavParams = { [name: string]: unknown }
/** Where a link stands: the profile, and the pressed row's fields when a row was pressed. */
export interface NavContext {
  childKey?: string
  childz?: readonly NamedProfile[] | null
  familyKey?: string
  trackTypeKey?: TrackTypeKey
  fieldKey?: GrowFieldKey
}
export type ParamsFn = (context: NavContext & { trackGroupKey?: TrackGroupKey }) => NavParams

// ---- rows

/** One line under a row, e.g. a medicine and its dose. */
export interface DetailItem {
  label?: string
  body?: string
  detail?: string
}

/** A record as a row of a list or card. */
export interface DetailRecord {
  track?: Track
  trackKey?: string
  trackTypeKey?: TrackTypeKey
  /** The type's name, whatever `label` shows. */
  itemTypeLabel?: string
  colorKey?: ColorKey
  getImageProps?: GetImageProps
  nav?: RouteName
  getNavParams?: (context: NavContext) => NavParams
  itemNavToSection?: boolean

  label?: string
  detail?: string
  detailItemz?: DetailItem[]
  amount?: string
  /** Length of the row's bar, 1 being full. */
  graph?: number
  bottleAmount?: string
  bottleGraph?: number
  extra?: string
  extraNumberOfLines?: number
  note?: string
  noteHint?: boolean
  noteNumberOfLines?: number
  photo?: Track['photo']
  /** A timer that was forgotten. */
  error?: true
  /** The row of a running timer. */
  timer?: true
  rowType?: 'stacked'
  itemz?: DetailItem[]

  /** The measure that a growth row shows. */
  fieldKey?: GrowFieldKey
  /** Nothing was recorded yet: the row invites the first entry. */
  isEmpty?: true
  /** Shown in the form of a header instead of a list line. */
  empty?: true
  trailing?: string
}

/** What a card says about its newest record. */
export interface SectionHeader {
  trailing?: string
  last?: string
  lastItem?: DetailRecord
  lastGraph?: number
  lastTotal?: string
  lastTotalLabel?: string
  lastTotalUnit?: string
  error?: true
  empty?: true
}

// ---- summaries

/** What a type has summed over a period. Volumes are in fluid ounces beside the units they were entered in; durations in ms. */
export interface TrackTypeSummary {
  /** Number of records; set by the reader that sums a day. */
  count?: number

  diaperDryCount?: number
  diaperPeeCount?: number
  diaperPeePoopCount?: number
  diaperPoopCount?: number

  feedBottleVolume?: Decimal
  feedBottleBreastMilkVolume?: Decimal
  feedBottleFormulaVolume?: Decimal
  feedBottleVolumeUnit?: ByName<true>
  feedBreastDuration?: number
  feedBreastLeftDuration?: number
  feedBreastRightDuration?: number

  pumpVolume?: Decimal
  pumpLeftVolume?: Decimal
  pumpRightVolume?: Decimal
  pumpVolumeUnit?: ByName<true>

  sleepDuration?: number
  routineCountByName?: ByName<number>
  medicalMedicineCountByName?: ByName<number>

  parentDrinkVolume?: Decimal
  parentDrinkVolumeUnit?: ByName<true>
  parentMedicalMedicineCount?: number
  parentMedicalMedicineCountByName?: ByName<number>
  parentMoodCountByType?: ByName<number>
  parentRoutineCountByName?: ByName<number>
  parentSleepDuration?: number
}

export interface SummaryItem {
  label: string
  labelEnd: string
  /** A list when the total is given in several units. */
  value: string | string[]
}
/** A combined feed has two lists, each with a heading of its own. */
export type SummaryItemz = SummaryItem[] | { breast: SummaryItem[]; bottle: SummaryItem[] }

/** Units that the trends want, or that the totals turned out to be in. */
export interface TrendUnits {
  feedBottleVolumeUnit?: UnitItem
  pumpVolumeUnit?: UnitItem
  parentDrinkVolumeUnit?: UnitItem
}
type TrendField =
  | 'feedBottleVolume'
  | 'feedBottleBreastMilkVolume'
  | 'feedBottleFormulaVolume'
  | 'feedBreastDuration'
  | 'feedBreastLeftDuration'
  | 'feedBreastRightDuration'
  | 'pumpVolume'
  | 'pumpLeftVolume'
  | 'pumpRightVolume'
  | 'parentDrinkVolume'
export type SummaryTrend = TrendUnits & { [F in TrendField]?: TrackTypeSummary[F] }

// ---- options

export interface DetailOptions extends ImagePropsOptions, DateTimeOptions {
  /** Replaces the time text of a row. */
  fmtTimeFn?: FormatFn
  /** Replaces the time text of types that are dated only. */
  fmtDateFn?: FormatFn
  noImage?: boolean
  childBirthDate?: Date
  historyGrowMilestoneParamsFn?: ParamsFn
}

/** One measure of a growth record. */
export interface FieldInfo {
  key: GrowFieldKey
  fieldKey: GrowFieldKey
  label: string
  labelOnboard?: string
  unitType: UnitTypeItem
  unitKeyFieldKey: 'weightUnitKey' | 'heightUnitKey' | 'headSizeUnitKey'
  percentileUnitKey: string
  decimalDigits: number
  getImageProps: GetImageProps
}

/** A setting of a type, kept per profile. */
export interface ExtraConfig {
  key: string
  label: string
  defaultValue: boolean
}

export interface TrackTypeProps {
  childTypeKey?: ChildTypeKey
  feedTypeKey?: FeedTypeKey
}

// ---- cards of the home screen

/** What a group has to show, by group key. Sections read the begin of the window themselves and the rest through the lookups. */
export interface TrackSummary {
  readonly [trackGroupKey: string]: { readonly minDt?: Date } | undefined
}

/** As far as a card needs it. */
export interface ReminderRecord {
  name?: string
  index?: number
  type?: string
}
export interface NextReminder {
  body: string
  key: string
  name?: string
  navTarget: NavTarget
}
interface ReminderKind {
  trackGroupKey?: string
  toSummarySectionNext?(
    reminder: ReminderRecord,
    trackz: readonly Track[],
    nowDt: Date,
    ui: Ui,
    options: SectionOptions,
  ): NextReminder | undefined
}

/** Lookups and links that the caller brings along, so that track types know no models, reminders or screens. */
export interface SectionOptions extends DetailOptions {
  /** The newest record of the types, or of a growth measure. */
  getFirstTrackFn?(
    summary: TrackSummary | undefined,
    trackGroupKey: TrackGroupKey,
    keyz: readonly string[],
  ): Track | undefined
  /** The newest record from before the window. */
  getPrevLastTrackFn?(
    summary: TrackSummary | undefined,
    trackGroupKey: TrackGroupKey,
    keyz: readonly string[],
  ): Track | undefined
  /** The records of the window, newest first. */
  getTrackzFn?(
    summary: TrackSummary | undefined,
    trackGroupKey: TrackGroupKey,
    keyz: readonly string[],
  ): readonly Track[]
  historyAlbumParamsFn?: ParamsFn
  historyGrowParamsFn?: ParamsFn
  historyMedicalParamsFn?: ParamsFn
  historyParentNoteParamsFn?: ParamsFn
  historyPregnancyNoteParamsFn?: ParamsFn
  /** The records that a reminder follows, where they aren't those of the card. */
  getReminderTrackzFn?(reminder: ReminderRecord): readonly Track[] | undefined
  ReminderType?: { of(reminder: ReminderRecord): ReminderKind | undefined }
  /** By reminder key; absent: the cards show no reminders. */
  reminderz?: { readonly [key: string]: ReminderRecord }
}

/** The content of a card. */
export interface TrackGroupSection extends SectionHeader {
  /** "rows": one row a type; "summary": the newest record and those of the day. */
  sectionType?: 'rows' | 'summary'
  label: string
  colorKey: ColorKey
  getImageProps: GetImageProps
  itemz?: DetailRecord[]

  hasMore?: boolean
  /** A pressed row opens the group's history. */
  itemNavToSection?: boolean
  nav?: RouteName
  getNavParams?: (context: NavContext) => NavParams

  timer?: boolean
  nextz?: NextReminder[]
  /** Since when the rows go back. */
  prevHint?: string
  navPrevLast?: NavTarget
}
