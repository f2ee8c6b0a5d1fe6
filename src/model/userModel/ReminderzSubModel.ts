/** Plans the reminders whose next time follows from the latest records, whenever those change. */
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import { nextAlertKey } from '~/commons/reminder/next'
import type { ReminderPlan } from '~/commons/reminder/schedule'
import type { Reminder } from '~/commons/reminder/types'
import type { ListedChild } from '~/model/childType'
import { FamilyModel } from '~/model/familyModel/FamilyModel'
import { TrackSummaryDayModel, type TrackSummaryValue } from '~/model/familyModel/read/summary'
import { reminderQueue } from '~/model/reminder/MultiNotificationHelper'
import { followProfile, isOfFamily, isUnanswered, toPlan, trackzOf } from '~/model/reminder/plan'
import { MultiNotificationHelper, type ReminderBridge, ReminderzModel } from '~/model/reminder/reminderzModel'
import { ReminderType } from '~/model/reminder/type'
import type { Connection } from '~/model/sqlite/Sqlite'
import { MultiSubModel } from '~/model/util'
import type { AppState } from '~/model/util/appState'
import * as appState from '~/model/util/appState'
import type { ModelEmitter } from '~/model/util/observable'
import type { Auth, Messaging } from '~/platform'
import { createAsyncQueue } from '~/util/async'
import { now, timeZone } from '~/util/clock'
import { beginOfMinute } from '~/util/date'
import { sortBy } from '~/util/list'
import type { Maybe } from '~/util/maybe'
import type { Dict } from '~/util/value'
import type { FamilyUserConfig } from './mergedModelz'

const log = named('model/userModel/ReminderzSubModel')
const backgroundQueue = createAsyncQueue()

interface Inputs {
  childz: ListedChild[]
  childzTrackSummaryDayz: Dict<TrackSummaryValue | undefined>
  familyUserConfigz: Dict<FamilyUserConfig>
  reminderz: Dict<Reminder>
}
type Owner = { [K in Exclude<keyof Inputs, 'reminderz'>]: () => ModelEmitter<Inputs[K]> } & {
  reminderz: () => ReminderzModel
}

interface ScheduleBridge extends ReminderBridge {
  unscheduleReminderNotificationz(keyz: readonly string[]): Promise<void>
  hideReminderNotificationz(keyz: readonly string[]): Promise<void>
}
interface PlannerBridge extends ScheduleBridge {
  setReminderPlanz(planz: readonly ReminderPlan[]): Promise<void>
}

export class ReminderzSubModel extends MultiSubModel<Owner, Inputs, { nativeN10n: PlannerBridge }> {
  declare readonly nativeN10n: PlannerBridge
  /** For which the reminders are planned. */
  private zone = ''

  constructor(userModel: Owner, opts: { nativeN10n: PlannerBridge }) {
    super(userModel, opts, {
      childz: (model) => model.childz(),
      childzTrackSummaryDayz: (model) => model.childzTrackSummaryDayz(),
      familyUserConfigz: (model) => model.familyUserConfigz(),
      reminderz: (model) => model.reminderz(),
    })
  }

  override async open(): Promise<void> {
    await super.open()
    appState.on('change', this.handleAppState)
  }

  /** Not awaited by the records' change, but after whatever a save of a reminder still does. */
  protected override async update({ childz, childzTrackSummaryDayz, familyUserConfigz }: Inputs): Promise<void> {
    this.zone = timeZone()
    const configOf = (familyKey: string) => familyUserConfigz[familyKey]
    const summaryOf = (childKey: string) => childzTrackSummaryDayz[childKey]
    const reminderzModel = this.model.reminderz()
    const followed = reminderzModel.renew((reminder) => followProfile(reminder, childz, configOf))
    const planned = reminderQueue.add(async () => {
      // as stored now: a reminder that was deleted in the meantime must not come back
      const reminderz = Object.values(await reminderzModel.get()).filter(isPlanned)
      const planz = toPlanz(reminderz, childz, configOf, summaryOf)
      // first: should the app be closed in between, the back end must know that what is scheduled follows records
      await this.nativeN10n.setReminderPlanz(planz)
      await schedule(this.nativeN10n, reminderz, planz, summaryOf)
    })
    await Promise.all([followed, planned])
  }

