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
  TRACK_SCHEME,
  toPath,
} from '~/native/photoFile'
import { type Database, type FileStorage, platform, type ServiceError } from '~/platform'
import { createAsyncQueue, wait } from '~/util/async'
import { HOUR, SECOND } from '~/util/date'
import { safeKey } from '~/util/dbKey'
import { EventEmitter } from '~/util/emitter'
import { isFamilyPhoto, type PhotoStatus } from './stmtz'

const log = named('model/familyModel/photoStorage')

/** How long an editor waits for an upload. The photo is safe on this device long before. */
const PATIENCE = 10 * SECOND
/** A photo may arrive later than the record that shows it. */
const FIRST_RETRY = 30 * SECOND
const LANES = 3

export interface PhotoState {
  status: string
}
interface CryptConfig {
  photoV1?: string | undefined
}
export interface CryptConfigSource {
  onValue(listener: (value: CryptConfig | null) => void): unknown
  offValue(listener: (value: CryptConfig | null) => void): void
}
interface PhotoTrackStore extends TrackStore {
  readonly conn: Connection
  readonly database: Database
}
export interface PhotoStorageOptions {
  /** For short tasks without screens: nothing is sent or fetched then. */
  background?: boolean
  storage?: FileStorage
}

/** What becomes of a photo: its next status, null when it is gone, nothing when it has to wait. */
type Outcome = PhotoStatus | null | undefined

/**
 * Keeps the photo files of a family in step with its records: sends those taken here, encrypted, fetches those of the others,
 * and removes what no record shows any more. What is left to do is written down, so that it goes on after a restart.
 */
export class PhotoStorageHelper {
  private readonly _dbSync: PhotoTrackStore
  private readonly _keySource: CryptConfigSource
  private readonly _familyKey: string
  private readonly _background: boolean
  private readonly _storage: FileStorage
  private readonly _emitter = new EventEmitter<{ [uri: string]: [PhotoState] }>()
  private readonly _connection: ConnectionModel
  /** Files change one at a time, and never again once closed: a late download must not outlive a log-out. */
  private readonly _disk = createAsyncQueue()
  private readonly _taskz = new Map<string, Promise<void>>()
  private readonly _sendingz = new Map<string, Promise<Outcome>>()
  private readonly _missing = new Set<string>()
  private _retryTimer: ReturnType<typeof setTimeout> | undefined
  private _retryDelay = FIRST_RETRY
  private _cryptKey: string | undefined
  private _pass: { again: boolean } | undefined
  private _closed = false

  constructor(dbSync: PhotoTrackStore, keySource: CryptConfigSource, familyKey: string, userKey: string, opts: PhotoStorageOptions = {}) {
    safeKey(userKey)
    this._dbSync = dbSync
    this._keySource = keySource
    this._familyKey = safeKey(familyKey)
    this._background = opts.background ?? false
    this._storage = opts.storage ?? {
      put: (...args) => firebase.storage.put(...args),
      get: (path) => firebase.storage.get(path),
      delete: (path) => firebase.storage.delete(path),
    }
    this._connection = new ConnectionModel(appState, dbSync.database, (connected) => connected && this._startOver())
  }

  async open(): Promise<void> {
    if (this._background || this._closed) return
    // what failed for good in the last run may work with a newer app or a freed disk
    await this._dbSync.q`update trackPhotoz set status = 'upload' where familyKey = ${this._familyKey} and status = 'error' and trackKey is not null`
    this._keySource.onValue(this._handleKey)
    this._dbSync.on(this._handleChange)
    this._connection.open()
  }

  /** With `clear`, no photo of the family stays on this device. */
  async close(clear?: boolean): Promise<void> {
    this._closed = true
    clearTimeout(this._retryTimer)
    this._keySource.offValue(this._handleKey)
    this._dbSync.off(this._handleChange)
    this._connection.close()
    await this._disk.add(() => (clear ? deleteAllTrackPhotosForFamily(this._familyKey) : undefined))
  }

  async get(uri: string): Promise<PhotoState | undefined> {
    const status = await this._status(uri)
    return status && toState(status)
  }

  on(uri: string, listener: (state: PhotoState) => void): void {
    this._emitter.on(uri, listener)
  }

