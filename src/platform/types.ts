import type { Firebase } from './backend'
import type { AppGroup, Kuvi, LiveActivity, PhotoFiles, SharedAvatars, Shortcuts, Watch } from './device'
import type { Host } from './host'
import type { Notifications } from './notifications'
import type { Sinks } from './sinks'
import type { Prefs, SqliteService } from './stores'

/**
 * What a phone and its hosted services give, one member a capability. Each contract has a browser version and an in-memory
 * version for tests; nothing outside this folder asks which one it got.
 */
export interface Platform {
  readonly host: Host
  readonly prefs: Prefs
  readonly sqlite: SqliteService
  readonly kuvi: Kuvi
  readonly files: PhotoFiles
  readonly notifications: Notifications
  /** Nothing on Android. */
  readonly appGroup: AppGroup | undefined
  readonly liveActivity: LiveActivity | undefined
  readonly sharedAvatars: SharedAvatars | undefined
  readonly watch: Watch | undefined
  readonly shortcuts: Shortcuts
  readonly sinks: Sinks
  readonly firebase: Firebase
}
