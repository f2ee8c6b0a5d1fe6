/** Which records a reminder follows. The list and the notifications both ask here, so that they name the same time. */
import type { ReminderPlan } from '~/commons/reminder/schedule'
import type { Reminder } from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import { TrackSummaryModel, type TrackSummaryValue } from '~/model/familyModel/read/summary'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { FamilyUserConfig } from '~/model/userModel/mergedModelz'
import { lackOf } from '~/model/util/observable'
import { TrackGroup } from '~/track/TrackGroup'
import type { Maybe } from '~/util/maybe'
import type { Dict } from '~/util/value'
import { ReminderType } from './type'

type ConfigOf = (familyKey: string) => Maybe<FamilyUserConfig>

/**
 * None for a reminder that is off, whose profile is gone, or whose activity the user has switched off for the profile. Pumping belongs to no
 * profile: its reminder follows, of the babies for whom it is on, one of the family that pumped last.
 */
export function toPlan(
  reminder: Reminder,
  childz: readonly ListedChild[],
  configOf: ConfigOf,
  dayOf: (childKey: string) => Maybe<TrackSummaryValue>,
): ReminderPlan | undefined {
  const group = groupOf(reminder)
  if (!group || reminder.disabled) return undefined
  let latest: { plan: ReminderPlan; ms: number } | undefined
  for (const child of childrenOf(reminder, childz)) {
    const { familyKey, key: childKey, name } = child
    const on = FamilyUserConfigKeyz.from(configOf(familyKey), child)
    if (!on.trackGroupKeyz.includes(group.key)) continue
    const trackTypeKeyz = on.trackTypeKeyz.filter((key) => group.trackTypeKeyz.includes(key))
    const plan = { reminder, familyKey, childKey, childName: name || reminder.childName || '', trackTypeKeyz }
    const ms = Number(TrackSummaryModel.getFirstTrack(dayOf(childKey), group.key, trackTypeKeyz)?.beginDt ?? 0)
    if (!latest || ms > latest.ms) latest = { plan, ms }
  }
  return latest?.plan
}

/**
 * As it is to be stored by now. One that rings at fixed times is scheduled at its save: without this it would never learn the baby's name,
 * nor that the user has switched its activity off for the baby.
 */
export function followProfile(reminder: Reminder, childz: readonly ListedChild[], configOf: ConfigOf): Reminder {
  const [child] = childrenOf(reminder, childz)
  if (!child || !ReminderType.of(reminder)?.supportsToNotificationz?.(reminder)) return reminder
  const group = groupOf(reminder)
  const isHidden = Boolean(
    group && !FamilyUserConfigKeyz.from(configOf(child.familyKey), child).trackGroupKeyz.includes(group.key),
  )
  const childName = child.name || reminder.childName
  if (childName === reminder.childName && isHidden === Boolean(reminder.isHidden)) return reminder
  return { ...reminder, childName, isHidden }
}

/** What next times follow from. Offline, any of it may be missing. */
export interface PlannedRecords {
  childz: Maybe<readonly ListedChild[]>
  childzTrackSummaryDayz: Maybe<Dict<TrackSummaryValue | undefined>>
  familyUserConfigz: Maybe<Dict<FamilyUserConfig>>
}

/** Those that the reminder's next time follows from, newest first; nothing when that isn't known, or it follows none. */
export function followedTrackz(reminder: Reminder, records: PlannedRecords): readonly Track[] | undefined {
  const { childz, childzTrackSummaryDayz, familyUserConfigz } = records
  if (!childz || !childzTrackSummaryDayz || !familyUserConfigz) return undefined
  const dayOf = (childKey: string) => childzTrackSummaryDayz[childKey]
  const plan = toPlan(reminder, childz, (familyKey) => familyUserConfigz[familyKey], dayOf)
  const day = plan && dayOf(plan.childKey)
  // what is the latest here needn't be what the reminder follows
  return plan && lackOf(day) !== 'past' ? trackzOf(plan, day) : undefined
}

/** Those of the profile's day that count for the plan, newest first. */
export function trackzOf({ reminder, trackTypeKeyz }: ReminderPlan, day: Maybe<TrackSummaryValue>): readonly Track[] {
  const group = groupOf(reminder)
  return group ? TrackSummaryModel.getTrackz(day, group.key, trackTypeKeyz) : []
}

/**
 * Whether nobody has recorded yet what the reminder asks for, so that its notification must stay in sight. Without a record of
 * today it followed an older one, which is still the latest.
 */
export const isUnanswered = (reminder: Reminder, trackz: readonly Track[], nowDt: Date): boolean =>
  trackz.length === 0 || ReminderType.of(reminder)?.toDetailParams?.(reminder, trackz, nowDt)?.after === true

/** Whose records it may follow. */
function childrenOf(reminder: Reminder, childz: readonly ListedChild[]): readonly ListedChild[] {
  const type = ReminderType.of(reminder)
  if (type?.isOneForAllChildren) return childz.filter(({ childTypeKey }) => childTypeKey === 'CHILD')
  const childKey = type?.getChildKey?.(reminder)
  return childz.filter(({ key }) => key === childKey)
}

/** Whether a family with these profiles decides when it rings. Pumping may be off there, and on in another one. */
export const isOfFamily = (reminder: Reminder, childz: readonly ListedChild[], configOf: ConfigOf): boolean =>
  ReminderType.of(reminder)?.isOneForAllChildren
    ? toPlan(reminder, childz, configOf, () => null) !== undefined
    : childrenOf(reminder, childz).length > 0

const groupOf = (reminder: Reminder) => TrackGroup.byKey[ReminderType.of(reminder)?.trackGroupKey ?? '']
