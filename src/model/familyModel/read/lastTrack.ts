/** The latest record of each kind for every profile: running timers on the badge, widgets, the watch. */
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import { stmt } from '~/model/sqlite/statement'
import { ChildItemzModel, type ChildRef, type ChildzOwner, type ModelEmitter } from '~/model/util/observable'
import { type Dict, dict } from '~/util/value'
import { latestKeyzByType } from './latest'
import { ChildReadModel, selectTrackz, type TrackStore } from './ReadModel'
import type { TrackSummaryValue } from './summary'

/** The state of a companion device (the watch) that the last write from there brought. */
export interface VersionInfo {
  deviceKey: string | null
  version: number
}

/** Also by type and by group. */
export type ChildLastTrackz = {
  familyKey: string
  versionInfo: VersionInfo | null
  /** How far the family's records are in step with the back end. */
  prevSyncKey: string | null
} & { [K in TrackTypeKey | TrackGroupKey]?: Track }

export class ChildLastTrackzModel extends ChildReadModel<ChildLastTrackz> {
  protected override async toValue({ path, q }: TrackStore): Promise<ChildLastTrackz> {
    const { childKey, familyKey } = this
    const [trackz, syncz, versionz] = await Promise.all([
      this.readTrackz(stmt`${selectTrackz} where key in (${latestKeyzByType(familyKey, childKey)})`),
      q<{ syncKey: string | null }>`select syncKey from syncz where path = ${path}`,
      q<VersionInfo & object>`select deviceKey, version from versionz where key = 1`,
    ])
    const value: ChildLastTrackz = {
      familyKey,
      versionInfo: versionz.rows[0] ?? null,
      prevSyncKey: syncz.rows[0]?.syncKey ?? null,
    }
    for (const track of trackz) {
      value[track.trackTypeKey] ??= track
      value[track.trackGroupKey] ??= track
    }
    return value
  }
}

/** The signed-in user, as far as these models need them. */
interface Owner extends ChildzOwner {
  readonly userKey: string
  family(familyKey: string): Family | undefined
}
interface Family {
  readonly familyTrackzDao: TrackStore
  child(childKey: string): { trackSummaryDay(): ModelEmitter<TrackSummaryValue> }
}

function familyOf(owner: Owner, { familyKey }: ChildRef): Family {
  const family = owner.family(familyKey)
  if (!family) throw new Error(`no family '${familyKey}'`)
  return family
}

export interface ChildzLastTrackz {
  childzLastTrackz: Dict<ChildLastTrackz>
  /** Null when the profiles were read before and after another device took over. */
  versionInfo: VersionInfo | null
}

export class ChildzLastTrackzModel extends ChildItemzModel<ChildLastTrackz, ChildzLastTrackz, Owner> {
  protected override itemModel(childKey: string, child: ChildRef): ChildLastTrackzModel {
    return new ChildLastTrackzModel(
      familyOf(this.userModel, child).familyTrackzDao,
      childKey,
      child.familyKey,
      this.userModel.userKey,
    )
  }

  protected override toValue(itemz: readonly (readonly [string, ChildLastTrackz])[]): ChildzLastTrackz {
    return {
      childzLastTrackz: dict(itemz),
      versionInfo: commonVersion(itemz.map(([, { versionInfo }]) => versionInfo)),
    }
  }
}

export class ChildzTrackSummaryDayzModel extends ChildItemzModel<TrackSummaryValue, Dict<TrackSummaryValue>, Owner> {
  protected override itemModel(childKey: string, child: ChildRef): ModelEmitter<TrackSummaryValue> {
    return familyOf(this.userModel, child).child(childKey).trackSummaryDay()
  }

  protected override toValue(itemz: readonly (readonly [string, TrackSummaryValue])[]): Dict<TrackSummaryValue> {
    return dict(itemz)
  }
}

export function commonVersion(versionz: readonly (VersionInfo | null)[]): VersionInfo | null {
  const [first, ...others] = versionz.slice(Math.max(0, versionz.findIndex(Boolean)))
  if (!first || others.some((other) => other?.deviceKey !== first.deviceKey)) return null
  return { deviceKey: first.deviceKey, version: Math.max(first.version, ...others.map((other) => other?.version ?? 0)) }
}
