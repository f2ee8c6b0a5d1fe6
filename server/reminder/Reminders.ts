import { setTimePartialAfter } from '../../src/commons/reminder/dayWindow'
import { nextAlertKey } from '../../src/commons/reminder/next'
import type { Alert, PushedAlert, Schedule } from '../../src/commons/reminder/schedule'
import { HOUR, MINUTE, SECOND } from '../../src/util/date'
import type { Value } from '../../src/util/treeValue'
import { clamp } from '../../src/util/value'
import type { Accounts } from '../account/accounts'
import type { Backend } from '../backend'
import type { RecordChange } from '../family/consume'
import { isMember } from '../family/isMember'
import { isRunning } from '../family/signals'
import { guard } from '../guard'
import { messageOf } from '../log'
import { plannedAlert } from './plannedAlert'
import { type Device, ScheduleStore } from './ScheduleStore'
import type { WebPush } from './WebPush'

/** Later than this, an alert would only confuse. */
const SENSE_MS = HOUR
/** Devices that are sent to at the same time. Each gets one push after the other, so a slow service holds up only its own. */
const MAX_SENDING = 50

/** Rings for devices on which the app is closed: keeps their schedules in line with the records, and pushes what is due. */
export class Reminders {
  readonly store: ScheduleStore
  private readonly sending = new Map<number, Promise<void>>()
  private readonly ticker: NodeJS.Timeout
  private closed = false

  constructor(
    private readonly backend: Backend,
    private readonly accounts: Accounts,
    readonly webPush: WebPush,
  ) {
    this.store = new ScheduleStore(backend.sql)
    // looking each second needs no care for a clock that is set or a machine that slept
    this.ticker = setInterval(
      guard(backend.log, 'reminders', () => this.sendDue()),
      SECOND,
    ).unref()
  }

  /** Replaces the device's schedule. Gives the ids of the notifications that follow records here from now on. */
  take(uid: string, schedule: Schedule): string[] {
    const { backend, store } = this
    const isOwn = ({ familyKey }: { familyKey?: string }) => !familyKey || isMember({ backend }, familyKey, uid)
    return backend.atomic(() => {
      const device = store.startAnew(uid, schedule)
      const alerts = schedule.alerts.filter(isOwn)
      for (const alert of alerts) store.putAlert(device.id, alert)
      const followed = alerts.flatMap(({ notification, timerTrackKey }) => (timerTrackKey ? [notification.id] : []))
      for (const plan of schedule.plans.filter(isOwn)) {
        const key = nextAlertKey(plan.reminder)
        if (!key) continue
        store.putPlan(device.id, key, plan)
        // the device may not have heard of the latest record yet
        this.planAnew(device, key)
        followed.push(key)
      }
      return followed
    })
  }

  recordsChanged(changes: RecordChange[]): void {
    for (const familyKey of new Set(changes.map((change) => change.familyKey)))
      for (const [id, key] of this.store.plansOf(familyKey)) {
        const device = this.store.device(id)
        if (device) this.planAnew(device, key)
      }
  }

  /** Settles when all that is due has been tried. */
  async sendDue(): Promise<void> {
    this.startSending()
    while (this.sending.size > 0) await Promise.all(this.sending.values())
  }

  async close(): Promise<void> {
    this.closed = true
    clearInterval(this.ticker)
    this.webPush.close()
    await Promise.all(this.sending.values())
  }

  private startSending(): void {
    if (this.closed) return
    for (const [id, key] of this.store.due(this.backend.now(), MAX_SENDING)) {
      if (this.sending.has(id) || this.sending.size >= MAX_SENDING) continue
      const sent = this.send(id, key)
        .then(() => {
          this.sending.delete(id)
          this.startSending()
        })
        .catch((error: unknown) => {
          // e.g. of the disk: tried again with the next second
          this.sending.delete(id)
          this.backend.log('reminder failed', { message: messageOf(error) })
        })
      this.sending.set(id, sent)
    }
  }

  private async send(id: number, key: string): Promise<void> {
    const { backend, store } = this
    const device = store.device(id)
    if (!device) return store.removeAlert(id, key)
    // a record may have been stored just before the server was killed
    this.planAnew(device, key)
    const alert = store.alert(id, key)
    if (!alert || alert.dueMs > backend.now()) return
    if (this.isTimerStopped(alert)) return store.removeAlert(id, key)
    const { dueMs, notification } = alert
    const leftMs = dueMs + SENSE_MS - backend.now()
    if (leftMs <= 0 || this.accounts.find(device.uid)?.disabled) return this.finish(device, alert)

    const pushed: PushedAlert = { device: device.device, dueMs, notification }
    const outcome = await this.webPush.send(device.subscription, pushed, leftMs)
    if (outcome === 'gone') return store.removeSubscription(device.subscription.endpoint)
    // moved or taken back meanwhile
    if (store.alert(id, key)?.dueMs !== dueMs) return
    if (outcome !== 'down') return this.finish(device, alert)
    store.putAlert(id, alert, backend.now() + clamp(backend.now() - dueMs, 10 * SECOND, 5 * MINUTE))
  }

  private finish({ id, timeZone }: Device, alert: Alert): void {
    // days that the server has missed are passed over
    const afterDt = new Date(Math.max(alert.dueMs, this.backend.now() - SENSE_MS))
    if (!alert.daily) this.store.removeAlert(id, alert.notification.id)
    else this.store.putAlert(id, { ...alert, dueMs: setTimePartialAfter(afterDt, alert.daily, timeZone).getTime() })
  }

  /** Does nothing for an alert without a plan. */
  private planAnew({ id, timeZone }: Device, key: string): void {
    const { backend, store } = this
    const plan = store.plan(id, key)
    if (!plan) return
    const planAt = (ms: number) => plannedAlert(backend, plan, timeZone, ms)
    const dueMs = store.alert(id, key)?.dueMs
    // the rules plan nothing for the past, but an alert that is due and still waits to be sent holds as long as its records do
    if (dueMs !== undefined && dueMs <= backend.now() && planAt(dueMs - MINUTE)?.dueMs === dueMs) return
    const next = planAt(backend.now())
    if (!next) store.removeAlert(id, key)
    else if (next.dueMs !== dueMs) store.putAlert(id, next)
  }

  /** A record that the server doesn't have is still on its way from the device. */
  private isTimerStopped({ familyKey, timerTrackKey }: Alert): boolean {
    const record = familyKey && timerTrackKey ? this.backend.records.get(familyKey, timerTrackKey) : undefined
    return record !== undefined && !isRunning(JSON.parse(record.json) as Value)
  }
}
