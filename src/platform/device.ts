export type BuildVariant = 'debug' | 'alpha' | 'release'

/** The app's own facts and switches on the device. */
export interface Kuvi {
  readonly buildVariant: BuildVariant
  readonly versionName: string
  readonly versionCode: number
  readonly deviceModel: string
  readonly deviceName: string
  /** What runs the app's code, with its version where that is known. */
  readonly runtime: string
  readonly initialWakeLock: boolean
  getWakeLock(): Promise<boolean>
  setWakeLock(hold: boolean): Promise<void>
  /** Android only. */
  permissionName?(permission: string): Promise<string>
  inAppReview: { isAvailable(): boolean; request(): Promise<boolean> }
}

export interface AppGroup {
  getString(key: string): Promise<string | null>
  setString(key: string, value: string | null): Promise<void>
  keys(): Promise<string[]>
}

export interface PhotoScheme {
  readonly scheme: string
  readonly directoryUri: string
}
export interface ShareResult {
  activityType: string | null
  complete: boolean
}

/** Photo files by scheme and path. Paths that leave their scheme are refused in every call. */
export interface PhotoFiles {
  readonly schemes: readonly PhotoScheme[]
  readonly directorySeparator: string
  /** Under a fresh name; fails with code "KuviFile/diskFull" when nothing more fits. */
  copyPhoto(
    srcUri: string,
    scheme: string,
    photoLibrary: boolean,
    pathPrefix?: string | null,
  ): Promise<{ path: string }>
  existsPhoto(path: string, scheme: string): Promise<{ exists: boolean }>
  /** The paths of a family's files. */
  listPhotos(familyKey: string, scheme: string): Promise<string[]>
  deletePhoto(path: string, scheme: string): Promise<void>
  /** Of one family, or all of the scheme. */
  deleteAllPhotos(familyKey: string | null, scheme: string): Promise<void>
  readPhoto(path: string, scheme: string): Promise<Uint8Array>
  writePhoto(path: string, scheme: string, data: Uint8Array): Promise<void>
  sharePhoto(path: string, scheme: string): Promise<ShareResult>
  shareScreenshot(uri: string, fileName: string): Promise<ShareResult>
  shareCsvExport(csv: string, fileName: string): Promise<ShareResult>
  createCryptSecretKey(): Promise<{ cryptSecretKey: string }>
  encryptPhoto(plainPath: string, encPath: string, scheme: string, key: string): Promise<void>
  decryptPhoto(encPath: string, plainPath: string, scheme: string, key: string): Promise<void>
  imageSize(uri: string): Promise<{ width: number; height: number }>
  launchImageLibrary(options: ImagePickerOptions): Promise<ImagePickerResult>
  launchCamera(options: ImagePickerOptions): Promise<ImagePickerResult>
}

export interface ImagePickerOptions {
  maxWidth?: number
  maxHeight?: number
  mediaType?: 'photo'
  quality?: number
  /** The user has chosen a picture. Making it ready takes a moment more. */
  onChosen?(): void
}
export interface PickedImage {
  uri: string
  width: number
  height: number
  type: string
  fileSize: number
}
export type ImagePickerResult =
  { picture: PickedImage } | { cancelled: true } | { errorCode: string; errorMessage?: string }

/** Lock-screen activities of running timers. */
export interface LiveActivity {
  /** Also updates; fails with "not foreground" while the app isn't in front. */
  startTrackLiveActivity(
    familyKey: string,
    childKey: string | null,
    trackKey: string,
    patch: Record<string, unknown>,
  ): Promise<void>
  endTrackLiveActivity(familyKey: string, trackKey: string): Promise<void>
  getTrackLiveActivities(familyKey: string): Promise<{ trackKey: string; updateDt: number }[]>
  areActivitiesEnabled(): Promise<boolean>
}

/** How far a photo lies inside each edge of its frame, e.g. "-16.667%". */
export type AvatarOffset = { readonly [edge in 'top' | 'right' | 'bottom' | 'left']: string }

export interface SharedAvatars {
  upsertGenericAvatar(childKey: string, type: string, tintKey: string): Promise<void>
  upsertAvatar(childKey: string, filePath: string, offset: AvatarOffset | null): Promise<void>
  clearAvatar(childKey: string): Promise<void>
}

export interface WatchEvents {
  state: []
  applicationContext: [Record<string, unknown>]
  message: [Record<string, unknown>]
}
export interface Watch {
  readonly isSupported: boolean
  readonly activationState: 'notActivated' | 'inactive' | 'activated'
  readonly paired: boolean
  readonly watchAppInstalled: boolean
  readonly reachable: boolean
  readonly complicationEnabled: boolean
  readonly watchDeviceId: string | null
  readonly applicationContext: Record<string, unknown> | null
  readonly receivedApplicationContext: Record<string, unknown> | null
  on<K extends keyof WatchEvents>(event: K, handler: (...args: WatchEvents[K]) => void): () => void
  off<K extends keyof WatchEvents>(event: K, handler: (...args: WatchEvents[K]) => void): void
  updateApplicationContext(context: Record<string, unknown>): Promise<void>
}

export interface ShortcutItem {
  type: string
  title: string
  subtitle?: string
  iconType?: string
  userInfo?: Record<string, unknown>
}
export interface Shortcuts {
  /** Replaces the whole list; null removes it. */
  set(items: readonly ShortcutItem[] | null): void
  onPress(handler: (item: ShortcutItem) => void): () => void
}
