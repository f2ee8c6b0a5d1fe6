import { setClock } from '~/util/clock'
import type { Firebase } from '../backend'
import type { BuildVariant, ImagePickerResult, Kuvi, ShareResult } from '../device'
import { emptyTray, LocalNotifications, type TrayState } from '../shared/localNotifications'
import { initialOutside, Outside, type OutsideState, outsideParts } from '../shared/outside'
import { createPhotoFiles, type SharedFile } from '../shared/photoFiles'
import { createPrefs } from '../shared/prefs'
import { createSinks } from '../shared/sinks'
import { StoredState } from '../shared/store'
import type { Platform } from '../types'
import { MemoryHost, type MemoryHostOptions } from './host'
import { createNodeSqlite } from './sqlite'

export interface MemoryOptions extends MemoryHostOptions {
  firebase?: Firebase
  /** The folder for SQLite files; without one everything lies in memory. */
  directory?: string
  /** What the phone already holds in its key-value store. */
  prefs?: Record<string, string>
  buildVariant?: BuildVariant
  versionName?: string
  versionCode?: number
}

/** A phone without a screen, for tests and for Node: everything works, and everything can be looked at and acted on. */
export interface MemoryPlatform extends Platform {
  readonly host: MemoryHost
  readonly notifications: LocalNotifications
  readonly outside: Outside
  readonly photos: MemoryPhotos
  /** What the user does on the app's page of the system settings, whenever the app opens it. */
  inSettings: (outside: Outside) => void
  /** Sets the clock of the whole process and shows the notifications that have fallen due. Nothing turns it back to the real one. */
  turnClock(to?: Date | number): void
}

/** The phone's picture library and disk. */
interface MemoryPhotos {
  /** Files by address; pictures to pick or copy are put here. */
  readonly files: Map<string, Uint8Array>
  readonly shared: SharedFile[]
  /** What the next picker answers. */
  picked: ImagePickerResult
  shareResult: ShareResult
  diskFull: boolean
  size: { width: number; height: number }
}

export function memoryPlatform(options: MemoryOptions = {}): MemoryPlatform {
  const texts = new Map(Object.entries(options.prefs ?? {}))
  const prefs = createPrefs(mapBacking(texts))
  const device = createPrefs(mapBacking(new Map()))
  const host = new MemoryHost(options)
  const isIos = host.os === 'ios'
  const outside = new Outside(StoredState.start<OutsideState>(device, 'outside', initialOutside), {
    isIos,
    isForeground: () => host.appState() === 'active',
  })
  const silent = { show: () => undefined, close: () => undefined, badge: () => undefined }
  const notifications = new LocalNotifications(StoredState.start<TrayState>(device, 'tray', emptyTray), outside, silent)
  const photos: MemoryPhotos = {
    files: new Map(),
    shared: [],
    picked: { cancelled: true },
    shareResult: { activityType: null, complete: true },
    diskFull: false,
    size: { width: 1200, height: 900 },
  }
  outside.state.subscribe(() => {
    if (!outside.state.get().settingsOpen) return
    phone.inSettings(outside)
    outside.closeSettings()
  })
  const phone: MemoryPlatform = {
    host,
    prefs,
    sqlite: createNodeSqlite(options.directory),
    kuvi: createKuvi(options, isIos),
    files: createFiles(photos),
    notifications,
    ...outsideParts(outside),
    sinks: createSinks(),
    get firebase(): Firebase {
      if (!options.firebase) throw new Error('this phone has no back end: hand `firebase` to memoryPlatform')
      return options.firebase
    },
    outside,
    photos,
    inSettings: () => undefined,
    turnClock(to) {
      setClock(to)
      notifications.showDue()
    },
  }
  return phone
}

const mapBacking = (texts: Map<string, string>) => ({
  read: (key: string) => texts.get(key) ?? null,
  write: (key: string, raw: string | null) => void (raw === null ? texts.delete(key) : texts.set(key, raw)),
  keys: () => [...texts.keys()],
})

function createKuvi(options: MemoryOptions, isIos: boolean): Kuvi {
  let awake = false
  return {
    buildVariant: options.buildVariant ?? 'debug',
    versionName: options.versionName ?? '1.0.0',
    versionCode: options.versionCode ?? 1,
    deviceModel: 'Memory',
    deviceName: 'Test phone',
    runtime: 'Node',
    initialWakeLock: false,
    getWakeLock: async () => awake,
    setWakeLock: async (hold) => {
      awake = hold
    },
    ...(isIos ? {} : { permissionName: async () => 'Files and media' }),
    inAppReview: { isAvailable: () => false, request: async () => false },
  }
}

const createFiles = (photos: MemoryPhotos) =>
  createPhotoFiles({
    rootUri: 'file:///photos',
    store: {
      read: async (address) => photos.files.get(address),
      has: async (address) => photos.files.has(address),
      async write(address, data) {
        if (photos.diskFull) throw Object.assign(new Error('No space left on device'), { code: 'KuviFile/diskFull' })
        photos.files.set(address, data.slice())
      },
      delete: async (address) => void photos.files.delete(address),
      list: async (prefix) => [...photos.files.keys()].filter((address) => address.startsWith(prefix)),
    },
    async fetchSource(uri) {
      const data = photos.files.get(uri)
      if (!data) throw new Error(`no file '${uri}'`)
      return data
    },
    async share(file) {
      photos.shared.push(file)
      return photos.shareResult
    },
    imageSize: async () => photos.size,
    pick: async () => photos.picked,
  })
