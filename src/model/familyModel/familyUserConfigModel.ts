/** What a user records and sees of a family, and of each profile that differs. */
import type { TrackTypeKey } from '~/commons/types'
import {
  type ConfigKeyz,
  FamilyUserConfigKeyz,
  HiddenWarningConfig,
  TrackGroupConfig,
  type TrackGroupPairs,
  TrackTypeConfig,
  type TrackTypePairs,
} from '~/model/userConfigTrack'
import { LocalStorageModel, WithAttachToSource } from '~/model/util'
import { Model } from '~/model/util/observable'
import type { Database, DataSnapshot } from '~/platform'
import { assert } from '~/util/assert'
import { createAsyncQueue } from '~/util/async'
import { safeKey } from '~/util/dbKey'
import { type Dict, dict, isEmpty, isObject, mapValues } from '~/util/value'

/** Which kinds of bottle are offered; absent: offered. */
interface BottleTypes {
  FEED_BOTTLE_bottleTypeBreastMilk?: boolean
  FEED_BOTTLE_bottleTypeFormula?: boolean
}

/** The choices for one profile. */
export interface ChildUserConfig extends BottleTypes, ConfigKeyz {
  trackTypeConfig: TrackTypePairs
  trackGroupConfig: TrackGroupPairs
  ignoreHiddenWarningTrackTypeKeyz: readonly TrackTypeKey[]
  /** Profiles whose timers stay off the lock screen. */
  liveActivities: { optOut?: { [childKey: string]: boolean | null | undefined } | undefined } | null
}

export interface FamilyUserConfig extends ChildUserConfig {
  /** Profiles with choices of their own; the others follow the family's. */
  childz?: Dict<ChildUserConfig>
}

type Change<C> = { [K in keyof C]?: C[K] }
export type ChildUserConfigChange = Change<ChildUserConfig>
export type FamilyUserConfigChange = Change<Omit<FamilyUserConfig, 'childz'>> & {
  childz?: { readonly [childKey: string]: ChildUserConfigChange }
  /** The older form of `trackTypeConfig`. */
  track?: string
}

export class FamilyUserConfigModel extends Model<FamilyUserConfig> {
  static readonly fromDbObj = fromDbObj
  static readonly toDbObj = toDbObj

  private readonly queue = createAsyncQueue()

  constructor(database: Database, familyKey: string, userKey: string) {
    super(database.ref(`familyz/${safeKey(familyKey)}/userz/${safeKey(userKey)}`))
    this.dbQuery.keepSynced(true)
  }

  /** Fields that the configuration doesn't name stay as they are. */
  update(config: FamilyUserConfigChange): Promise<void> {
    return this.change(() => config)
  }

  async updateChildConfig(change: ChildUserConfigChange, childKey: string): Promise<void> {
    assertChildKey(childKey)
    await this.change((config) => withChildChange(config, childKey, change))
  }

  updateChildTrackTypeConfig(trackTypeConfig: TrackTypePairs, childKey: string): Promise<void> {
    return this.updateChildConfig({ trackTypeConfig }, childKey)
  }

  updateTrackTypeConfig(trackTypeConfig: TrackTypePairs): Promise<void> {
    return this.change((config) => ({ ...config, trackTypeConfig }))
  }

  async updateChildLiveActivityPreferences({ optOut }: { optOut: boolean }, childKey: string): Promise<void> {
    if (typeof childKey !== 'string' || typeof optOut !== 'boolean') return
    await this.change((config) => {
      const before = config.liveActivities?.optOut
      if (Boolean(before?.[childKey]) === optOut) return undefined
      return {
        ...config,
        liveActivities: { ...config.liveActivities, optOut: { ...before, [childKey]: optOut || null } },
      }
    })
  }

  /** Puts the type on, and its card first. */
  async enableChildTrackType(trackTypeKey: TrackTypeKey, childKey: string): Promise<void> {
    assertChildKey(childKey)
    assertTrackTypeKey(trackTypeKey)
    await this.change((config) => {
      const others = childTrackTypeConfig(config, childKey).filter(([key]) => key !== trackTypeKey)
      return withChildChange(config, childKey, { trackTypeConfig: [[trackTypeKey, true], ...others] })
    })
  }

  async getChildTrackTypeConfig(childKey: string): Promise<TrackTypePairs> {
    assertChildKey(childKey)
    return childTrackTypeConfig(await this.get(), childKey)
  }

  async getChildIgnoreHiddenWarningTrackTypeKeyz(childKey: string): Promise<readonly TrackTypeKey[]> {
    assertChildKey(childKey)
    return HiddenWarningConfig.from(await this.get(), childKey)
  }

  async ignoreChildHiddenWarningTrackType(trackTypeKey: TrackTypeKey, childKey: string): Promise<void> {
    assertChildKey(childKey)
    assertTrackTypeKey(trackTypeKey)
    await this.change((config) => {
      const before = HiddenWarningConfig.from(config, childKey)
      const after = HiddenWarningConfig.addTrackType(before, trackTypeKey)
      return after === before
        ? undefined
        : withChildChange(config, childKey, { ignoreHiddenWarningTrackTypeKeyz: after })
    })
  }