  off(uri: string, listener: (state: PhotoState) => void): void {
    this._emitter.off(uri, listener)
  }

  beginUpload(uri: string): void {
    this._begin(uri, 'upload', async () => true)
  }

  beginDelete(uri: string): void {
    this._begin(uri, 'deleteAll', async () => true)
  }

  /** For a photo that a form gave up: the stored record may still show it. */
  beginDeleteIfUnattached(uri: string): void {
    this._begin(uri, 'deleteAll', async () => !(await this._attachedTo(uri)))
  }

  private _begin(uri: string, status: PhotoStatus, condition: () => Promise<boolean>): void {
    const begin = async () => {
      if (!isFamilyPhoto(uri, this._familyKey)) throw new Error(`not a photo of this family: '${uri}'`)
      if (!(await condition())) return
      await this._dbSync.q`insert into trackPhotoz (familyKey, uri, status) values (${this._familyKey}, ${uri}, ${status})
        on conflict (familyKey, uri) do update set status = excluded.status`
      this._emitter.emit(uri, toState(status))
      if (!this._background) await this._work(uri)
    }
    begin().catch((error) => {
      if (this._closed) return
      log.error(`${status} '${uri}'`, error)
      this._emitter.emit(uri, { status: 'error' })
    })
  }

  private readonly _handleKey = (value: CryptConfig | null): void => {
    const isNew = value?.photoV1 !== this._cryptKey
    this._cryptKey = value?.photoV1
    if (isNew) this._handleChange()
  }

  private _startOver(): void {
    this._missing.clear()
    this._retryDelay = FIRST_RETRY
    this._handleChange()
  }

  /** Goes through what is left to do. Offline everything waits: the connection starts the next pass. */
  private readonly _handleChange = (): void => {
    if (this._pass) this._pass.again = true
    else if (!this._closed && this._connection.isConnected()) this._runPass().catch((error) => this._closed || log.error('pass', error))
  }

  private async _runPass(): Promise<void> {
    const pass = { again: false }
    this._pass = pass
    try {
      do {
        pass.again = false
        const { rows } = await this._dbSync.q<{ uri: string }>`select uri from trackPhotoz
          where familyKey = ${this._familyKey} and status in ('upload', 'uploadLater', 'download', 'delete', 'deleteAll')`
        const waiting = rows.map(({ uri }) => uri).filter((uri) => !this._missing.has(uri) && !this._taskz.has(uri))
        const lane = async () => {
          for (let uri = waiting.shift(); uri && !this._closed && this._connection.isConnected(); uri = waiting.shift()) await this._work(uri)
        }
        await Promise.all(Array.from({ length: LANES }, lane))
      } while (pass.again && !this._closed)
    } finally {
      this._pass = undefined
    }
  }

  /** One task a photo. Its status may change while a step runs; the step's outcome then counts for nothing. */
  private _work(uri: string): Promise<void> {
    const running = this._taskz.get(uri)
    if (running) return running
    const task = this._steps(uri)
      .catch((error) => {
        if (!this._closed) log.error(`'${uri}'`, error)
      })
      .finally(() => this._taskz.delete(uri))
    this._taskz.set(uri, task)
    return task
  }

  private async _steps(uri: string): Promise<void> {
    while (!this._closed) {
      const status = await this._status(uri)
      const outcome = status && (await this._step(uri, status))
      if (outcome === undefined || !status || this._closed) return
      const { changes } =
        outcome === null
          ? await this._dbSync.q`delete from trackPhotoz where familyKey = ${this._familyKey} and uri = ${uri} and status = ${status}`
          : await this._dbSync
              .q`update trackPhotoz set status = ${outcome} where familyKey = ${this._familyKey} and uri = ${uri} and status = ${status}`
      if (changes > 0 && outcome !== null) this._emitter.emit(uri, toState(outcome))
    }
  }

  private async _step(uri: string, status: PhotoStatus): Promise<Outcome> {
    if (!isFamilyPhoto(uri, this._familyKey)) return null
    switch (status) {
      case 'upload':
        // offline, the photo is as good as sent: it shows, and it goes out later
        return Promise.race([
          this._send(uri).then((sent) => (sent === undefined ? 'uploadLater' : sent)),
          wait(PATIENCE).then(() => 'uploadLater' as const),
        ])
      case 'uploadLater':
        return this._send(uri)
      case 'download':
        return this._fetch(uri)
      case 'delete':
      case 'deleteAll':
        return this._remove(uri, status === 'deleteAll')
      default:
        return undefined
    }
  }

