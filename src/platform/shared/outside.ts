import { throwLater } from '~/util/async'
import { EventEmitter } from '~/util/emitter'
import type {
  AppGroup,
  AvatarOffset,
  LiveActivity,
  SharedAvatars,
  ShortcutItem,
  Shortcuts,
  Watch,
  WatchEvents,
} from '../device'
import type { StoredState } from './store'

export type Permission = 'ask' | 'granted' | 'refused'
export interface Permissions {
  notifications: Permission
  alarms: Permission
  photos: Permission
  camera: Permission
  liveActivities: Permission
}
export interface ShownActivity {
  familyKey: string
  childKey: string | null
  trackKey: string
  patch: Record<string, unknown>
}
export interface ShownAvatar {
  type?: string
  tintKey?: string
  filePath?: string
  offset?: AvatarOffset | null
}
export interface WatchState {
  activationState: Watch['activationState']
  paired: boolean
  watchAppInstalled: boolean
  reachable: boolean
  complicationEnabled: boolean
  /** The watch fails every context that the app sends. */
  refuses: boolean
  applicationContext: Record<string, unknown> | null
  receivedApplicationContext: Record<string, unknown> | null
}

/** What a phone shows and allows outside the app. */
export interface OutsideState {
  permissions: Permissions
  activities: readonly ShownActivity[]
  avatars: Readonly<Record<string, ShownAvatar>>
  /** What the app shares with its widgets. */
  appGroup: Readonly<Record<string, string>>
  shortcuts: readonly ShortcutItem[]
  watch: WatchState
  /** The system's settings page of the app is open. */
  settingsOpen: boolean
}

export const initialOutside: OutsideState = {
  permissions: {
    notifications: 'ask',
    alarms: 'granted',
    photos: 'granted',
    camera: 'granted',
    liveActivities: 'granted',
  },
  activities: [],
  avatars: {},
  appGroup: {},
  shortcuts: [],
  watch: {
    activationState: 'activated',
    paired: false,
    watchAppInstalled: false,
    reachable: false,
    complicationEnabled: false,
    refuses: false,
    applicationContext: null,
    receivedApplicationContext: null,
  },
  settingsOpen: false,
}

/** The home screen, lock screen, watch and settings around the app, as state that a panel and tests read and act on. */
export class Outside {
  private readonly shortcutHandlers = new Set<(item: ShortcutItem) => void>()
  private readonly watchEvents = new EventEmitter<WatchEvents & Record<string, unknown[]>>()
  private settingsClosed: (() => void)[] = []

  constructor(
    readonly state: StoredState<OutsideState>,
    private readonly phone: { isIos: boolean; isForeground: () => boolean },
  ) {}

  /** Widgets, lock-screen activities and the watch exist on this kind of phone only. */
  get isIos(): boolean {
    return this.phone.isIos
  }

  permit(name: keyof Permissions, permission: Permission): void {
    this.save({ permissions: { ...this.state.get().permissions, [name]: permission } })
  }

  /** Settles when the user has left the settings page. */
  openSettings(): Promise<void> {
    const closed = new Promise<void>((resolve) => this.settingsClosed.push(resolve))
    this.save({ settingsOpen: true })
    return closed
  }

  closeSettings(): void {
    this.save({ settingsOpen: false })
    for (const resolve of this.settingsClosed.splice(0)) resolve()
  }

  pressShortcut(item: ShortcutItem): void {
    for (const handler of this.shortcutHandlers) handler(item)
  }

  setWatch(patch: Partial<WatchState>): void {
    this.save({ watch: { ...this.state.get().watch, ...patch } })
    this.watchEvents.emit('state')
  }

  /** The watch hands its context to the app. */
  sendWatchContext(context: Record<string, unknown>): void {
    this.save({ watch: { ...this.state.get().watch, receivedApplicationContext: context } })
    this.watchEvents.emit('applicationContext', context)
  }

  sendWatchMessage(message: Record<string, unknown>): void {
    this.watchEvents.emit('message', { message })
  }

  readonly appGroup: AppGroup = {
    getString: async (key) => this.state.get().appGroup[key] ?? null,
    keys: async () => Object.keys(this.state.get().appGroup),
    setString: (key, value) => {
      const { appGroup } = this.state.get()
      const { [key]: _, ...others } = appGroup
      // in its old place, so that the same entries make the same stored text
      return this.state.change({ appGroup: value === null ? others : { ...appGroup, [key]: value } })
    },
  }

