import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import type { Connection } from '~/model/sqlite/Sqlite'
import * as appState from '~/model/util/appState'
import type { TrackStore } from '~/model/util/observable'
import { ConnectionModel } from '~/model/util/subscription/ConnectionModel'
import {
  decryptPhoto,
  deleteAllTrackPhotosForFamily,
  deletePhoto,
  encryptedPhotoUri,
  encryptPhoto,
  existsPhoto,
  listTrackPhotosOfFamily,
  TRACK_SCHEME,
  toPath,
} from '~/native/photoFile'
import { type Database, type FileStorage, platform } from '~/platform'
import { createAsyncQueue, wait } from '~/util/async'
import { HOUR, SECOND } from '~/util/date'
import { safeKey } from '~/util/dbKey'
import { EventEmitter } from '~/util/emitter'
import { codeOf } from '~/util/toError'
import { isFamilyPhoto, type PhotoStatus } from './stmtz'

const log = named('model/familyModel/photoStorage')

/** How long an editor waits for an upload: "Save" is refused meanwhile. The photo is safe on this device long before. */
const PATIENCE = SECOND
/** A photo may arrive later than the record that shows it. */
const FIRST_RETRY = 30 * SECOND
const LANES = 3

export interface PhotoState {
  status: string
}
interface CryptConfig {
  photoV1?: string
}
export interface CryptConfigSource {
  onValue(listener: (value: CryptConfig | null) => void): unknown
  offValue(listener: (value: CryptConfig | null) => void): void
}
interface PhotoTrackStore extends TrackStore {
  readonly conn: Connection
  readonly database: Database
  sync(): Promise<unknown>
}
export interface PhotoStorageOptions {
  /** For short tasks without screens: nothing is sent or fetched then. */
  background?: boolean
  storage?: FileStorage
}

/** What becomes of a photo: its next status, null when it is gone, 'later' when that failed for now, nothing when it has to wait. */
type Outcome = PhotoStatus | 'later' | null | undefined
interface Retry {
  /** What is to be tried again. Anything else goes ahead: somebody who deletes a photo mustn't wait for its next upload. */
  status: PhotoStatus
  delay: number
  timer: ReturnType<typeof setTimeout> | undefined
}

/**
 * Keeps the photo files of a family in step with its records: sends those taken here, encrypted, fetches those of the others,
 * and removes what no record shows any more. What is left to do is written down, so that it goes on after a restart.
 */
export class PhotoStorageHelper {
  private readonly dbSync: PhotoTrackStore
  private readonly keySource: CryptConfigSource
  private readonly familyKey: string
  private readonly inBackground: boolean
  private readonly files: FileStorage
  private readonly emitter = new EventEmitter<{ [uri: string]: [PhotoState] }>()
  private readonly connection: ConnectionModel
  /** Files change one at a time, and never again once closed: a late download must not outlive a log-out. */
  private readonly disk = createAsyncQueue()
  private readonly taskz = new Map<string, Promise<void>>()
  private readonly sendingz = new Map<string, Promise<Outcome>>()
  /** What failed for now. Each photo has its own pace: one that is lost for good must not keep the next one waiting. */
  private readonly retriez = new Map<string, Retry>()
  /** Deleted elsewhere while a view shows them. */
  private readonly watched = new Set<string>()
  private cryptKey: string | undefined
  private pass: { again: boolean } | undefined
  private closed = false

  constructor(
    dbSync: PhotoTrackStore,
    keySource: CryptConfigSource,
    familyKey: string,
    userKey: string,
    opts: PhotoStorageOptions = {},
  ) {
    safeKey(userKey)
    this.dbSync = dbSync
    this.keySource = keySource
    this.familyKey = safeKey(familyKey)
    this.inBackground = opts.background ?? false
    this.files = opts.storage ?? {
      put: (...args) => firebase.storage.put(...args),
      get: (path) => firebase.storage.get(path),
      has: (path) => firebase.storage.has(path),
      delete: (path) => firebase.storage.delete(path),
    }
    this.connection = new ConnectionModel(appState, dbSync.database, (connected) => connected && this.startOver())
  }

  async open(): Promise<void> {
    if (this.inBackground || this.closed) return
    // a photo that was on its way when the app ended is on this device: without a network, it would else be neither shown nor saved.
    // What failed for good may work with a newer app or a freed disk. What no record shows stays until the back end has removed it
    await this.dbSync.q`update trackPhotoz set status = iif(status = 'done', 'check', 'uploadLater')
      where familyKey = ${this.familyKey}
        and (status = 'upload' or (status = 'error' and trackKey is not null) or (status = 'done' and trackKey is null))`
    void platform.host.afterFirstScreen().then(() => this.follow())
  }