  private _send(uri: string): Promise<Outcome> {
    const sending = this._sendingz.get(uri) ?? this._sendNow(uri).finally(() => this._sendingz.delete(uri))
    this._sendingz.set(uri, sending)
    return sending
  }

  private async _sendNow(uri: string): Promise<Outcome> {
    // a record made here may show a photo that another device took
    if (!(await existsPhoto(uri))) return 'download'
    const key = this._cryptKey
    if (!key) return undefined
    try {
      const data = await this._onDisk(async () => {
        await encryptPhoto(uri, key)
        return this._takeTwin(uri)
      })
      await this._storage.put(hostedName(uri), data)
      return 'done'
    } catch (error) {
      if (this._closed || isOffline(error)) return undefined
      log.error(`upload '${uri}'`, error)
      return 'error'
    }
  }

  private async _fetch(uri: string): Promise<Outcome> {
    if (await existsPhoto(uri)) return 'done'
    const key = this._cryptKey
    if (!key) return undefined
    try {
      const data = await this._storage.get(hostedName(uri))
      await this._onDisk(async () => {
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
      if (this._closed || isOffline(error)) return undefined
      if (codeOf(error) === 'storage/object-not-found') return this._retryLater(uri)
      log.error(`download '${uri}'`, error)
      return 'error'
    }
  }

  private async _remove(uri: string, isHostedToo: boolean): Promise<Outcome> {
    const trackKey = await this._attachedTo(uri)
    if (trackKey) {
      await this._dbSync.q`update trackPhotoz set trackKey = ${trackKey} where familyKey = ${this._familyKey} and uri = ${uri}`
      return 'download'
    }
    await this._onDisk(() => deletePhoto(uri))
    if (!isHostedToo) return null
    try {
      await this._storage.delete(hostedName(uri))
    } catch (error) {
      if (this._closed || isOffline(error)) return undefined
      if (codeOf(error) !== 'storage/object-not-found') log.error(`delete '${uri}'`, error)
    }
    return null
  }

  private _retryLater(uri: string): undefined {
    this._missing.add(uri)
    if (this._retryTimer || this._closed) return
    this._retryTimer = setTimeout(() => {
      this._retryTimer = undefined
      this._missing.clear()
      this._handleChange()
    }, this._retryDelay)
    this._retryDelay = Math.min(this._retryDelay * 2, HOUR)
  }

  private _onDisk<T>(task: () => Promise<T>): Promise<T> {
    return this._disk.add(() => {
      if (this._closed) throw new Error('the photo storage is closed')
      return task()
    })
  }

  private async _takeTwin(uri: string): Promise<Uint8Array> {
    const twinUri = encryptedPhotoUri(uri)
    try {
      return await platform.files.readPhoto(toPath(twinUri), TRACK_SCHEME)
    } finally {
      await deletePhoto(twinUri)
    }
  }

  private async _status(uri: string): Promise<PhotoStatus | undefined> {
    const { rows } = await this._dbSync.q<{ status: PhotoStatus | null }>`select status from trackPhotoz
      where familyKey = ${this._familyKey} and uri = ${uri}`
    return rows[0]?.status ?? undefined
  }

  /** The record that shows the photo. The first condition spares most records the reading of their JSON. */
  private async _attachedTo(uri: string): Promise<string | undefined> {
    const { rows } = await this._dbSync.q<{ key: string }>`select key from trackz
      where familyKey = ${this._familyKey} and instr(json, ${uri}) and json_extract(json, '$.photo.uri') = ${uri} limit 1`
    return rows[0]?.key
  }
}

const toState = (status: PhotoStatus): PhotoState => ({ status: status === 'uploadLater' ? 'done' : status })
/** The same name that the back end derives from a record when it erases a profile. */
const hostedName = (uri: string): string => `photo/${toPath(uri)}`
const codeOf = (error: unknown) => (error as ServiceError | null)?.code
const isOffline = (error: unknown): boolean => codeOf(error) === 'storage/retry-limit-exceeded'
