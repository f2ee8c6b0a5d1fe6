/** Running timers on the lock screen. Android has none: nothing happens there. */
import { named } from '~/client/log'
import { platform } from '~/platform'
import { type AsyncQueue, createAsyncQueue } from '~/util/async'
import { isPresent } from '~/util/maybe'
import { pick } from '~/util/value'

const log = named('native/liveActivities')

interface StoredRecord {
  [field: string]: unknown
}
export interface TrackLiveActivity {
  trackKey: string
  updateDt?: number
}

/**
 * The platform has a `liveActivity` only where the phone knows such activities.
 */
export const supportsLiveActivities = (): boolean => platform.liveActivity !== undefined

/**
 * `supported` tells about the phone, `enabled` about the answer it gives. A failed question leaves
 * `supported` true and counts as not enabled.
 */
export async function checkLiveActivityPermissions(): Promise<{ enabled: boolean; supported: boolean }> {
  const { liveActivity } = platform
  if (!liveActivity) return { enabled: false, supported: false }
  try {
    return { enabled: Boolean(await liveActivity.areActivitiesEnabled()), supported: true }
  } catch (error) {
    log.error('areActivitiesEnabled errored', error)
    return { enabled: false, supported: true }
  }
}

/**
 * Also the way to refresh an activity: `syncTrackLiveActivityFromSave` calls it for every patch
 * that it doesn't end. Failures are logged and never reach the caller.
 */
export async function startTrackLiveActivity(
  familyKey: string,
  childKey: string | null,
  trackKey: string,
  patch: StoredRecord,
): Promise<void> {
  try {
    await platform.liveActivity?.startTrackLiveActivity(familyKey, childKey, trackKey, patch)
  } catch (error) {
    if (String(error).includes('not foreground'))
      log.warn('startTrackLiveActivity: app not in foreground, deferring to server push-to-start', error)
    else log.error('startTrackLiveActivity errored', error)
  }
}

export async function endTrackLiveActivity(familyKey: string, trackKey: string): Promise<void> {
  try {
    await platform.liveActivity?.endTrackLiveActivity(familyKey, trackKey)
  } catch (error) {
    log.error('endTrackLiveActivity errored', error)
  }
}

export async function getTrackLiveActivityz(familyKey: string): Promise<TrackLiveActivity[]> {
  try {
    return (await platform.liveActivity?.getTrackLiveActivities(familyKey)) ?? []
  } catch (error) {
    log.error('getTrackLiveActivityz errored', error)
    // A failed question looks like an empty list, so a save with `onlyIfShown` then does nothing.
    return []
  }
}

/**
 * A side of the breast that has a begin time is running, whatever the type. A sleep runs until it
 * has an `endDt`; other types without a running side count as stopped, even if `endDt` is missing.
 */
export function isTrackRunning(record: StoredRecord | null | undefined): boolean {
  if (!record) return false
  return (
    isPresent(record.breastLeftBeginDt) ||
    isPresent(record.breastRightBeginDt) ||
    (record.type === 'SLEEP' && !record.endDt)
  )
}

/**
 * `endDt` has to stay in here: `isTrackRunning` is given the patch, not the record, and would take
 * each sleep for a running one without it.
 */
const common = ['beginDt', 'tz', 'userKey', 'updateDt', 'endDt']
/**
 * "Left" gives breastLeftVolume, breastLeftVolumeBase, breastLeftVolumeNum and
 * breastLeftVolumeUnit.
 */
const volumeOf = (side: string) => ['', 'Base', 'Num', 'Unit'].map((part) => `breast${side}Volume${part}`)
const fieldz: { [type: string]: readonly string[] | undefined } = {
  FEED: [
    ...common,
    'breastBeginSide',
    'breastEndSide',
    'breastLeftBeginDt',
    'breastLeftDuration',
    'breastRightBeginDt',
    'breastRightDuration',
  ],
  SLEEP: common,
  PUMP: [
    ...common,
    'breastLeftBeginDt',
    'breastLeftDuration',
    'breastBoth',
    ...volumeOf('Both'),
    ...volumeOf('Left'),
    ...volumeOf('Right'),
  ],
}

/** What the lock screen shows of a stored record; null for a kind without timer. */
export function toLiveActivityPatch(track: StoredRecord): StoredRecord | null {
  const { feedType, type } = track
  const isFeed = type === 'FEED'
  if (isFeed && feedType !== 'BREAST' && feedType !== 'COMBO') return null
  // Own keys only, or a type such as "constructor" would find a member that every object inherits.
  const names = typeof type === 'string' && Object.hasOwn(fieldz, type) ? fieldz[type] : undefined
  return names ? { type, feedType: isFeed ? feedType : null, ...pick(track, names) } : null
}

/** By record, so that a start and an end reach the phone in the order of the saves that caused them. */
const queuez = new Map<string, { queue: AsyncQueue; waiting: number }>()

export interface SavedTrackForActivity {
  familyKey: string
  childKey: string | null | undefined
  trackKey: string
  track: StoredRecord
  /** The user confirmed the save: an activity of a stopped timer ends, rather than showing that it stopped. */
  endIfStopped?: boolean
  /** Only brings an activity up to date: one that a save has ended meanwhile stays away. */
  onlyIfShown?: boolean
}

export async function syncTrackLiveActivityFromSave({
  familyKey,
  childKey,
  trackKey,
  track,
  endIfStopped,
  onlyIfShown,
}: SavedTrackForActivity): Promise<void> {
  if (!supportsLiveActivities()) return
  // An undefined `childKey` and a null one give the same key, so both share one queue.
  const key = `${familyKey}:${childKey ?? null}:${trackKey}`
  const entry = queuez.get(key) ?? { queue: createAsyncQueue(), waiting: 0 }
  // Stored before anything is awaited, so that a second save of the record finds this queue and
  // lines up behind the first.
  queuez.set(key, entry)
  entry.waiting++
  try {
    await entry.queue.add(async () => {
      const patch = toLiveActivityPatch(track)
      if (!patch) return
      // Asked inside the queued task, when the saves ahead of it are through; asked earlier, it
      // could still see an activity that one of them is about to end.
      if (onlyIfShown && !(await getTrackLiveActivityz(familyKey)).some((shown) => shown.trackKey === trackKey)) return
      // A stopped timer without `endIfStopped` goes to the start call below, which then shows it
      // as stopped.
      if (endIfStopped && !isTrackRunning(patch)) await endTrackLiveActivity(familyKey, trackKey)
      else await startTrackLiveActivity(familyKey, patch.type === 'PUMP' ? null : (childKey ?? null), trackKey, patch)
    })
  } finally {
    // Only the last save to finish drops the queue. Dropped earlier, a new save would open a
    // second queue and could overtake those still waiting. In `finally`, so that a failed task is
    // counted off too.
    if (--entry.waiting === 0) queuez.delete(key)
  }
}