  /** Without `clear` the reminders go on: the back end plans them while the app is closed. */
  override async close(clear?: boolean): Promise<void> {
    appState.off('change', this.handleAppState)
    await super.close(clear)
    if (clear) await reminderQueue.add(() => this.nativeN10n.setReminderPlanz([]))
  }

  /** Day and night are elsewhere once the device has travelled. */
  private readonly handleAppState = (state: AppState): void => {
    if (state === 'foreground' && this.zone !== timeZone()) void this.updateAgain()
  }

  /** After a push message, without screens and without the tree database: plans what follows one family's records. */
  static background_update(
    familyKey: string,
    userKey: string,
    { conn, nativeN10n }: { conn: Connection; nativeN10n: ScheduleBridge },
  ): Promise<void> {
    return backgroundQueue.add(async () => {
      const line = `background_update(${familyKey}, ${userKey})...`
      log.debug(line)
      const family = await FamilyModel.open({} as Auth, conn, firebase.database, familyKey, {} as Messaging, userKey, {
        background: true,
      })
      const [childz, familyUserConfig, stored] = await Promise.all([
        family.familyChildz_background().get(),
        family.familyUserConfig_background().get(),
        new ReminderzModel(userKey).get(),
        family.sync(),
      ])
      const sorted = sortBy(childz ?? [], ({ name, key }) => [name, key])
      // those of other families stay as they are
      const configOf = () => familyUserConfig
      const reminderz = Object.values(stored).filter(
        (reminder) => isPlanned(reminder) && isOfFamily(reminder, sorted, configOf),
      )
      // all babies of one family share its pumping
      const planz = toPlanz(reminderz, sorted, configOf, () => null)
      await schedule(nativeN10n, reminderz, planz, (childKey) =>
        new TrackSummaryDayModel(family.familyTrackzDao, childKey, familyKey, userKey).get(),
      )
      log.debug(`${line}done`)
    })
  }
}

const toPlanz = (
  reminderz: readonly Reminder[],
  childz: readonly ListedChild[],
  configOf: (familyKey: string) => Maybe<FamilyUserConfig>,
  dayOf: (childKey: string) => Maybe<TrackSummaryValue>,
): ReminderPlan[] => reminderz.flatMap((reminder) => toPlan(reminder, childz, configOf, dayOf) ?? [])

/** Replaces what the reminders have scheduled by what the plans give now. What has rung stands until somebody has acted on it. */
async function schedule(
  nativeN10n: ScheduleBridge,
  reminderz: readonly Reminder[],
  planz: readonly ReminderPlan[],
  summaryOf: (childKey: string) => Maybe<TrackSummaryValue> | Promise<Maybe<TrackSummaryValue>>,
): Promise<void> {
  const dayz = await Promise.all(planz.map(({ childKey }) => summaryOf(childKey)))
  // from here on at once: what rang in between would be taken for one that somebody has acted on
  const nowDt = beginOfMinute(now())
  const batch = new MultiNotificationHelper({
    scheduleReminderNotification: nativeN10n.scheduleReminderNotification,
    cancelReminderNotificationz: nativeN10n.unscheduleReminderNotificationz,
  })
  for (const reminder of reminderz) batch.removeNotificationKeyzFor(reminder)
  const answered = new Set(reminderz)
  for (const [index, plan] of planz.entries()) {
    const { reminder, childName: name } = plan
    const trackz = trackzOf(plan, dayz[index])
    if (isUnanswered(reminder, trackz, nowDt)) answered.delete(reminder)
    const stored = ReminderzModel.toDbObj(reminder) ?? {}
    batch.addNotificationz(
      ReminderType.of(reminder)?.toNextNotificationz?.(reminder, stored, trackz, { name }, nowDt) ?? [],
    )
  }
  await Promise.all([
    nativeN10n.hideReminderNotificationz([...answered].flatMap((reminder) => nextAlertKey(reminder) ?? [])),
    batch.applyAndClear(),
  ])
}

const isPlanned = (reminder: Reminder) => ReminderType.of(reminder)?.supportsToNextNotificationz?.(reminder) ?? false
