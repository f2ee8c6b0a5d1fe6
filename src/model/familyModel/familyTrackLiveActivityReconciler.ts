import { named } from '~/client/log'
import { toDbObj } from '~/commons/dispatch'
import type { TrackDbObj } from '~/commons/types'
import type { TrackRow } from '~/model/sqlite/Sqlite'
import type { TrackStore } from '~/model/util/observable'
import {
  endTrackLiveActivity,
  getTrackLiveActivityz,
  isTrackRunning,
  supportsLiveActivities,
  syncTrackLiveActivityFromSave,
  type TrackLiveActivity,
} from '~/native/liveActivities'
import { now } from '~/util/clock'
import { MINUTE } from '~/util/date'
import { onTrackSaved } from './trackModel'

const log = named('model/familyModel/familyTrackLiveActivityReconciler')

const DELAY = 750
/** How long a stopped timer stays on the lock screen. */
const KEEP_STOPPED = 10 * MINUTE

onTrackSaved(syncTrackLiveActivityFromSave)

type StoredTrack = TrackDbObj & { key: string; updateDt: number | null }

/** Ends or refreshes what the lock screen shows of a family's timers after other caregivers have changed them. It starts none. */
export class FamilyTrackLiveActivityReconciler {
  readonly familyTrackzDao: TrackStore
  readonly familyKey: string
  private isOpen = false
  private debounceTimer: ReturnType<typeof setTimeout> | null = null
  private isRunning = false
  private pendingRun = false

  constructor(familyTrackzDao: TrackStore, familyKey: string) {
    this.familyTrackzDao = familyTrackzDao
    this.familyKey = familyKey
  }

  open(): void {
    if (this.isOpen) return
    this.isOpen = true
    if (supportsLiveActivities()) this.familyTrackzDao.on(this.handleDaoChange)
  }

  /** With `clear`, the family's timers also leave the lock screen: nobody there has a right to them any more. */
  async close(clear?: boolean): Promise<void> {
    this.familyTrackzDao.off(this.handleDaoChange)
    if (this.debounceTimer) clearTimeout(this.debounceTimer)
    this.debounceTimer = null
    this.pendingRun = false
    this.isOpen = false
    if (!clear) return
    for (const { trackKey } of await getTrackLiveActivityz(this.familyKey))
      await endTrackLiveActivity(this.familyKey, trackKey)
  }

  scheduleReconcile(): void {
    this.debounceTimer ??= setTimeout(() => {
      this.debounceTimer = null
      void this.runReconcile()
    }, DELAY)
  }

  async runReconcile(): Promise<void> {
    if (!this.isOpen) return
    if (this.isRunning) {
      this.pendingRun = true
      return
    }
    this.isRunning = true
    try {
      await this.reconcile()
    } catch (error) {
      log.error('reconcile failed', error)
    }
    this.isRunning = false
    if (!this.pendingRun || !this.isOpen) return
    this.pendingRun = false
    this.scheduleReconcile()
  }

  private readonly handleDaoChange = (): void => {
    if (!this.isOpen) return
    if (this.isRunning) this.pendingRun = true
    else this.scheduleReconcile()
  }

  private async reconcile(): Promise<void> {
    const listed = await getTrackLiveActivityz(this.familyKey)
    log.debug(`liveActivities(${this.familyKey})`, listed)
    const activities = new Map(
      listed.filter(({ trackKey }) => trackKey).map((activity) => [activity.trackKey, activity]),
    )
    if (activities.size === 0) {
      log.debug('no native activities to reconcile')
      return
    }
    await this.reconcileExistingActivities(activities, await this.fetchTracksByKeys([...activities.keys()]))
  }

  async fetchTracksByKeys(trackKeyz: readonly string[]): Promise<Map<string, StoredTrack>> {
    if (trackKeyz.length === 0) return new Map()
    const { q } = this.familyTrackzDao
    const { rows } = await q<TrackRow>`select * from trackz where familyKey = ${this.familyKey} and key in ${trackKeyz}`
    return new Map(
      rows.flatMap((row) => {
        const track = this.familyTrackzDao.rowToTrack(row)
        const stored = track && toDbObj(track)
        return stored ? [[row.key, { ...stored, key: row.key, updateDt: row.updateDt ?? null }] as const] : []
      }),
    )
  }

  async reconcileExistingActivities(
    activities: ReadonlyMap<string, TrackLiveActivity>,
    trackz: ReadonlyMap<string, StoredTrack>,
  ): Promise<void> {
    const { familyKey } = this
    const nowMs = now().getTime()
    for (const [trackKey, activity] of activities) {
      const track = trackz.get(trackKey)
      const { updateDt } = track ?? {}
      if (!track || (!isTrackRunning(track) && updateDt && nowMs - updateDt >= KEEP_STOPPED)) {
        log.debug(`reconcileExistingActivities:: ending activity trackKey=${trackKey}`)
        await endTrackLiveActivity(familyKey, trackKey)
      } else if (updateDt && (!activity.updateDt || updateDt > activity.updateDt)) {
        const childKey = typeof track.childKey === 'string' ? track.childKey : null
        await syncTrackLiveActivityFromSave({ familyKey, childKey, trackKey, track, onlyIfShown: true })
      }
    }
  }
}
