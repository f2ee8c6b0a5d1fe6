/** Plans the reminders whose next time follows from the latest records, whenever those change. */
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import type { ReminderPlan } from '~/commons/reminder/schedule'
import type { Reminder } from '~/commons/reminder/types'
import type { ListedChild } from '~/model/childType'
import { FamilyModel } from '~/model/familyModel/FamilyModel'
import { TrackSummaryDayModel, TrackSummaryModel, type TrackSummaryValue } from '~/model/familyModel/read/summary'
import { reminderQueue } from '~/model/reminder/MultiNotificationHelper'
import { MultiNotificationHelper, type ReminderBridge, ReminderzModel } from '~/model/reminder/reminderzModel'
import { ReminderType } from '~/model/reminder/type'
import type { Connection } from '~/model/sqlite/Sqlite'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import { MultiSubModel } from '~/model/util'
import type { ModelEmitter } from '~/model/util/observable'
import type { Auth, Messaging } from '~/platform'
import { TrackGroup } from '~/track/TrackGroup'
import { createAsyncQueue } from '~/util/async'
import { now } from '~/util/clock'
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
type Owner = { [K in keyof Inputs]: () => ModelEmitter<Inputs[K]> }

interface PlannerBridge extends ReminderBridge {
  setReminderPlanz(planz: readonly ReminderPlan[]): Promise<void>
}

export class ReminderzSubModel extends MultiSubModel<Owner, Inputs, { nativeN10n: PlannerBridge }> {
  declare readonly nativeN10n: PlannerBridge

  constructor(userModel: Owner, opts: { nativeN10n: PlannerBridge }) {
    super(userModel, opts, {
      childz: (model) => model.childz(),
      childzTrackSummaryDayz: (model) => model.childzTrackSummaryDayz(),
      familyUserConfigz: (model) => model.familyUserConfigz(),
      reminderz: (model) => model.reminderz(),
    })
  }

  /** Not awaited by the records' change, but after whatever a save of a reminder still does. */
  protected override update(inputs: Inputs): Promise<void> {
    return reminderQueue.add(async () => {
      // as stored now: a reminder that was deleted in the meantime must not come back
      const reminderz = Object.values(await this.model.reminderz().get()).filter(isPlanned)
      const planz = toPlanz(reminderz, inputs.childz, (familyKey) => inputs.familyUserConfigz[familyKey])
      await schedule(this.nativeN10n, reminderz, planz, (childKey) => inputs.childzTrackSummaryDayz[childKey])
      await this.nativeN10n.setReminderPlanz(planz)
    })
  }

  /** Without `clear` the reminders go on: the back end plans them while the app is closed. */
  override async close(clear?: boolean): Promise<void> {
    await super.close(clear)
    if (clear) await reminderQueue.add(() => this.nativeN10n.setReminderPlanz([]))
  }

  /** After a push message, without screens and without the tree database: plans what follows one family's records. */
  static background_update(
    familyKey: string,
    userKey: string,
    { conn, nativeN10n }: { conn: Connection; nativeN10n: ReminderBridge },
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
      const reminderz = Object.values(stored).filter((reminder) => isPlanned(reminder) && findChild(reminder, sorted))
      const planz = toPlanz(reminderz, sorted, () => familyUserConfig)
      await schedule(nativeN10n, reminderz, planz, (childKey) =>
        new TrackSummaryDayModel(family.familyTrackzDao, childKey, familyKey, userKey).get(),
      )
      log.debug(`${line}done`)
    })
  }
}

/** None for a reminder that is off, whose profile is gone, or whose activity the user has switched off for the profile. */
function toPlanz(
  reminderz: readonly Reminder[],
  childz: readonly ListedChild[],
  configOf: (familyKey: string) => Maybe<FamilyUserConfig>,
): ReminderPlan[] {
  return reminderz.flatMap((reminder) => {
    const [child, group] = [findChild(reminder, childz), groupOf(reminder)]
    if (!child || !group || reminder.disabled) return []
    const { familyKey, key: childKey, name } = child
    const on = FamilyUserConfigKeyz.from(configOf(familyKey), child)
    if (!on.trackGroupKeyz.includes(group.key)) return []
    const trackTypeKeyz = on.trackTypeKeyz.filter((key) => group.trackTypeKeyz.includes(key))
    return [{ reminder, familyKey, childKey, childName: name || reminder.childName || '', trackTypeKeyz }]
  })
}

/** Replaces the notifications of the reminders by what the plans give now. */
async function schedule(
  nativeN10n: ReminderBridge,
  reminderz: readonly Reminder[],
  planz: readonly ReminderPlan[],
  summaryOf: (childKey: string) => Maybe<TrackSummaryValue> | Promise<Maybe<TrackSummaryValue>>,
): Promise<void> {
  const nowDt = beginOfMinute(now())
  const batch = new MultiNotificationHelper(nativeN10n)
  for (const reminder of reminderz) batch.removeNotificationKeyzFor(reminder)
  for (const { reminder, childKey, childName: name, trackTypeKeyz } of planz) {
    const group = groupOf(reminder)
    const trackz = group ? TrackSummaryModel.getTrackz(await summaryOf(childKey), group.key, trackTypeKeyz) : []
    const stored = ReminderzModel.toDbObj(reminder) ?? {}
    batch.addNotificationz(
      ReminderType.of(reminder)?.toNextNotificationz?.(reminder, stored, trackz, { name }, nowDt) ?? [],
    )
  }
  await batch.applyAndClear()
}

const isPlanned = (reminder: Reminder) => ReminderType.of(reminder)?.supportsToNextNotificationz?.(reminder) ?? false
const groupOf = (reminder: Reminder) => TrackGroup.byKey[ReminderType.of(reminder)?.trackGroupKey ?? '']

/** Pumping belongs to no profile: its reminder follows the first baby. */
function findChild(reminder: Reminder, childz: readonly ListedChild[]): ListedChild | undefined {
  const type = ReminderType.of(reminder)
  if (type?.isOneForAllChildren) return childz.find(({ childTypeKey }) => childTypeKey === 'CHILD')
  const childKey = type?.getChildKey?.(reminder)
  return childz.find(({ key }) => key === childKey)
}
