import { setTimePartialAfter } from '~/commons/reminder/dayWindow'
import type { ReminderPlan } from '~/commons/reminder/schedule'
import { throwLater } from '~/util/async'
import { now } from '~/util/clock'
import { SECOND, type TimePartial, toTimePartial } from '~/util/date'
import { atTimeOfDay } from '~/util/timeZone'
import { isEqual } from '~/util/value'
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
  /** Of one that repeats. Kept apart from its next instant, which is another time of day when the clocks skip this one. */
  daily?: TimePartial
}
export interface TrayState {
  pending: readonly PendingNotification[]
  displayed: readonly ServiceNotification[]
  badge: number
  plans: readonly ReminderPlan[]
  /** Where the back end pushes to, and the notifications that it keeps in line with the records. */
  handed: { endpoint: string; followed: readonly string[] } | null
}
export const emptyTray: TrayState = { pending: [], displayed: [], badge: 0, plans: [], handed: null }

/** What raises notifications beyond the tray, e.g. the browser's own ones. */
export interface NotificationSurface {
  /** With its time when it was scheduled: a push may have shown that one already. */
  show(notification: ServiceNotification, dueMs?: number): void
  close(id: string): void
  badge(count: number): void
  /** The system's own, where it has one; elsewhere the settings page of `Outside` stands in. */
  permission?: {
    read(): { isGranted: boolean; obstacle?: PushObstacle }
    ask(): Promise<void>
    onObstacleChange(handler: () => void): () => void
  }
}

/** The longest delay that a timer takes; a later one would fire at once. */
const LONGEST_DELAY = 2 ** 31 - 1
/** A timer that is later than this has stood still with its page. */
const ASLEEP_MS = 30 * SECOND

/** The phone's notification service: a stored schedule and the tray of what has been shown. */
export class LocalNotifications implements Notifications {
  private handlers: ((event: NotificationEvent) => void)[] = []
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(
    readonly tray: StoredState<TrayState>,
    private readonly outside: Outside,
    private readonly surface: NotificationSurface,
    /** The one whose press has opened the app. */
    private initial: ServiceNotification | null = null,
  ) {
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
    const entry = { notification, trigger, ...(trigger.repeat && { daily: toTimePartial(trigger.timestamp) }) }
    await this.tray.change({ pending: [...this.pendingWithout(notification.id), entry] })
    this.showDue()
  }

  async setPlans(plans: readonly ReminderPlan[]): Promise<void> {
    if (!isEqual(plans, this.tray.get().plans)) await this.tray.change({ plans })
  }

  async display(notification: ServiceNotification, dueMs?: number): Promise<void> {
    const stored = this.tray.change({ displayed: [...this.displayedWithout(notification.id), notification] })
    this.surface.show(notification, dueMs)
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
    const { isGranted, obstacle } = this.surface.permission?.read() ?? { isGranted: notifications === 'granted' }
    return { authorised: isGranted, androidAlarmEnabled: alarms !== 'refused', obstacle }
  }

  onObstacleChange(handler: () => void): () => void {
    return this.surface.permission?.onObstacleChange(handler) ?? (() => undefined)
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

  /** The user presses one in the tray, or one that a push has shown. */
  press(id: string, pushed?: ServiceNotification): void {
    const notification = pushed ?? this.tray.get().displayed.find((entry) => entry.id === id)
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
    const nowDt = now()
    const { pending, handed } = this.tray.get()
    const isDue = ({ trigger }: PendingNotification) => trigger.timestamp <= Number(nowDt)
    const due = pending.filter(isDue).toSorted((a, b) => a.trigger.timestamp - b.trigger.timestamp)
    if (due.length > 0) {
      const later = pending.flatMap((entry) => (isDue(entry) ? again(entry, nowDt) : [entry]))
      this.tray.change({ pending: later }).catch(throwLater)
    }
    for (const entry of due) {
      const dueMs = lastDueMs(entry, nowDt)
      // what others recorded meanwhile may have called it off, which only the back end knows; if not, it has pushed it
      if (Number(nowDt) - dueMs > ASLEEP_MS && handed?.followed.includes(entry.notification.id)) continue
      this.display(entry.notification, dueMs).catch(throwLater)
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

/** A daily one at its next time; nothing for any other. */
function again(entry: PendingNotification, nowDt: Date): PendingNotification[] {
  if (!entry.daily) return []
  return [{ ...entry, trigger: { ...entry.trigger, timestamp: Number(setTimePartialAfter(nowDt, entry.daily)) } }]
}

/** A daily one may have come several times while the app was closed. */
function lastDueMs({ trigger, daily }: PendingNotification, nowDt: Date): number {
  if (!daily) return trigger.timestamp
  return Math.max(trigger.timestamp, Number(atTimeOfDay(setTimePartialAfter(nowDt, daily), daily, -1)))
}