  protected override toValue(snapshot: DataSnapshot): FamilyUserConfig {
    return fromDbObj(snapshot.val())
  }

  /**
   * One change after the other, each from what the one before it left: whole lists are written, so the second of two quick
   * taps would undo the first. The next one starts once this one is in the local copy.
   */
  private async change(make: (config: FamilyUserConfig) => FamilyUserConfigChange | undefined): Promise<void> {
    const { written } = await this.queue.add(async () => {
      const change = make(fromDbObj(await this.dbh.get()))
      return { written: change && this.dbh.update(toDbObj(change)) }
    })
    await written
  }
}

/** The copy on this device, for work without screens. */
export class FamilyUserConfigModel_Background extends WithAttachToSource<FamilyUserConfig>(LocalStorageModel) {
  constructor(familyKey: string, userKey: string) {
    super(`familyUserConfig_background_${safeKey(userKey)}_${safeKey(familyKey)}`)
  }

  protected override rawVal(raw: string | null): FamilyUserConfig {
    return fromDbObj(raw === null ? null : JSON.parse(raw))
  }

  protected override valRaw(config: FamilyUserConfig | null | undefined): string | null {
    return config ? JSON.stringify(toDbObj(config)) : null
  }
}

/** With nothing stored, everything is on. */
function fromDbObj(stored: unknown): FamilyUserConfig {
  const config = childFromDbObj(stored)
  return isObject(stored) && isObject(stored.childz)
    ? { ...config, childz: mapValues(stored.childz, childFromDbObj) }
    : config
}

function childFromDbObj(stored: unknown): ChildUserConfig {
  const record = isObject(stored) ? stored : {}
  const trackTypeConfig = TrackTypeConfig.fromDbObj(record)
  return {
    trackTypeConfig,
    trackGroupConfig: TrackGroupConfig.fromTrackTypeConfig(trackTypeConfig),
    ...FamilyUserConfigKeyz.fromTrackTypeConfig(trackTypeConfig),
    ...bottleTypes(record),
    // a list comes back as an object when one of its first entries was deleted
    ignoreHiddenWarningTrackTypeKeyz: Object.values(record.ignoreHiddenWarningTrackTypeKeyz ?? {}),
    liveActivities: isObject(record.liveActivities) ? record.liveActivities : null,
  }
}

/** The stored fields to write. Those of the family that only older apps wrote are left alone. */
function toDbObj({ track, trackTypeConfig, liveActivities, childz }: FamilyUserConfigChange): Record<string, unknown> {
  const pairs = trackTypeConfig ?? (track ? TrackTypeConfig.fromUserConfigTrack(track) : undefined)
  const { optOut } = liveActivities ?? {}
  return {
    ...(pairs && TrackTypeConfig.toDbObj(pairs)),
    ...(!isEmpty(optOut) && { liveActivities: { optOut: { ...mapValues(optOut ?? {}, (out) => out || null) } } }),
    ...(!isEmpty(childz) && { childz: { ...mapValues(childz ?? {}, childToDbObj) } }),
  }
}

const childToDbObj = (config: ChildUserConfigChange) => ({
  ...TrackTypeConfig.toDbObj(config.trackTypeConfig),
  ...bottleTypes(config),
  ...(config.ignoreHiddenWarningTrackTypeKeyz?.length && {
    ignoreHiddenWarningTrackTypeKeyz: config.ignoreHiddenWarningTrackTypeKeyz,
  }),
})

/** Only those that are set: an absent field can't be written. */
function bottleTypes(record: { [K in keyof BottleTypes]?: unknown }): BottleTypes {
  const { FEED_BOTTLE_bottleTypeBreastMilk: breastMilk, FEED_BOTTLE_bottleTypeFormula: formula } = record
  return {
    ...(typeof breastMilk === 'boolean' && { FEED_BOTTLE_bottleTypeBreastMilk: breastMilk }),
    ...(typeof formula === 'boolean' && { FEED_BOTTLE_bottleTypeFormula: formula }),
  }
}

const childTrackTypeConfig = (config: FamilyUserConfig, childKey: string): TrackTypePairs =>
  config.childz?.[childKey]?.trackTypeConfig ?? config.trackTypeConfig

/**
 * A profile's first own choices start from the family's, which held until then. Started from nothing, one answer "Not now"
 * would switch every activity on.
 */
function withChildChange(
  config: FamilyUserConfig,
  childKey: string,
  change: ChildUserConfigChange,
): FamilyUserConfigChange {
  const before = config.childz?.[childKey] ?? { ...bottleTypes(config), trackTypeConfig: config.trackTypeConfig }
  const after = HiddenWarningConfig.fixIgnoreListInChildConfig<ChildUserConfigChange>({ ...before, ...change })
  return { ...config, childz: dict([...Object.entries(config.childz ?? {}), [childKey, after]]) }
}

const assertChildKey = (childKey: unknown) => assert(childKey, "'childKey' is required")
const assertTrackTypeKey = (trackTypeKey: unknown) => assert(trackTypeKey, "'trackTypeKey' is required")
