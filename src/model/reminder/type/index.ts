/** The kinds of reminder. */

import { allReminderTypeKeyz, type ReminderTypeKey } from '~/commons/reminder/types'
import type { EnumOf } from '~/util/enum'
import { dict } from '~/util/value'
import { FeedGapDayReminderTypeItem, PumpGapDayReminderTypeItem } from './gapDay'
import type { ReminderTypeItem } from './ReminderTypeItem'
import { CustomGapDayReminderTypeItem, SleepGapDayReminderTypeItem } from './scheduled'
import { SimpleReminderTypeItem } from './simple'

export { ReminderTypeItem } from './ReminderTypeItem'
export * from './types'

/**
 * One shared instance for each kind. The property names must equal the items' own keys, because a
 * reminder is stored with `type.key` and found again here by that string.
 */
const itemz = {
  SIMPLE: new SimpleReminderTypeItem(),
  FEED_GAP_DAY: new FeedGapDayReminderTypeItem(),
  SLEEP_GAP_DAY: new SleepGapDayReminderTypeItem(),
  PUMP_GAP_DAY: new PumpGapDayReminderTypeItem(),
  CUSTOM_GAP_DAY: new CustomGapDayReminderTypeItem(),
}
/**
 * Typed with undefined, since a stored type can be any string and callers have to handle a miss.
 */
const byKey: { readonly [key: string]: ReminderTypeItem | undefined } = dict<ReminderTypeItem | undefined>(
  Object.entries(itemz),
)

interface ReminderTypes extends EnumOf<ReminderTypeItem> {
  readonly allKeyz: readonly ReminderTypeKey[]
  readonly byKey: typeof itemz & { readonly [key: string]: ReminderTypeItem | undefined }
  /** A one-time reminder for a record without type; nothing for a type that this app doesn't know. */
  of(reminder: { type?: string } | null | undefined): ReminderTypeItem | undefined
}

/**
 * `all` takes its order from allReminderTypeKeyz, not from the object above.
 */
export const ReminderType: ReminderTypes = {
  all: allReminderTypeKeyz.map((key) => itemz[key]),
  allKeyz: allReminderTypeKeyz,
  byKey: byKey as ReminderTypes['byKey'],
  // A record without type gives SIMPLE; null and a type such as 'NEWER' give undefined.
  of: (reminder) => (reminder ? byKey[reminder.type ?? 'SIMPLE'] : undefined),
}
