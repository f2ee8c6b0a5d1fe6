/** Tells the user of a timer that somebody seems to have forgotten, for every running timer that was saved on this device. */
import { named } from '~/client/log'
import { util } from '~/commons/codec'
import type { Track, TrackTypeKey } from '~/commons/types'
import type { TrackRow } from '~/model/sqlite/Sqlite'
import { LocalStorageMapModel, ModelCache } from '~/model/util'
import type { TrackStore } from '~/model/util/observable'
import type { LinkTarget } from '~/native/navLink'
import {
  cancelUnstoppedTimerNotification,
  createNotificationKey,
  scheduleUnstoppedTimerNotification,
} from '~/native/notification'
import { platform } from '~/platform'
import { TrackType, type TrackTypeItem } from '~/track'
import { createAsyncQueue } from '~/util/async'
import { emoji } from '~/util/char'
import { now } from '~/util/clock'
import { safeKey } from '~/util/dbKey'
import { time } from '~/util/format'
import { type Dict, mapValues, omit } from '~/util/value'

const log = named('model/familyModel/unstoppedTimerzModel')

export interface UnstoppedTimer {
  beginDt: Date
  /** When the notice is due. */
  endDt: Date
  trackTypeKey: TrackTypeKey
  navTarget: LinkTarget
  /** Of the notification; kept while the timer runs, so that a later save replaces it. */
  key?: string
}
interface StoredTimer extends Omit<UnstoppedTimer, 'beginDt' | 'endDt'> {
  beginDt: number | null
  endDt: number | null
}
type Timerz = Dict<UnstoppedTimer>

const backgroundQueue = createAsyncQueue()

export class UnstoppedTimerzModel extends LocalStorageMapModel<Timerz> {
  readonly familyKey: string
  readonly userKey: string
  private readonly trackzDao: Pick<TrackStore, 'on' | 'off' | 'q' | 'rowToTrack'>
  private readonly cache = new ModelCache<Track | null>()
  private readonly timerQueue = createAsyncQueue()

  constructor(trackzDao: Pick<TrackStore, 'on' | 'off' | 'q' | 'rowToTrack'>, familyKey: string, userKey: string) {
    super(`${safeKey(userKey)}.${safeKey(familyKey)}.unstoppedTimerz`)
    this.trackzDao = trackzDao
    this.familyKey = familyKey
    this.userKey = userKey
  }

  static fromDbObj = (stored: StoredTimer): UnstoppedTimer => ({
    ...stored,
    beginDt: util.dt.fromDbObj(stored.beginDt) ?? new Date(0),
    endDt: util.dt.fromDbObj(stored.endDt) ?? new Date(0),
  })

  static toDbObj = (timer: UnstoppedTimer): StoredTimer => ({
    ...timer,
    beginDt: util.dt.toDbObj(timer.beginDt),
    endDt: util.dt.toDbObj(timer.endDt),
  })

  async open(): Promise<void> {
    this.trackzDao.on(this.handleChange)
  }

  override async close(clear?: boolean): Promise<void> {
    this.trackzDao.off(this.handleChange)
    if (!clear) return
    await this.timerQueue.add(async () => {
      await Promise.all(Object.values(await this.get()).map(cancel))
      await super.close(true)
    })
  }

  /** Schedules and cancels what the changes ask for, then stores them. */
  override setItemz(pairs: { [trackKey: string]: UnstoppedTimer | null | undefined }): Promise<Partial<Timerz>> {
    return this.timerQueue.add(async () => {
      const stored = await this.get()
      const entries = Object.entries(pairs).map(([trackKey, timer]) => {
        const key = stored[trackKey]?.key
        return [trackKey, timer && { ...timer, key: key ?? createNotificationKey() }] as const
      })
      await Promise.all(entries.map(([trackKey, timer]) => (timer ? schedule(timer) : cancel(stored[trackKey]))))
      return super.setItemz(Object.fromEntries(entries))
    })
  }