  private follow(): void {
    if (this.closed) return
    this.listAnew().catch((error) => this.closed || log.error('listAnew', error))
    this.keySource.onValue(this.handleKey)
    this.dbSync.on(this.handleChange)
    this.connection.open()
  }

  /** When this device had to begin with a new database, a form that comes back may show a photo that lies only here. */
  private async listAnew(): Promise<void> {
    const { rows } = await this.dbSync.q`select 1 from trackPhotoz where familyKey = ${this.familyKey} limit 1`
    if (rows.length > 0) return
    for (const uri of await listTrackPhotosOfFamily(this.familyKey)) {
      await this.dbSync
        .q`insert or ignore into trackPhotoz (familyKey, uri, status) values (${this.familyKey}, ${uri}, 'check')`
      this.emitter.emit(uri, toState('check'))
    }
    this.handleChange()
  }

  /** With `clear`, no photo of the family stays on this device. */
  async close(clear?: boolean): Promise<void> {
    this.closed = true
    this.forgetRetriez()
    this.keySource.offValue(this.handleKey)
    this.dbSync.off(this.handleChange)
    this.connection.close()
    await this.disk.add(() => (clear ? deleteAllTrackPhotosForFamily(this.familyKey) : undefined))
  }

  async get(uri: string): Promise<PhotoState | undefined> {
    const status = await this.statusOf(uri)
    return status && toState(status)
  }

  on(uri: string, listener: (state: PhotoState) => void): void {
    this.emitter.on(uri, listener)
  }

  off(uri: string, listener: (state: PhotoState) => void): void {
    this.emitter.off(uri, listener)
    if (this.emitter.listenerCount(uri) === 0 && this.watched.delete(uri)) this.handleChange()
  }

  beginUpload(uri: string): void {
    this.begin(uri, 'upload', async () => true)
  }

  beginDelete(uri: string): void {
    this.begin(uri, 'deleteAll', async () => true)
  }

  /** For a photo that a form gave up: the stored record may still show it. */
  beginDeleteIfUnattached(uri: string): void {
    this.begin(uri, 'deleteAll', async () => !(await this.attachedTo(uri)))
  }

  private begin(uri: string, status: PhotoStatus, condition: () => Promise<boolean>): void {
    const begin = async () => {
      if (!isFamilyPhoto(uri, this.familyKey)) throw new Error(`not a photo of this family: '${uri}'`)
      if (!(await condition())) return
      await this.dbSync.q`insert into trackPhotoz (familyKey, uri, status) values (${this.familyKey}, ${uri}, ${status})
        on conflict (familyKey, uri) do update set status = excluded.status`
      this.emitter.emit(uri, toState(status))
      if (!this.inBackground) await this.work(uri)
    }
    begin().catch((error) => {
      if (this.closed) return
      log.error(`${status} '${uri}'`, error)
      this.emitter.emit(uri, { status: 'error' })
    })
  }

  private readonly handleKey = (value: CryptConfig | null): void => {
    const isNew = value?.photoV1 !== this.cryptKey
    this.cryptKey = value?.photoV1
    if (isNew) this.handleChange()
  }

  private startOver(): void {
    this.forgetRetriez()
    this.handleChange()
  }

  private forgetRetriez(): void {
    for (const { timer } of this.retriez.values()) clearTimeout(timer)
    this.retriez.clear()
  }

  /** Goes through what is left to do. Offline everything waits: the connection starts the next pass. */
  private readonly handleChange = (): void => {
    if (this.pass) this.pass.again = true
    else if (!this.closed && this.connection.isConnected())
      this.runPass().catch((error) => this.closed || log.error('pass', error))
  }

  private async runPass(): Promise<void> {
    const pass = { again: false }
    this.pass = pass
    try {
      do {
        pass.again = false
        const { rows } = await this.dbSync.q<{ uri: string; status: PhotoStatus }>`select uri, status from trackPhotoz
          where familyKey = ${this.familyKey} and status in ('upload', 'uploadLater', 'check', 'checking', 'download', 'delete', 'deleteAll')`
        const isPaused = (uri: string, status: PhotoStatus) => {
          const retry = this.retriez.get(uri)
          return retry?.status === status && retry.timer !== undefined
        }
        const waiting = rows
          .filter(({ status, uri }) => !isPaused(uri, status) && !this.taskz.has(uri))
          .map(({ uri }) => uri)
        const lane = async () => {
          for (let uri = waiting.shift(); uri && !this.closed && this.connection.isConnected(); uri = waiting.shift())
            await this.work(uri)
        }
        await Promise.all(Array.from({ length: LANES }, lane))
      } while (pass.again && !this.closed)
    } finally {
      this.pass = undefined
    }
  }