  readonly liveActivity: LiveActivity = {
    startTrackLiveActivity: async (familyKey, childKey, trackKey, patch) => {
      if (!this.phone.isForeground()) throw new Error('not foreground')
      if (this.state.get().permissions.liveActivities !== 'granted') throw new Error('live activities are not allowed')
      const others = this.activitiesWithout(familyKey, trackKey)
      await this.state.change({ activities: [...others, { familyKey, childKey, trackKey, patch }] })
    },
    endTrackLiveActivity: (familyKey, trackKey) =>
      this.state.change({ activities: this.activitiesWithout(familyKey, trackKey) }),
    getTrackLiveActivities: async (familyKey) =>
      this.state
        .get()
        .activities.filter((activity) => activity.familyKey === familyKey)
        .map(({ trackKey, patch }) => ({ trackKey, updateDt: Number(patch.updateDt ?? 0) })),
    areActivitiesEnabled: async () => this.state.get().permissions.liveActivities === 'granted',
  }

  readonly sharedAvatars: SharedAvatars = {
    upsertGenericAvatar: (childKey, type, tintKey) => this.changeAvatar(childKey, { type, tintKey }),
    upsertAvatar: (childKey, filePath, offset) => this.changeAvatar(childKey, { filePath, offset }),
    clearAvatar: (childKey) => {
      const { filePath: _, offset: __, ...generic } = this.state.get().avatars[childKey] ?? {}
      return this.state.change({ avatars: { ...this.state.get().avatars, [childKey]: generic } })
    },
  }

  readonly shortcuts: Shortcuts = {
    set: (items) => this.save({ shortcuts: items ?? [] }),
    onPress: (handler) => {
      this.shortcutHandlers.add(handler)
      return () => this.shortcutHandlers.delete(handler)
    },
  }

  readonly watch: Watch = createWatch(
    this.watchEvents,
    () => this.state.get().watch,
    (context) => this.acceptContext(context),
  )

  private async acceptContext(applicationContext: Record<string, unknown>): Promise<void> {
    const watch = this.state.get().watch
    if (watch.activationState !== 'activated') throw new Error('the watch session is not activated')
    if (watch.refuses) throw new Error('the watch refused the context')
    // only plain data reach a watch
    await this.state.change({ watch: { ...watch, applicationContext: JSON.parse(JSON.stringify(applicationContext)) } })
  }

  private changeAvatar(childKey: string, patch: ShownAvatar): Promise<void> {
    const { avatars } = this.state.get()
    return this.state.change({ avatars: { ...avatars, [childKey]: { ...avatars[childKey], ...patch } } })
  }

  private activitiesWithout = (familyKey: string, trackKey: string) =>
    this.state.get().activities.filter((activity) => activity.familyKey !== familyKey || activity.trackKey !== trackKey)

  private save(patch: Partial<OutsideState>): void {
    this.state.change(patch).catch(throwLater)
  }
}

/** What the app finds of it on its kind of phone. */
export const outsideParts = ({ isIos, appGroup, liveActivity, sharedAvatars, watch, shortcuts }: Outside) => ({
  appGroup: isIos ? appGroup : undefined,
  liveActivity: isIos ? liveActivity : undefined,
  sharedAvatars: isIos ? sharedAvatars : undefined,
  watch: isIos ? watch : undefined,
  shortcuts,
})

/** The watch session as the app sees it: plain members that always tell the present state. */
function createWatch(
  events: EventEmitter<WatchEvents & Record<string, unknown[]>>,
  state: () => WatchState,
  updateApplicationContext: Watch['updateApplicationContext'],
): Watch {
  return {
    isSupported: true,
    get activationState() {
      return state().activationState
    },
    get paired() {
      return state().paired
    },
    get watchAppInstalled() {
      return state().watchAppInstalled
    },
    get reachable() {
      return state().reachable
    },
    get complicationEnabled() {
      return state().complicationEnabled
    },
    get watchDeviceId() {
      return state().paired ? 'watch' : null
    },
    get applicationContext() {
      return state().applicationContext
    },
    get receivedApplicationContext() {
      return state().receivedApplicationContext
    },
    on: (event, handler) => events.on(event, handler as (...args: unknown[]) => void),
    off: (event, handler) => events.off(event, handler as (...args: unknown[]) => void),
    updateApplicationContext,
  }
}
