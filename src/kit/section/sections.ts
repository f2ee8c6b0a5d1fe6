/** What the cards of the home screen say. */

import type { Reminder } from '~/commons/reminder/types'
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import { TrackSummaryModel } from '~/model/familyModel/read/summary'
import { ReminderType } from '~/model/reminder/type'
import type { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import { lackOf } from '~/model/util/observable'
import * as historyParams from '~/track/historyParams'
import { TrackGroup } from '~/track/TrackGroup'
import type { DetailRecord, SectionOptions, TrackGroupSection, TrackSummary } from '~/track/types'
import type { Ui } from '~/ui/uiConfig'
import { isEqual } from '~/util/value'
import { shownKeyz } from './shownKeyz'

export interface HomeSection extends TrackGroupSection {
  trackGroupKey: TrackGroupKey
  /** Those of the group's types that are on, in the user's order. */
  trackTypeKeyz: readonly TrackTypeKey[]
  /** The card says that what it shows may not be all. */
  isPartial?: boolean
}

export interface HomeData {
  /** Absent until it is loaded, as the next two are. */
  child: ListedChild | undefined
  childz?: readonly ListedChild[] | null
  /** The sessions that the pump reminder follows, where they may be another family's. */
  pumpTrackz?: readonly Track[]
  reminderz: Reminderz | null
  trackSummary: TrackSummary | null
  familyUserConfig: Parameters<typeof FamilyUserConfigKeyz.from>[0]
  nowDt: Date
  ui: Ui
  userKey?: string
}
type Reminderz = { readonly [reminderKey: string]: Reminder }

const options: SectionOptions = {
  ...historyParams,
  getFirstTrackFn: TrackSummaryModel.getFirstTrack,
  getPrevLastTrackFn: TrackSummaryModel.getPrevLastTrack,
  getTrackzFn: TrackSummaryModel.getTrackz,
  ReminderType: ReminderType as SectionOptions['ReminderType'],
}

/** One section a card, in the user's order. */
export function toHomeSections({
  child,
  childz,
  familyUserConfig,
  nowDt,
  pumpTrackz,
  reminderz,
  trackSummary,
  ui,
  userKey,
}: HomeData): HomeSection[] {
  const { trackGroupKeyz, trackTypeKeyz } = shownKeyz({
    child,
    childz,
    familyUserConfig,
    nowDt,
    trackSummary,
    userKey,
  })
  const lack = lackOf(trackSummary)
  const withReminderz: SectionOptions = {
    ...options,
    getReminderTrackzFn: (reminder) =>
      ReminderType.of(reminder as Reminder)?.isOneForAllChildren ? pumpTrackz : undefined,
    reminderz: reminderzOf(reminderz, child?.key) as SectionOptions['reminderz'],
  }
  return trackGroupKeyz.map((trackGroupKey) => {
    const group = TrackGroup.byKey[trackGroupKey]
    const typez = trackTypeKeyz.filter((key) => group.trackTypeKeyz.includes(key))
    const section = group.toSection(trackSummary ?? undefined, typez, nowDt, ui, withReminderz)
    return {
      ...(lack ? stillLoading(section, lack === 'past') : section),
      trackGroupKey,
      trackTypeKeyz: typez,
    }
  })
}

/**
 * While records are missing, a card can't say that nothing was recorded; before the first sync has ended (`isPast`), nor that what
 * it shows is the latest: somebody could give a second dose. Its button stays, since recording doesn't wait for a sync.
 */
function stillLoading(section: TrackGroupSection, isPast: boolean): TrackGroupSection & Pick<HomeSection, 'isPartial'> {
  const text = 'Loading…'
  if (section.empty) return { ...section, isPartial: true, trailing: text }
  const beside = (shown: string | undefined) => [shown, text].filter(Boolean).join(' • ')
  if (section.sectionType === 'summary')
    return isPast ? { ...section, isPartial: true, last: beside(section.last) } : section
  const itemz = section.itemz?.map((item) => {
    if (item.isEmpty) return { ...item, detail: text, trailing: text }
    return isPast ? { ...item, detail: beside(item.detail) } : item
  })
  return { ...section, isPartial: isPast || section.itemz?.some(({ isEmpty }) => isEmpty), itemz }
}

/** Those of the profile, and those that are for all. */
export function reminderzOf(reminderz: Reminderz | null, childKey: string | undefined): Reminderz | undefined {
  const own = Object.entries(reminderz ?? {}).filter(([, reminder]) => {
    const kind = ReminderType.of(reminder)
    return kind?.isOneForAllChildren || (childKey !== undefined && kind?.getChildKey?.(reminder) === childKey)
  })
  return own.length ? Object.fromEntries(own) : undefined
}

/** The last sections where nothing has changed in them: their cards then aren't drawn again. */
export const keepUnchanged = (next: HomeSection[], last: readonly HomeSection[]): HomeSection[] =>
  next.map((section) => {
    const old = last.find(({ trackGroupKey }) => trackGroupKey === section.trackGroupKey)
    return old && isEqual(comparable(section), comparable(old)) ? old : section
  })

/** Without the functions that are made anew each time, and do the same. */
const comparable = ({ getNavParams: _, itemz, ...section }: HomeSection) => ({
  ...section,
  itemz: itemz?.map(({ getNavParams: __, ...item }: DetailRecord) => item),
})
