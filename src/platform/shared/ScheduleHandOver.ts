import { type Alert, MAX_ALERTS, MAX_PLANS, type WebPushSubscription } from '~/commons/reminder/schedule'
import { createAsyncQueue } from '~/util/async'
import { timeZone } from '~/util/clock'
import { MINUTE, SECOND } from '~/util/date'
import { retryPause } from '~/util/retryPause'
import type { Auth, ServiceError } from '../backend'
import type { ScheduleClient } from '../firebase/scheduleClient'
import type { TrayState } from './localNotifications'
import type { StoredState } from './store'

/** Long enough to gather the changes of one save, short enough to be done before the phone is locked. */
const GATHER_MS = 50

/** This device's address at a push service. */
export interface PushAddress {
  /** Nothing where the device can't or may not get pushes. */
  subscribe(publicKey: () => Promise<string>): Promise<WebPushSubscription | undefined>
  unsubscribe(): Promise<void>
}

interface Options {
  device: string
  tray: StoredState<TrayState>
  auth: Auth
  backEnd: ScheduleClient
  address: PushAddress
  onRefused(error: ServiceError): void
}

/** Keeps the back end told what is to ring on this device: a locked phone freezes the page and its timers. */
export class ScheduleHandOver {
  private readonly queue = createAsyncQueue()
  private readonly offs: (() => void)[]
  private timer: ReturnType<typeof setTimeout> | undefined
  /** Nothing until the stored session is read, null while nobody is signed in. */
  private userKey: string | null | undefined
  /** What the back end has, as text. */
  private told: string | undefined
  private subscription: WebPushSubscription | undefined
  private failures = 0
  private closed = false

  constructor(private readonly options: Options) {
    this.offs = [
      options.tray.subscribe(() => this.runIn(GATHER_MS)),
      options.backEnd.onWentBack(this.renew),
      options.auth.onAuthStateChanged((user) => {
        this.userKey = user?.uid ?? null
        this.renew()
      }),
    ]
  }

  /** Tells it again, for whenever the permission, the subscription or the network may have changed unnoticed. */
  readonly renew = (): void => {
    this.told = undefined
    this.subscription = undefined
    this.failures = 0
    this.runIn(0)
  }

  close(): void {
    this.closed = true
    clearTimeout(this.timer)
    for (const off of this.offs) off()
  }

  private runIn(ms: number): void {
    clearTimeout(this.timer)
    if (!this.closed) this.timer = setTimeout(() => this.queue.add(() => this.run()), ms)
  }

  private async run(): Promise<void> {
    if (this.userKey === undefined || this.closed) return
    try {
      await (this.userKey === null ? this.end() : this.handIn())
      this.failures = 0
    } catch (error) {
      const failure = error as ServiceError
      if (failure.code === 'schedule/refused') this.options.onRefused(failure)
      // offline is the usual case
      else this.runIn(retryPause(this.failures++, SECOND, MINUTE))
    }
  }

  private async handIn(): Promise<void> {
    const { address, backEnd, device, tray } = this.options
    const { pending, plans, handed } = tray.get()
    if (!handed && pending.length === 0 && plans.length === 0) return
    const content = { device, timeZone: timeZone(), alerts: toAlerts(pending), plans: plans.slice(0, MAX_PLANS) }
    const text = JSON.stringify(content)
    if (text === this.told) return
    this.subscription ??= await address.subscribe(backEnd.publicKey)
    const { subscription } = this
    if (!subscription) return this.end()
    const { endpoint } = subscription
    if (handed?.endpoint !== endpoint) {
      if (handed) await backEnd.end(handed.endpoint)
      // noted first: a log-out must end it although the answer was lost
      await tray.change({ handed: { endpoint, followed: [] } })
    }
    this.told = undefined
    const followed = await backEnd.handIn({ ...content, subscription })
    // the tray may be another tab's by now
    if (this.closed) return
    this.told = text
    await tray.change({ handed: { endpoint, followed } })
  }

  /** Either of the two is enough for silence, and the first needs no network. */
  private async end(): Promise<void> {
    const { address, backEnd, tray } = this.options
    const { handed } = tray.get()
    this.told = undefined
    this.subscription = undefined
    if (!handed) return
    await Promise.all([address.unsubscribe(), backEnd.end(handed.endpoint)])
    await tray.change({ handed: null })
  }
}

/** The soonest, should there be too many; the others follow as these ring. */
const toAlerts = (pending: TrayState['pending']): Alert[] =>
  pending
    .toSorted((a, b) => a.trigger.timestamp - b.trigger.timestamp)
    .slice(0, MAX_ALERTS)
    .map(({ notification: { id, title, body, data }, trigger, daily }) => ({
      notification: { id, title, body, data },
      dueMs: trigger.timestamp,
      daily,
      ...trigger.subject,
    }))
