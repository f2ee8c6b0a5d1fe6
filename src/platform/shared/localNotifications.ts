import { setTimePartialAfter } from '~/commons/reminder/dayWindow'
import type { AlertSubject, ReminderPlan } from '~/commons/reminder/schedule'
import { throwLater } from '~/util/async'
import { now } from '~/util/clock'
import { beginOfDay, isSameDay, SECOND, type TimePartial, toTimePartial } from '~/util/date'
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
  /** When it was set, or last came. */
  sinceMs?: number
}
interface DueNotification {
  notification: ServiceNotification
  dueMs: number
  subject?: AlertSubject
}
export interface TrayState {
  pending: readonly PendingNotification[]
  /** What came while this page was closed or asleep, and is shown unless others have called it off. */
  missed: readonly DueNotification[]
  displayed: readonly ServiceNotification[]
  badge: number
  muted?: boolean
  plans: readonly ReminderPlan[]
  /** Where the back end pushes to, and the notifications that it keeps in line with the records. */
  handed: { endpoint: string; followed: readonly string[] } | null
}
export const emptyTray: TrayState = { pending: [], missed: [], displayed: [], badge: 0, plans: [], handed: null }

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
/** So long after its time, the back end has pushed what the page didn't ring itself. */
const PUSHED_MS = 5 * SECOND
/** Within so much time after it has woken, the app has opened and heard from the family's other devices. */
const NEWS_MS = 20 * SECOND

/** The phone's notification service: a stored schedule and the tray of what has been shown. */
export class LocalNotifications implements Notifications {
  private handlers: ((event: NotificationEvent) => void)[] = []
  private timer: ReturnType<typeof setTimeout> | undefined
  /** From when on the app knows what others did while this page was closed or asleep. */
  private newsMs = 0

  constructor(
    readonly tray: StoredState<TrayState>,
    private readonly outside: Outside,
    private readonly surface: NotificationSurface,
    /** The one whose press has opened the app. */
    private initial: ServiceNotification | null = null,
  ) {
    if (this.initial) this.remove(this.initial.id)
    surface.badge(tray.get().badge)
    this.showDue(PUSHED_MS)
  }

  onEvent(handler: (event: NotificationEvent) => void): void {
    this.handlers.push(handler)
  }

  async createChannel(): Promise<void> {}

  async createTrigger(notification: ServiceNotification, trigger: NotificationTrigger): Promise<void> {
    if (!Number.isFinite(trigger.timestamp)) throw new Error('a notification needs a valid time')
    const daily = trigger.repeat && { daily: toTimePartial(trigger.timestamp), sinceMs: Number(now()) }
    const pending = this.others('pending', notification.id)
    const missed = this.others('missed', notification.id)
    await this.tray.change({ pending: [...pending, { notification, trigger, ...daily }], missed })
    this.showDue()
  }

  async setPlans(plans: readonly ReminderPlan[]): Promise<void> {
    if (!isEqual(plans, this.tray.get().plans)) await this.tray.change({ plans })
  }

  async setMuted(muted: boolean): Promise<void> {
    const { muted: before = false, pending, missed } = this.tray.get()
    // most phones on which nobody is signed in have nothing to ring
    if (muted === before || (muted && pending.length + missed.length === 0)) return
    await this.tray.change({ muted })
    this.showDue()
  }

  async display(notification: ServiceNotification, dueMs?: number): Promise<void> {
    const stored = this.tray.change({ displayed: [...this.displayedWithout(notification.id), notification] })
    this.surface.show(notification, dueMs)
    await stored
  }

  async cancelTrigger(id: string): Promise<void> {
    this.showDue()
    await this.tray.change({ pending: this.others('pending', id) })
    this.planNext()
  }

