/** Which recurring reminders may still be added, and for whom. */
import type { Reminder } from '~/commons/reminder/types'
import type { ListedChild } from '~/model/childType'
import type { Reminderz } from '~/model/reminder/reminderzModel'
import { ReminderType, type ReminderTypeItem } from '~/model/reminder/type'
import type { Maybe } from '~/util/maybe'

export interface AllowedKind {
  reminderType: ReminderTypeItem
  /** The baby that a new one would be for; pumping has none. */
  childKey?: string
}
type RemindedProfile = Pick<ListedChild, 'key' | 'childTypeKey'>

/** Each for the selected profile where that is possible, else for the first baby that is left. */
export function getAllowedReminderTypeWithChildKeyz(
  reminderz: Reminderz,
  childKey: Maybe<string>,
  childz: readonly RemindedProfile[],
): AllowedKind[] {
  if (!childKey) return []
  const stored = Object.values(reminderz)
  return ReminderType.all.flatMap((reminderType): AllowedKind[] => {
    const free = freeBabies(reminderType, stored, childz)
    const baby = free.find(({ key }) => key === childKey) ?? free[0]
    if (!baby || reminderType.isOneTimeReminder) return []
    if (!reminderType.isOneForAllChildren) return [{ reminderType, childKey: baby.key }]
    return stored.some(({ type }) => type === reminderType.key) ? [] : [{ reminderType }]
  })
}

/** The babies that may have a reminder of that kind beside the given ones. */
export function freeBabies<P extends RemindedProfile>(
  kind: ReminderTypeItem,
  others: readonly Reminder[],
  childz: readonly P[],
): P[] {
  const isTaken = (baby: P) => others.some((other) => other.type === kind.key && kind.getChildKey?.(other) === baby.key)
  return childz.filter((child) => child.childTypeKey === 'CHILD' && !(kind.isOnePerChild && isTaken(child)))
}
