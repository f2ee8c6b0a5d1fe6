import type { UidOf } from '../server/http/respond'
import { messageOf } from '../server/log'
import { Places, SendingPlaces } from '../server/reminder/Places'
import { GRACE_MS } from '../server/reminder/ringing'
import { reminderRoute } from '../server/reminder/route'
import { createKeys, WebPush } from '../server/reminder/WebPush'
import { toSyncKey } from '../server/store/records'
import type { PushedAlert } from '../src/commons/reminder/schedule'
import { wait } from '../src/util/async'
import { MINUTE, SECOND } from '../src/util/date'
import type { Commits } from './commits'
import type { Queue } from './queue'
import {
  type Due,
  endSubscription,
  familyKeyzOf,
  hashOf,
  nextAlert,
  renewPlans,
  type Sent,
  takeSchedule,
} from './schedules'

/** After this, a run begins no further push. One takes up to 15 s, and the next run begins with the next minute. */
const SENDING_MS = 45 * SECOND

/** Rings for devices on which the app is closed: takes their schedules, and pushes each minute what is due. */
export class Reminders {
  private readonly planning = new Places(20)
  private readonly sending = new SendingPlaces()
  private webPush: Promise<WebPush> | undefined

  constructor(
    private readonly commits: Commits,
    private readonly queue: Queue,
    private readonly uidOf: UidOf,
  ) {}

  readonly route = reminderRoute({
    uidOf: (token) => this.uidOf(token),
    inTurn: (_uid, work) => work(),
    allows: (uid) => this.commits.run(({ createLimit }) => createLimit('schedules', 120).allows(uid)),
    webPush: () => this.openWebPush(),
    take: (uid, schedule) => this.commits.run((...args) => takeSchedule(...args, uid, schedule)),
    end: async (endpoint) => {
      const id = hashOf(endpoint)
      const devices = this.commits.services.database.ref('scheduleOwnerz').orderByKey().startAt(id).endAt(`${id}~`)
      const ownerz: Record<string, string> = (await devices.get()).val() ?? {}
      await this.commits.run((_, store) => endSubscription(store, ownerz))
    },
  })

  /** Settles when all that is due has been tried, or is left to the next run. */
  async sendDue(): Promise<void> {
    const { commits } = this
    const { clock, database, log } = commits.services
    const endMs = clock() + SENDING_MS
    // reminders are for whole minutes, with which this begins
    const pastMs = (await commits.now()) % MINUTE
    if (pastMs < GRACE_MS) await wait(GRACE_MS - pastMs)
    const changed = Object.keys((await database.ref('unplannedz').get()).val() ?? {})
    const plan = (familyKey: string) =>
      commits
        .run((...args) => renewPlans(...args, familyKey))
        .catch((error: unknown) => {
          log('planning reminders failed', { message: messageOf(error) })
          // what can't be read would hold up the family's reminders for ever
          return database.ref(`unplannedz/${familyKey}`).remove()
        })
    await Promise.all(changed.map((familyKey) => this.planning.within('', () => plan(familyKey))))
    const byTime = database.ref('schedulezByTime').orderByKey()
    const due = await byTime.endAt(`${toSyncKey(await commits.now())}~`).get()
    const send = ([key, device]: [string, Due]) =>
      // tried again with the next minute
      this.sendAll(key, device, () => clock() >= endMs).catch((error: unknown) =>
        log('reminder failed', { message: messageOf(error) }),
      )
    await Promise.all(Object.entries<Due>(due.val() ?? {}).map(send))
  }

  /** One after the other, each in a place of its own: whoever has many lets others in between. */
  private async sendAll(key: string, due: Due, isLate: () => boolean): Promise<void> {
    const webPush = await this.openWebPush()
    // what a device was told is saved counts, also while it waits to be taken in
    const familyKeyz = await this.planning.within('', () => this.commits.run((_, store) => familyKeyzOf(store, due)))
    await Promise.all(familyKeyz.map((familyKey) => this.queue.takeIn(familyKey)))
    let sent: Sent | undefined
    const sendNext = async (): Promise<Sent | undefined> => {
      const isLast = isLate()
      if (isLast && !sent) return undefined
      const next = await this.commits.run((family, store) => {
        store.tree.update({ [`schedulezByTime/${key}`]: null })
        return nextAlert(family, store, due, sent, isLast)
      })
      if (!next) return undefined
      const { alert, device, keepMs, subscription } = next
      const pushed: PushedAlert = { device, dueMs: alert.dueMs, notification: alert.notification }
      return { alert, outcome: await webPush.send(subscription, pushed, keepMs) }
    }
    do sent = await this.sending.within(due.owner, due.service, sendNext)
    while (sent)
  }

  /** Its key is that of the first instance that needed one. */
  private openWebPush(): Promise<WebPush> {
    const { database, log, webPush } = this.commits.services
    const open = async () => {
      const { snapshot } = await database
        .ref('webPushKey')
        .transaction((known) => known ?? createKeys(), undefined, false)
      return new WebPush(snapshot.val(), log, `https://${process.env.GCLOUD_PROJECT}.web.app`, webPush)
    }
    this.webPush ??= open().catch((error: unknown) => {
      this.webPush = undefined
      throw error
    })
    return this.webPush
  }
}