  async cancelDisplayed(id: string): Promise<void> {
    this.showDue()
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

  /**
   * Shows what has fallen due, also while the app was closed or the device slept, as what is later than `asleepMs` tells. Whoever
   * cancels comes after that: by the clock it has rung, though its timer may be late.
   */
  showDue(asleepMs = ASLEEP_MS): void {
    clearTimeout(this.timer)
    if (this.tray.get().muted) return
    const nowDt = now()
    const nowMs = Number(nowDt)
    const before = this.tray.get()
    const { handed } = before
    const pending = before.pending.map((entry) => inThisZone(entry, nowDt))
    const isDue = ({ trigger }: PendingNotification) => trigger.timestamp <= nowMs
    const due = pending
      .filter(isDue)
      .toSorted((a, b) => a.trigger.timestamp - b.trigger.timestamp)
      .map((entry) => toDue(entry, nowDt))
      // what others recorded meanwhile may have called it off, which only the back end knows; if not, it has pushed it
      .filter(({ notification, dueMs }) => nowMs - dueMs <= ASLEEP_MS || !handed?.followed.includes(notification.id))
    const earlier = before.missed.filter(
      (entry) => !due.some((newer) => newer.notification.id === entry.notification.id),
    )
    // it has just woken, or the clock was set
    if (nowMs - this.newsMs > ASLEEP_MS || this.newsMs - nowMs > NEWS_MS) this.newsMs = nowMs + NEWS_MS
    // the app calls off the others itself, e.g. once it hears that their profile was deleted
    const isMissed = ({ dueMs, subject }: DueNotification) =>
      nowMs - dueMs > asleepMs && subject?.familyKey !== undefined
    const missed = nowMs < this.newsMs ? [...earlier, ...due.filter(isMissed)] : []
    const later = { pending: pending.flatMap((entry) => (isDue(entry) ? again(entry, nowDt) : [entry])), missed }
    if (!isEqual(later, { pending: before.pending, missed: before.missed })) this.tray.change(later).catch(throwLater)
    for (const entry of [...earlier, ...due])
      if (!missed.includes(entry)) this.display(entry.notification, entry.dueMs).catch(throwLater)
    this.planNext()
  }

  private planNext(): void {
    clearTimeout(this.timer)
    const { pending, missed } = this.tray.get()
    const next = Math.min(...pending.map(({ trigger }) => trigger.timestamp), ...(missed.length ? [this.newsMs] : []))
    if (next === Number.POSITIVE_INFINITY) return
    const timer = setTimeout(() => this.showDue(), Math.min(Math.max(next - now().getTime(), 0), LONGEST_DELAY))
    this.timer = timer
    // in Node a reminder for tomorrow must not keep a finished process alive
    if (typeof timer === 'object') timer.unref()
  }

  private remove(id: string): Promise<void> {
    this.surface.close(id)
    return this.tray.change({ displayed: this.displayedWithout(id), missed: this.others('missed', id) })
  }

  private emit(event: NotificationEvent): void {
    for (const handler of this.handlers) handler(event)
  }

  private others<K extends 'pending' | 'missed'>(list: K, id: string): TrayState[K][number][] {
    return this.tray.get()[list].filter(({ notification }) => notification.id !== id)
  }
  private displayedWithout = (id: string) => this.tray.get().displayed.filter((notification) => notification.id !== id)
}

/** A daily one at its next time; nothing for any other. */
function again(entry: PendingNotification, nowDt: Date): PendingNotification[] {
  return entry.daily ? [{ ...at(entry, setTimePartialAfter(nowDt, entry.daily)), sinceMs: Number(nowDt) }] : []
}

/**
 * A daily one keeps its time of day wherever the device goes. Where that time has passed today, it is due, unless the day had
 * one already.
 */
function inThisZone(entry: PendingNotification, nowDt: Date): PendingNotification {
  const { daily, sinceMs = nowDt, trigger } = entry
  if (!daily || Number(atTimeOfDay(new Date(trigger.timestamp), daily, 0)) === trigger.timestamp) return entry
  return at(entry, setTimePartialAfter(isSameDay(sinceMs, nowDt) ? nowDt : beginOfDay(nowDt), daily))
}

const at = (entry: PendingNotification, dt: Date): PendingNotification => ({
  ...entry,
  trigger: { ...entry.trigger, timestamp: Number(dt) },
})

/** A daily one may have come several times while the app was closed: that is its last time. */
function toDue({ notification, trigger, daily }: PendingNotification, nowDt: Date): DueNotification {
  const { subject, timestamp } = trigger
  const lastMs = daily ? Number(atTimeOfDay(setTimePartialAfter(nowDt, daily), daily, -1)) : timestamp
  return { notification, dueMs: Math.max(timestamp, lastMs), subject }
}
