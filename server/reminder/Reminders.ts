import type { Alert, PushedAlert, Schedule } from '../../src/commons/reminder/schedule'
import { SECOND } from '../../src/util/date'
import type { Accounts } from '../account/accounts'
import type { Backend } from '../backend'
import type { RecordChange } from '../family/consume'
import { guard } from '../guard'
import { messageOf } from '../log'
import type { Pace } from '../pace'
import { SendingPlaces } from './Places'
import { Planner } from './Planner'
import { following, isOver, leftMs, ownPart, retryMs } from './ringing'
import { type Device, ScheduleStore } from './ScheduleStore'
import type { WebPush } from './WebPush'

/** Rings for devices on which the app is closed: keeps their schedules in line with the records, and pushes what is due. */
export class Reminders {
  readonly store: ScheduleStore
  private readonly planner: Planner
  private readonly places = new SendingPlaces()
  private readonly sending = new Map<number, Promise<void>>()
  private readonly ticker: NodeJS.Timeout
  private closed = false

  constructor(
    private readonly backend: Backend,
    private readonly accounts: Accounts,
    readonly webPush: WebPush,
    private readonly pace: Pace,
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
    // it may have been deleted since it was asked who this is
    if (!this.accounts.find(uid)) return []
    return backend.atomic(() => {
      const device = store.startAnew(uid, schedule)
      const { alerts, plans, followed } = ownPart(backend, uid, schedule)
      for (const alert of alerts) store.putAlert(device.id, alert)
      for (const { key, plan } of plans) {
        store.putPlan(device.id, key, plan)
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
    const device = this.store.device(id)
    if (!device) return
    const { subscription, uid } = device
    while (await this.places.within(uid, new URL(subscription.endpoint).host, () => this.sendNext(device)));
  }

  /** False when there is nothing to send for now. */
  private async sendNext(device: Device): Promise<boolean> {
    const { backend, planner, store } = this
    const { id } = device
    const alert = this.closed ? undefined : store.due(id, backend.now())
    if (!alert || planner.isWaiting(alert.familyKey)) return false
    const { dueMs, notification } = alert
    if (isOver(backend, alert)) {
      store.removeAlert(id, notification.id)
      return true
    }
    const keepMs = leftMs(alert, backend.now())
    if (keepMs <= 0 || this.accounts.find(device.uid)?.disabled) {
      this.finish(device, alert)
      return true
    }
    const pushed: PushedAlert = { device: device.device, dueMs, notification }
    const outcome = await this.webPush.send(device.subscription, pushed, keepMs, (work) =>
      this.pace.inTurn(device.uid, work),
    )
    if (outcome === 'gone') store.removeSubscription(device.subscription.endpoint)
    // its other alerts wait as well, or each of them would hold a place for as long
    else if (outcome === 'down') store.postpone(id, retryMs(alert, backend.now()))
    // unless it was moved or taken back meanwhile
    else if (store.alert(id, notification.id)?.dueMs === dueMs) this.finish(device, alert)
    return true
  }

  private finish({ id, timeZone }: Device, alert: Alert): void {
    const next = following(alert, timeZone, this.backend.now())
    if (next) this.store.putAlert(id, next)
    else this.store.removeAlert(id, alert.notification.id)
  }
}