  /** One task a photo. Its status may change while a step runs; the step's outcome then counts for nothing. */
  private work(uri: string): Promise<void> {
    const running = this.taskz.get(uri)
    if (running) return running
    const task = this.steps(uri)
      .catch((error) => {
        if (!this.closed) log.error(`'${uri}'`, error)
      })
      .finally(() => this.taskz.delete(uri))
    this.taskz.set(uri, task)
    return task
  }

  private async steps(uri: string): Promise<void> {
    while (!this.closed) {
      const status = await this.statusOf(uri)
      if (!status) return
      const outcome = await this.step(uri, status).catch((error) => {
        if (!this.closed) log.error(`${status} '${uri}'`, error)
        return 'later' as const
      })
      if (this.closed) return
      if (outcome === undefined || outcome === 'later') {
        // a record may have given the photo up meanwhile, or brought it back
        if ((await this.statusOf(uri)) !== status) continue
        if (outcome === 'later') this.retryLater(uri, status)
        return
      }
      const { changes } =
        outcome === null
          ? await this.dbSync
              .q`delete from trackPhotoz where familyKey = ${this.familyKey} and uri = ${uri} and status = ${status}`
          : await this.dbSync
              .q`update trackPhotoz set status = ${outcome} where familyKey = ${this.familyKey} and uri = ${uri} and status = ${status}`
      if (changes > 0 && outcome !== null) this.emitter.emit(uri, toState(outcome))
    }
  }

  private async step(uri: string, status: PhotoStatus): Promise<Outcome> {
    if (!isFamilyPhoto(uri, this.familyKey)) return null
    switch (status) {
      case 'upload':
        // offline, the photo is as good as sent: it shows, and it goes out later
        return Promise.race([
          this.send(uri).then((sent) => (sent === undefined || sent === 'later' ? 'uploadLater' : sent)),
          wait(PATIENCE).then(() => 'uploadLater' as const),
        ])
      case 'uploadLater': {
        const sent = await this.send(uri)
        // its form was told that it is saved: it stays visible here, and is tried again
        return sent === 'error' ? 'later' : sent
      }
      case 'check':
        return 'checking'
      case 'checking':
        return this.check(uri)
      case 'download':
        return this.fetch(uri)
      case 'delete':
      case 'deleteAll':
        return this.remove(uri, status === 'deleteAll')
      default:
        return undefined
    }
  }

  private send(uri: string): Promise<Outcome> {
    const sending = this.sendingz.get(uri) ?? this.sendNow(uri).finally(() => this.sendingz.delete(uri))
    this.sendingz.set(uri, sending)
    return sending
  }

  private async sendNow(uri: string): Promise<Outcome> {
    // a record made here may show a photo that another device took
    if (!(await existsPhoto(uri))) return 'download'
    const key = this.cryptKey
    if (!key) return undefined
    try {
      const data = await this.onDisk(async () => {
        await encryptPhoto(uri, key)
        return this.takeTwin(uri)
      })
      await this.files.put(hostedName(uri), data)
      return 'done'
    } catch (error) {
      if (this.closed) return undefined
      if (isPassing(error)) return 'later'
      log.error(`upload '${uri}'`, error)
      return 'error'
    }
  }

  private async fetch(uri: string): Promise<Outcome> {
    // taken here, perhaps, and never sent: the list that would know may have been lost
    if (await existsPhoto(uri)) return 'check'
    const key = this.cryptKey
    if (!key) return undefined
    try {
      const data = await this.files.get(hostedName(uri))
      await this.onDisk(async () => {
        const twinUri = encryptedPhotoUri(uri)
        await platform.files.writePhoto(toPath(twinUri), TRACK_SCHEME, data)
        try {
          await decryptPhoto(twinUri, key)
        } finally {
          await deletePhoto(twinUri)
        }
      })
      return 'done'
    } catch (error) {
      if (this.closed) return undefined
      if (isPassing(error) || isMissing(error)) return 'later'
      log.error(`download '${uri}'`, error)
      return 'error'
    }
  }

  /**
   * Asks the back end for the file, once it has told of a record that shows it: a caregiver whose change has lost may have removed
   * it just before. From then on nobody can.
   */
  private async check(uri: string): Promise<Outcome> {
    if (!(await existsPhoto(uri))) return 'download'
    try {
      return (await this.files.has(hostedName(uri))) ? 'done' : 'uploadLater'
    } catch (error) {
      if (isPassing(error)) return 'later'
      if (codeOf(error) !== 'storage/object-ended') throw error
      const isWanted = this.emitter.listenerCount(uri) > 0 || (await this.attachedTo(uri))
      return isWanted ? 'uploadLater' : 'delete'
    }
  }

