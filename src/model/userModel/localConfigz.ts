/** What the user has set on this device. The screens own the keys within; here stand the ones that several of them share. */
import type { ChildTypeKey } from '~/commons/types'
import { LocalStorageMapModel, LocalStorageModel } from '~/model/util'
import { safeKey } from '~/util/dbKey'

export interface LocalConfig {
  /** The kind of profile whose tabs are shown. */
  childTypeKey?: ChildTypeKey
  dark?: boolean
  darkOverride?: boolean
  onboardingCompleted?: boolean
  compareBabyKey?: string
  /** The hint about comparing babies has been shown. */
  isCompareBabyHistoryHint?: boolean
  showParentTrackingHint?: boolean
  showBabyTrackingHint?: boolean
  [other: string]: unknown
}
export interface LocalActivityConfig {
  todaySummaryPeriodKey?: string
  [other: string]: unknown
}
export interface LocalHistoryConfig {
  historyFilter?: unknown
  trendTimePeriodKey?: string
  [other: string]: unknown
}
export interface LocalPregnancyConfig {
  allEntriesFilter?: unknown
  [other: string]: unknown
}
export type LocalWatchConfig = Record<string, unknown>

/** A map of the user's own under "<userKey>.<name>". */
const localMapModel = <M extends object>(name: string) =>
  class extends LocalStorageMapModel<M> {
    constructor(userKey: string) {
      super(`${safeKey(userKey)}.${name}`)
    }
  }

export class LocalConfigModel extends localMapModel<LocalConfig>('localConfig') {}
export class LocalActivityConfigModel extends localMapModel<LocalActivityConfig>('localActivityConfig') {}
export class LocalHistoryConfigModel extends localMapModel<LocalHistoryConfig>('localHistoryConfig') {}
export class LocalPregnancyConfigModel extends localMapModel<LocalPregnancyConfig>('localPregnancyConfig') {}
export class LocalWatchConfigModel extends localMapModel<LocalWatchConfig>('watch') {}
/** Installation → when the back end last learnt that it is in use. */
export class InstallationLastSeenIndexLocalModel extends localMapModel<Record<string, number>>(
  'installationLastSeenIndex',
) {}

/** The answer to the notification prompt as earlier versions kept it, once for the device. */
export class NotificationConfigModel extends LocalStorageModel<unknown> {
  constructor() {
    super('auth.notification')
  }
}
