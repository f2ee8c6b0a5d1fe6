import { throwLater } from '~/util/async'
import { now } from '~/util/clock'
import { addDays, DAY } from '~/util/date'
import type {
  NotificationEvent,
  Notifications,
  NotificationTrigger,
  PushObstacle,
  ServiceNotification,
} from '../notifications'
import type { Outside } from './outside'
import type { StoredState } from './store'

interface PendingNotification {
  notification: ServiceNotification
  trigger: NotificationTrigger
}
export interface TrayState {
  pending: readonly PendingNotification[]
  displayed: readonly ServiceNotification[]
  badge: number
}
export const emptyTray: TrayState = { pending: [], displayed: [], badge: 0 }

/** What raises notifications beyond the tray, e.g. the browser's own ones. */
export interface NotificationSurface {
  show(notification: ServiceNotification): void
  close(id: string): void
  badge(count: number): void
  /** The system's own, where it has one; elsewhere the settings page of `Outside` stands in. */
  permission?: {
    isGranted(): boolean
    ask(): Promise<void>
    obstacle(): PushObstacle | undefined
  }
}

/** The longest delay that a timer takes; a later one would fire at once. */
const LONGEST_DELAY = 2 ** 31 - 1

/** The phone's notification service: a stored schedule and the tray of what has been shown. */
export class LocalNotifications implements Notifications {
  private handlers: ((event: NotificationEvent) => void)[] = []
  private timer: ReturnType<typeof setTimeout> | undefined
  private initial: ServiceNotification | null

  constructor(
    readonly tray: StoredState<TrayState>,
    private readonly outside: Outside,
    private readonly surface: NotificationSurface,
    launchedBy: string | null = null,
  ) {
    this.initial = tray.get().displayed.find((entry) => entry.id === launchedBy) ?? null
    if (this.initial) this.remove(this.initial.id)
    surface.badge(tray.get().badge)
    this.showDue()
  }

  onEvent(handler: (event: NotificationEvent) => void): void {
    this.handlers.push(handler)
  }

  async createChannel(): Promise<void> {}

  async createTrigger(notification: ServiceNotification, trigger: NotificationTrigger): Promise<void> {
    if (!Number.isFinite(trigger.timestamp)) throw new Error('a notification needs a valid time')
    await this.tray.change({ pending: [...this.pendingWithout(notification.id), { notification, trigger }] })
    this.showDue()
  }

  async display(notification: ServiceNotification): Promise<void> {
    const stored = this.tray.change({ displayed: [...this.displayedWithout(notification.id), notification] })
    this.surface.show(notification)
    await stored
  }

  async cancelTrigger(id: string): Promise<void> {
    await this.tray.change({ pending: this.pendingWithout(id) })
    this.planNext()
  }

  async cancelDisplayed(id: string): Promise<void> {
    await this.remove(id)
  }

  async getInitial(): Promise<ServiceNotification | null> {
    const initial = this.initial
    this.initial = null
    return initial
  }

  async getSettings(): ReturnType<Notifications['getSettings']> {
    const { notifications, alarms } = this.outside.state.get().permissions
    const { permission } = this.surface
    return {
      authorised: permission ? permission.isGranted() : notifications === 'granted',
      androidAlarmEnabled: alarms !== 'refused',
      obstacle: permission?.obstacle(),
    }
  }

  async requestPermission(): Promise<{ authorised: boolean }> {
    if (this.surface.permission) await this.surface.permission.ask()
    else if (this.outside.state.get().permissions.notifications === 'ask')
      this.outside.permit('notifications', 'granted')
    return { authorised: (await this.getSettings()).authorised }
  }

  /** No page can open a browser's settings; its question is the nearest thing. */
  openNotificationSettings(): Promise<void> {
    return this.surface.permission?.ask() ?? this.outside.openSettings()
  }

  openAlarmSettings(): Promise<void> {
    return this.outside.openSettings()
  }

  async setBadge(count: number): Promise<void> {
    this.surface.badge(count)
    await this.tray.change({ badge: count })
  }

  pending = async () => [...this.tray.get().pending]
  displayed = async () => [...this.tray.get().displayed]

  /** The user presses one in the tray. */
  press(id: string): void {
    const notification = this.tray.get().displayed.find((entry) => entry.id === id)
    if (!notification) return
    if (notification.android?.autoCancel !== false) this.remove(id)
    this.emit({ type: 'press', notification })
  }

  /** The user wipes one out of the tray. */
  dismiss(id: string): void {
    const notification = this.tray.get().displayed.find((entry) => entry.id === id)
    if (!notification || notification.android?.ongoing) return
    this.remove(id)
    this.emit({ type: 'dismissed', notification })
  }

  /** Shows what has fallen due, also while the app was closed or the device slept. */
  showDue(): void {
    const at = now().getTime()
    const { pending } = this.tray.get()
    const due = pending.filter(({ trigger }) => trigger.timestamp <= at)
    if (due.length > 0) {
      const later = pending.flatMap((entry) => {
        if (entry.trigger.timestamp > at) return [entry]
        return entry.trigger.repeat === 'day'
          ? [{ ...entry, trigger: { ...entry.trigger, timestamp: nextDay(entry.trigger.timestamp, at) } }]
          : []
      })
      this.tray.change({ pending: later }).catch(throwLater)
      const inOrder = due.toSorted((a, b) => a.trigger.timestamp - b.trigger.timestamp)
      for (const { notification } of inOrder) this.display(notification).catch(throwLater)
    }
    this.planNext()
  }

  private planNext(): void {
    clearTimeout(this.timer)
    const next = Math.min(...this.tray.get().pending.map(({ trigger }) => trigger.timestamp))
    if (next === Number.POSITIVE_INFINITY) return
    const timer = setTimeout(() => this.showDue(), Math.min(Math.max(next - now().getTime(), 0), LONGEST_DELAY))
    this.timer = timer
    // in Node a reminder for tomorrow must not keep a finished process alive
    if (typeof timer === 'object') timer.unref()
  }

  private remove(id: string): Promise<void> {
    this.surface.close(id)
    return this.tray.change({ displayed: this.displayedWithout(id) })
  }

  private emit(event: NotificationEvent): void {
    for (const handler of this.handlers) handler(event)
  }

  private pendingWithout = (id: string) => this.tray.get().pending.filter(({ notification }) => notification.id !== id)
  private displayedWithout = (id: string) => this.tray.get().displayed.filter((notification) => notification.id !== id)
}

/** The same local time on the first day that puts it after `at`; adding 24 hours would shift it when the clocks change. */
function nextDay(timestamp: number, at: number): number {
  for (let days = Math.max(1, Math.floor((at - timestamp) / DAY)); ; days++) {
    const next = addDays(timestamp, days).getTime()
    if (next > at) return next
  }
}