  private async remove(uri: string, isHostedToo: boolean): Promise<Outcome> {
    if (!isHostedToo && this.emitter.listenerCount(uri) > 0) {
      // an open editor may save the record again, and this may be the last copy
      this.watched.add(uri)
      return undefined
    }
    const wasSaved = await this.wasSaved(uri)
    // what was deleted offline may have been changed by others since, and then lives on
    if (isHostedToo && wasSaved && this.connection.isConnected()) await this.dbSync.sync()
    const trackKey = await this.attachedTo(uri)
    if (trackKey) {
      await this.dbSync
        .q`update trackPhotoz set trackKey = ${trackKey} where familyKey = ${this.familyKey} and uri = ${uri}`
      return 'check'
    }
    if (!wasSaved) await this.onDisk(() => deletePhoto(uri))
    // somebody's later change may bring the entry back: one that was saved is left to the back end, which removes it after a while
    const isLeft = wasSaved && (await this.isHosted(uri))
    // if it isn't there, this may be the last copy: the back end refuses while a record there shows it
    const refusal = isLeft ? null : await this.removeHosted(uri)
    if (refusal) return refusal
    await this.onDisk(() => deletePhoto(uri))
    return null
  }

  private async isHosted(uri: string): Promise<boolean> {
    try {
      return await this.files.has(hostedName(uri))
    } catch (error) {
      if (isMissing(error)) return false
      throw error
    }
  }

  private async removeHosted(uri: string): Promise<'later' | null> {
    // an upload that is still under way would bring it back
    await this.sendingz.get(uri)
    try {
      await this.files.delete(hostedName(uri))
    } catch (error) {
      if (this.closed) return 'later'
      // in use: the change that gave the photo up is still on its way there, or one that has won on its way here
      if (isPassing(error) || codeOf(error) === 'storage/object-in-use') return 'later'
      if (!isMissing(error)) log.error(`delete '${uri}'`, error)
    }
    return null
  }

  private retryLater(uri: string, status: PhotoStatus): void {
    if (this.closed) return
    const before = this.retriez.get(uri)
    clearTimeout(before?.timer)
    const delay = before?.status === status ? Math.min(before.delay * 2, HOUR) : FIRST_RETRY
    const timer = setTimeout(() => {
      this.retriez.set(uri, { status, delay, timer: undefined })
      this.handleChange()
    }, delay)
    this.retriez.set(uri, { status, delay, timer })
  }

  private onDisk<T>(task: () => Promise<T>): Promise<T> {
    return this.disk.add(() => {
      if (this.closed) throw new Error('the photo storage is closed')
      return task()
    })
  }

  private async takeTwin(uri: string): Promise<Uint8Array> {
    const twinUri = encryptedPhotoUri(uri)
    try {
      return await platform.files.readPhoto(toPath(twinUri), TRACK_SCHEME)
    } finally {
      await deletePhoto(twinUri)
    }
  }

  private async statusOf(uri: string): Promise<PhotoStatus | undefined> {
    const { rows } = await this.dbSync.q<{ status: PhotoStatus | null }>`select status from trackPhotoz
      where familyKey = ${this.familyKey} and uri = ${uri}`
    return rows[0]?.status ?? undefined
  }

  /** With a record, and so perhaps seen by others. */
  private async wasSaved(uri: string): Promise<boolean> {
    const { rows } = await this.dbSync.q`select 1 from trackPhotoz
      where familyKey = ${this.familyKey} and uri = ${uri} and trackKey is not null`
    return rows.length > 0
  }

  /** The record that shows the photo. The first condition spares most records the reading of their JSON. */
  private async attachedTo(uri: string): Promise<string | undefined> {
    const { rows } = await this.dbSync.q<{ key: string }>`select key from trackz
      where familyKey = ${this.familyKey} and instr(json, ${uri}) and json_extract(json, '$.photo.uri') = ${uri} limit 1`
    return rows[0]?.key
  }
}

const toState = (status: PhotoStatus): PhotoState => ({
  status: ['uploadLater', 'check', 'checking'].includes(status) ? 'done' : status,
})
/** The same name that the back end derives from a record when it erases a profile. */
const hostedName = (uri: string): string => `photo/${toPath(uri)}`
const isMissing = (error: unknown): boolean =>
  ['storage/object-not-found', 'storage/object-ended'].includes(codeOf(error) ?? '')
/** No network, a back end in trouble, or a full device. */
const isPassing = (error: unknown): boolean =>
  ['storage/retry-limit-exceeded', 'KuviFile/diskFull'].includes(codeOf(error) ?? '')
