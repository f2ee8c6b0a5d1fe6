/** Which records a reminder follows. The list and the notifications both ask here, so that they name the same time. */
import type { ReminderPlan } from '~/commons/reminder/schedule'
import type { Reminder } from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import { TrackSummaryModel, type TrackSummaryValue } from '~/model/familyModel/read/summary'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { FamilyUserConfig } from '~/model/userModel/mergedModelz'
import { TrackGroup } from '~/track/TrackGroup'
import type { Maybe } from '~/util/maybe'
import { ReminderType } from './type'

/** None for a reminder that is off, whose profile is gone, or whose activity the user has switched off for the profile. */
export function toPlan(
  reminder: Reminder,
  childz: readonly ListedChild[],
  configOf: (familyKey: string) => Maybe<FamilyUserConfig>,
): ReminderPlan | undefined {
  const [child, group] = [findChild(reminder, childz), groupOf(reminder)]
  if (!child || !group || reminder.disabled) return undefined
  const { familyKey, key: childKey, name } = child
  const on = FamilyUserConfigKeyz.from(configOf(familyKey), child)
  if (!on.trackGroupKeyz.includes(group.key)) return undefined
  const trackTypeKeyz = on.trackTypeKeyz.filter((key) => group.trackTypeKeyz.includes(key))
  return { reminder, familyKey, childKey, childName: name || reminder.childName || '', trackTypeKeyz }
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

/** Pumping belongs to no profile: its reminder follows the first baby. */
export function findChild(reminder: Reminder, childz: readonly ListedChild[]): ListedChild | undefined {
  const type = ReminderType.of(reminder)
  if (type?.isOneForAllChildren) return childz.find(({ childTypeKey }) => childTypeKey === 'CHILD')
  const childKey = type?.getChildKey?.(reminder)
  return childz.find(({ key }) => key === childKey)
}

const groupOf = (reminder: Reminder) => TrackGroup.byKey[ReminderType.of(reminder)?.trackGroupKey ?? '']
