/*
 * Searches the summary for the newest entry that the user can't see on a card, and words its age.
 * The search passes over the user's own entries, old ones, and kinds that are on or ignored.
 * `toWhen` relies on that one-day limit.
 */
import type { Track, TrackTypeKey } from '~/commons/types'
import { TrackType } from '~/track/TrackType'
import type { TrackSummary } from '~/track/types'
import { DAY, HOUR, isSameDay, MINUTE } from '~/util/date'
import { format } from '~/util/format'

interface Search {
  summary: TrackSummary | null | undefined
  /** What the user has turned on, and what they don't want to be asked about. */
  enabled: readonly TrackTypeKey[]
  ignored: readonly TrackTypeKey[]
  familyUserz: readonly { readonly key: string; readonly name?: string }[] | null | undefined
  userKey: string | undefined
  nowDt: Date
}
export interface HiddenTrack {
  track: Track
  /** Who recorded it. */
  name: string
  label: string
}

/** The latest entry of another caregiver, of a kind that has no card here. */
export function getMostRecentHiddenTrack({
  enabled,
  familyUserz,
  ignored,
  nowDt,
  summary,
  userKey,
}: Search): HiddenTrack | undefined {
  let latest: HiddenTrack | undefined
  for (const group of Object.values(summary ?? {}) as ({ trackz?: readonly Track[] } | undefined)[]) {
    for (const track of group?.trackz ?? []) {
      const { beginDt, createUserKey, trackTypeKey } = track
      // An entry without an author can't be attributed, and exactly one day old is already too
      // old.
      if (!createUserKey || createUserKey === userKey || Number(nowDt) - Number(beginDt) >= DAY) continue
      if (enabled.includes(trackTypeKey) || ignored.includes(trackTypeKey)) continue
      const name = familyUserz?.find(({ key }) => key === createUserKey)?.name
      const label = TrackType.byKey[trackTypeKey]?.label
      // Entries whose author or kind has no name are skipped, as the question needs both. On equal
      // times the first one found stays.
      if (name && label && (!latest || beginDt > latest.track.beginDt)) latest = { track, name, label }
    }
  }
  return latest
}

const relative = new Intl.RelativeTimeFormat('en')

/** "5 minutes ago", "at 9:05", "yesterday". */
export function toWhen(beginDt: Date, nowDt: Date): string {
  // A start slightly in the future counts as now, which reads "1 minute ago".
  const elapsed = Math.max(0, Number(nowDt) - Number(beginDt))
  if (elapsed < HOUR) return relative.format(-Math.max(1, Math.round(elapsed / MINUTE)), 'minute')
  // Rounds down: 2 hours 59 minutes gives "2 hours ago".
  if (elapsed < 3 * HOUR) return relative.format(-Math.floor(elapsed / HOUR), 'hour')
  return isSameDay(beginDt, nowDt) ? `at ${format(beginDt, 'h:mm')}` : 'yesterday'
}
