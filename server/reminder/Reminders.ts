import { setTimePartialAfter } from '../../src/commons/reminder/dayWindow'
import { nextAlertKey } from '../../src/commons/reminder/next'
import type { Alert, PushedAlert, Schedule } from '../../src/commons/reminder/schedule'
import { HOUR, MINUTE, SECOND } from '../../src/util/date'
import type { Value } from '../../src/util/treeValue'
import { clamp } from '../../src/util/value'
import type { Accounts } from '../account/accounts'
import type { Backend } from '../backend'
import { isMember } from '../family/access'
import type { RecordChange } from '../family/consume'
import { isRunning } from '../family/signals'
import { guard } from '../guard'
import { messageOf } from '../log'
import { Places } from './Places'
import { isDeleted, Planner } from './Planner'
import { type Device, ScheduleStore } from './ScheduleStore'
import type { WebPush } from './WebPush'

/** Later than this, an alert would only confuse. */
const SENSE_MS = HOUR
/** Devices that are sent to at the same time: a service that doesn't answer holds each place for a while. */
const PLACES_OF_ACCOUNT = 3
const PLACES_OF_SERVICE = 20

/** Rings for devices on which the app is closed: keeps their schedules in line with the records, and pushes what is due. */
export class Reminders {
  readonly store: ScheduleStore
  private readonly planner: Planner
  private readonly accountPlaces = new Places(PLACES_OF_ACCOUNT)
  private readonly servicePlaces = new Places(PLACES_OF_SERVICE)
  private readonly sending = new Map<number, Promise<void>>()
  private readonly ticker: NodeJS.Timeout
  private closed = false

  constructor(
    private readonly backend: Backend,
    private readonly accounts: Accounts,
    readonly webPush: WebPush,
  ) {
    this.store = new ScheduleStore(backend.sql)
    this.planner = new Planner(backend, this.store)
    // looking each second needs no care for a clock that is set or a machine that slept
    this.ticker = setInterval(
      guard(backend.log, 'reminders', () => this.startSending()),
      SECOND,
    ).unref()
  }

  /** Replaces the device's schedule. Gives the ids of the notifications that follow records here from now on. */
  take(uid: string, schedule: Schedule): string[] {
    const { backend, planner, store } = this
    const isOwn = ({ familyKey }: { familyKey?: string }) => !familyKey || isMember(backend.tree, familyKey, uid)
    return backend.atomic(() => {
      const device = store.startAnew(uid, schedule)
      const alerts = schedule.alerts.filter(isOwn)
      for (const alert of alerts) store.putAlert(device.id, alert)
      const followed = alerts.flatMap(({ notification, timerTrackKey }) => (timerTrackKey ? [notification.id] : []))
      for (const plan of schedule.plans.filter(isOwn)) {
        const key = nextAlertKey(plan.reminder)
        if (!key) continue
        store.putPlan(device.id, key, plan)
        followed.push(key)
        // the device may not have heard of the latest record yet
        backend.after(() => planner.renew(plan.familyKey))
      }
      return followed
    })
  }

  recordsChanged(changes: RecordChange[]): void {
    for (const { familyKey } of changes) this.planner.renew(familyKey)
  }

  /** Settles when all that is due has been tried. */
  async sendDue(): Promise<void> {
    await this.planner.settled()
    this.startSending()
    while (this.sending.size > 0) await Promise.all(this.sending.values())
  }

  async close(): Promise<void> {
    this.closed = true
    clearInterval(this.ticker)
    this.webPush.close()
    await Promise.all([this.planner.close(), ...this.sending.values()])
  }

  private startSending(): void {
    if (this.closed) return
    for (const id of this.store.dueDevices(this.backend.now())) {
      if (this.sending.has(id)) continue
      const sent = this.sendAll(id)
        // e.g. of the disk: tried again with the next second
        .catch((error: unknown) => this.backend.log('reminder failed', { message: messageOf(error) }))
        .finally(() => this.sending.delete(id))
      this.sending.set(id, sent)
    }
  }

  /** One after the other, each in a place of its own: whoever has many lets others in between. */
  private async sendAll(id: number): Promise<void> {
    const { accountPlaces, servicePlaces, store } = this
    const device = store.device(id)
    if (!device) return
    const service = new URL(device.subscription.endpoint).host
    const sendNext = () => this.sendNext(device)
    while (await accountPlaces.within(device.uid, () => servicePlaces.within(service, sendNext)));
  }

  /** False when there is nothing to send for now. */
  private async sendNext(device: Device): Promise<boolean> {
    const { backend, planner, store } = this
    const { id } = device
    const alert = this.closed ? undefined : store.due(id, backend.now())
    if (!alert || planner.isWaiting(alert.familyKey)) return false
    const { dueMs, notification } = alert
    if (isDeleted(backend, alert) || this.isTimerStopped(alert)) {
      store.removeAlert(id, notification.id)
      return true
    }
    const leftMs = dueMs + SENSE_MS - backend.now()
    if (leftMs <= 0 || this.accounts.find(device.uid)?.disabled) {
      this.finish(device, alert)
      return true
    }
    const pushed: PushedAlert = { device: device.device, dueMs, notification }
    const outcome = await this.webPush.send(device.subscription, pushed, leftMs)
    if (outcome === 'gone') store.removeSubscription(device.subscription.endpoint)
    // its other alerts wait as well, or each of them would hold a place for as long
    else if (outcome === 'down')
      store.postpone(id, backend.now() + clamp(backend.now() - dueMs, 10 * SECOND, 5 * MINUTE))
    // unless it was moved or taken back meanwhile
    else if (store.alert(id, notification.id)?.dueMs === dueMs) this.finish(device, alert)
    return true
  }

  private finish({ id, timeZone }: Device, alert: Alert): void {
    // days that the server has missed are passed over
    const afterDt = new Date(Math.max(alert.dueMs, this.backend.now() - SENSE_MS))
    if (!alert.daily) this.store.removeAlert(id, alert.notification.id)
    else this.store.putAlert(id, { ...alert, dueMs: setTimePartialAfter(afterDt, alert.daily, timeZone).getTime() })
  }

  /** A record that the server doesn't have is still on its way from the device. */
  private isTimerStopped({ familyKey, timerTrackKey }: Alert): boolean {
    const record = familyKey && timerTrackKey ? this.backend.records.get(familyKey, timerTrackKey) : undefined
    return record !== undefined && !isRunning(JSON.parse(record.json) as Value)
  }
}
