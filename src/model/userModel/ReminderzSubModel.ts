/** Plans the reminders whose next time follows from the latest records, whenever those change. */
import { named } from '~/client/log'
import type { Reminder, ReminderNotification } from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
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
import type { Auth, Database, Messaging } from '~/platform'
import { TrackGroup } from '~/track/TrackGroup'
import { createAsyncQueue } from '~/util/async'
import { now } from '~/util/clock'
import { beginOfMinute } from '~/util/date'
import { sortBy } from '~/util/list'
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

interface PlanInput {
  child: ListedChild
  familyUserConfig: FamilyUserConfig | null | undefined
  reminder: Reminder
  trackSummaryDay: TrackSummaryValue | null | undefined
}

export class ReminderzSubModel extends MultiSubModel<Owner, Inputs, { nativeN10n: ReminderBridge }> {
  declare readonly nativeN10n: ReminderBridge

  constructor(userModel: Owner, opts: { nativeN10n: ReminderBridge }) {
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
      const nowDt = beginOfMinute(now())
      // as stored now: a reminder that was deleted in the meantime must not come back
      const reminderz = await this.model.reminderz().get()
      const batch = new MultiNotificationHelper(this.nativeN10n)
      const plannedz = Object.values(reminderz).filter(isPlanned)
      for (const reminder of plannedz) batch.removeNotificationKeyzFor(reminder)
      for (const reminder of plannedz) {
        const child = findChild(reminder, inputs.childz)
        if (!child) continue
        const familyUserConfig = inputs.familyUserConfigz[child.familyKey]
        const trackSummaryDay = inputs.childzTrackSummaryDayz[child.key]
        batch.addNotificationz(
          ReminderzSubModel.toNextNotificationz({ child, familyUserConfig, reminder, trackSummaryDay }, nowDt),
        )
      }
      await batch.applyAndClear()
    })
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
      const family = await FamilyModel.open({} as Auth, conn, {} as Database, familyKey, {} as Messaging, userKey, {
        background: true,
      })
      const [childz, familyUserConfig, reminderz] = await Promise.all([
        family.familyChildz_background().get(),
        family.familyUserConfig_background().get(),
        new ReminderzModel(userKey).get(),
        family.sync(),
      ])
      const nowDt = beginOfMinute(now())
      const sorted = sortBy(childz ?? [], ({ name, key }) => [name, key])
      const plans = Object.values(reminderz)
        .filter((reminder) => ReminderType.of(reminder)?.supportsToNextNotificationz?.(reminder))
        .flatMap((reminder) => {
          const child = findChild(reminder, sorted)
          return child ? [{ child, reminder }] : []
        })
      const dao = family.familyTrackzDao
      const summaries = new Map(
        await Promise.all(
          [...new Set(plans.map(({ child }) => child.key))].map(
            async (childKey) =>
              [childKey, await new TrackSummaryDayModel(dao, childKey, familyKey, userKey).get()] as const,
          ),
        ),
      )
      const batch = new MultiNotificationHelper(nativeN10n)
      for (const { reminder } of plans) batch.removeNotificationKeyzFor(reminder)
      for (const { child, reminder } of plans) {
        const trackSummaryDay = summaries.get(child.key)
        batch.addNotificationz(
          ReminderzSubModel.toNextNotificationz({ child, familyUserConfig, reminder, trackSummaryDay }, nowDt),
        )
      }
      await batch.applyAndClear()
      log.debug(`${line}done`)
    })
  }

  /** None for an activity that the user has switched off for the profile. */
  static toNextNotificationz(
    { child, familyUserConfig, reminder, trackSummaryDay }: PlanInput,
    nowDt: Date,
  ): ReminderNotification[] {
    const type = ReminderType.of(reminder)
    const group = TrackGroup.byKey[type?.trackGroupKey ?? '']
    if (!type?.toNextNotificationz || !group) return []
    const { trackGroupKeyz, trackTypeKeyz } = FamilyUserConfigKeyz.from(familyUserConfig, child)
    if (!trackGroupKeyz.includes(group.key)) return []
    const typeKeyz = trackTypeKeyz.filter((key) => group.trackTypeKeyz.includes(key))
    const trackz: readonly Track[] = TrackSummaryModel.getTrackz(trackSummaryDay, group.key, typeKeyz)
    return type.toNextNotificationz(reminder, ReminderzModel.toDbObj(reminder) ?? {}, trackz, child, nowDt)
  }
}

const isPlanned = (reminder: Reminder): boolean => {
  const type = ReminderType.of(reminder)
  return Boolean(type?.getChildKey && type.supportsToNextNotificationz?.(reminder))
}

/** Pumping belongs to no profile: its reminder follows the first baby. */
function findChild(reminder: Reminder, childz: readonly ListedChild[]): ListedChild | undefined {
  const type = ReminderType.of(reminder)
  if (type?.isOneForAllChildren) return childz.find(({ childTypeKey }) => childTypeKey === 'CHILD')
  const childKey = type?.getChildKey?.(reminder)
  return childz.find(({ key }) => key === childKey)
}
