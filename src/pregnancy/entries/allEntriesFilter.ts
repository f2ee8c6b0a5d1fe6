/** What the list of all entries is narrowed to. It is kept on the device, once for all pregnancies. */
import { trackTypeKeyz } from '~/model/familyModel/read/pregnancyWeek'
import { isObject } from '~/util/value'

/** Each group of the log holds one type, which has the same key. */
type LogKey = (typeof trackTypeKeyz)[number]

/** The chosen groups in their usual order. Whatever is stored that isn't one of them counts as no choice. */
export function readFilter(stored: unknown): LogKey[] {
  const chosen = isObject(stored) ? stored.trackGroup : undefined
  return trackTypeKeyz.filter((key) => isObject(chosen) && chosen[key])
}

/** As in `{ trackGroup: { PREGNANCY_MOOD: true } }`; null when nothing is chosen. */
export const toStoredFilter = (chosen: ReadonlySet<string>): object | null =>
  chosen.size > 0 ? { trackGroup: Object.fromEntries([...chosen].map((key) => [key, true])) } : null