  /** Brings the entry of a saved or deleted record up to date. */
  async updateTrack(track: Track | null | undefined, trackKey: string): Promise<void> {
    const timer = await this.toTimer(track, trackKey)
    if (timer === undefined) {
      log.debug('updateTrack {}')
      return
    }
    log.debug('updateTrack', trackKey, timer)
    await this.setItem(trackKey, timer)
  }

  /** For a timer that was stopped elsewhere while the app isn't running. */
  static background_clearTrack(familyKey: string, trackKey: string, userKey: string): Promise<void> {
    return backgroundQueue.add(async () => {
      const line = `offline_clearTrack(${familyKey}, ${trackKey}, ${userKey})...`
      log.debug(line)
      const model = new UnstoppedTimerzModel(noStore, familyKey, userKey)
      await model.updateTrack(null, trackKey)
      await model.close(false)
      log.debug(`${line}done`)
    })
  }

  /** Null: no timer runs. Undefined: there is nothing to change. */
  private async toTimer(track: Track | null | undefined, trackKey: string): Promise<UnstoppedTimer | null | undefined> {
    if (!track) return null
    const { childKey, trackTypeKey } = track
    const type: TrackTypeItem | undefined = TrackType.byKey[trackTypeKey]
    if (!type?.getUnstoppedTimerBeginEndDt) return undefined
    const window = type.getUnstoppedTimerBeginEndDt(track)
    if (!window) return null
    if (window.endDt <= now()) {
      // once the notice has come, it stands for as long as the timer runs
      const noticed = await this.getItem(trackKey)
      return noticed && noticed.endDt <= now() ? undefined : null
    }
    const navTarget = type.getNavTarget({ ...(childKey && { childKey }), familyKey: this.familyKey, trackKey })
    return { ...window, trackTypeKey, navTarget }
  }

  /** Timers that other caregivers have stopped. Those that they start are theirs to be told of. */
  private readonly handleChange = (): void => {
    this.removeStopped().catch((error) => log.error('_handleChange', error))
  }

  private async removeStopped(): Promise<void> {
    const trackKeyz = Object.keys(await this.get())
    if (trackKeyz.length === 0) return
    const { rows } = await this.trackzDao.q<TrackRow>`select * from trackz where key in ${trackKeyz}`
    const trackz = new Map(
      rows.map((row) => [row.key, this.cache.get(row.key, row.etag, () => this.trackzDao.rowToTrack(row))]),
    )
    this.cache.sweep()
    const timerz = await Promise.all(trackKeyz.map((trackKey) => this.toTimer(trackz.get(trackKey), trackKey)))
    const stopped = trackKeyz.filter((_, i) => timerz[i] === null)
    log.debug('_handleChange', stopped)
    if (stopped.length > 0) await this.setItemz(Object.fromEntries(stopped.map((trackKey) => [trackKey, null])))
  }

  protected override rawVal(raw: string | null): Timerz {
    return mapValues(super.rawVal(raw) as unknown as Dict<StoredTimer>, UnstoppedTimerzModel.fromDbObj)
  }

  protected override valRaw(timerz: Timerz | null | undefined): string | null {
    return timerz ? JSON.stringify(mapValues(timerz, UnstoppedTimerzModel.toDbObj)) : null
  }
}

const noStore: Pick<TrackStore, 'on' | 'off' | 'q' | 'rowToTrack'> = {
  on: () => () => undefined,
  off: () => undefined,
  q: async () => ({ rows: [], changes: 0 }),
  rowToTrack: () => null,
}

async function schedule(timer: UnstoppedTimer & { key: string }): Promise<void> {
  const { label } = TrackType.byKey[timer.trackTypeKey]
  await scheduleUnstoppedTimerNotification({
    date: timer.endDt,
    key: timer.key,
    message: `${emoji.hourglass} ${label} timer running (since ${time(timer.beginDt, { locale: platform.host.locale })})`,
    timerTitle: `${label} Timer`,
    timerMessage: `${label} timer running`,
    userInfo: { unstoppedTimer: omit(UnstoppedTimerzModel.toDbObj(timer), ['key']) },
  })
}

const cancel = async (timer: UnstoppedTimer | undefined): Promise<void> => {
  if (timer?.key) await cancelUnstoppedTimerNotification(timer.key)
}
