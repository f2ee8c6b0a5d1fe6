/** What the home screen shows of a profile: the records since last night or morning, and the latest of each type before. */

import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import { stmt } from '~/model/sqlite/statement'
import { TrackType } from '~/track/TrackType'
import type { FieldInfo, TrackSummary } from '~/track/types'
import type { Maybe } from '~/util/maybe'
import { type Dict, dict } from '~/util/value'
import { TIMER_MAX_MILLIS } from '../timer'
import { latestKeyWith, latestKeyzByType } from './latest'
import { ChildReadModel, selectTrackz, type TrackStore } from './ReadModel'
import { summaryMinDt } from './summaryMinDt'

interface Latest {
  last: Track | null
  /** The latest one that lies before the window. */
  prevLast?: Track | null
}
type GrowField = FieldInfo['key']

/** Of one group: its records in the window, newest first, and the latest of each type and of each measure. */
export type GroupSummary = { minDt: Date; trackz: Track[] } & { [K in TrackTypeKey | GrowField]?: Latest }
/** By group; a group without any record is absent. */
export type TrackSummaryValue = Dict<GroupSummary | undefined>

const growFieldz: readonly GrowField[] = (TrackType.byKey.GROW?.fieldInfoz ?? []).map(({ key }) => key)

export class TrackSummaryModel extends ChildReadModel<TrackSummaryValue> {
  /** The latest of several types; of two at the same instant, that of the type named first. */
  static readonly getFirstTrack = latestOf('last')
  /** The same among those from before the window. */
  static readonly getPrevLastTrack = latestOf('prevLast')

  static getTrackz(
    summary: Maybe<TrackSummary>,
    groupKey: TrackGroupKey,
    typeKeyz: readonly string[],
  ): readonly Track[] {
    return groupOf(summary, groupKey)?.trackz.filter(({ trackTypeKey }) => typeKeyz.includes(trackTypeKey)) ?? []
  }
  static readonly minDt = summaryMinDt

  readonly minDt: Date | null

  constructor(dbSync: TrackStore, minDt: Date | null, childKey: string, familyKey: string, userKey: string) {
    super(dbSync, childKey, familyKey, userKey)
    this.minDt = minDt
  }

  protected getMinDt(): Date {
    return this.minDt ?? TrackSummaryModel.minDt()
  }

  protected override async toValue(): Promise<TrackSummaryValue> {
    const { childKey, familyKey } = this
    const minDt = this.getMinDt()
    // timers may have begun well before the window
    const reachDt = new Date(minDt.getTime() - TIMER_MAX_MILLIS)
    const latestMeasure = (field: GrowField) =>
      latestKeyWith(familyKey, childKey, ['GROW'], stmt`json ->> ${`${field}Num`} is not null`)
    const trackz = await this.readTrackz(stmt`${selectTrackz} where key in (
        select key from trackz where ${this.ofChild} and beginDt >= ${reachDt.getTime()}
        union ${latestKeyzByType(familyKey, childKey, reachDt)}
        ${growFieldz.reduce((all, field) => stmt`${all} union ${latestMeasure(field)}`, stmt``)})`)
    const summary: TrackSummaryValue = dict()
    for (const track of trackz) {
      const isInWindow = track.beginDt >= reachDt && Boolean(TrackType.byKey[track.trackTypeKey]?.inDt(track, minDt))
      merge(summary, track, isInWindow, minDt)
    }
    return summary
  }

  protected override debugDetailz(): string[] {
    return [String(this.minDt?.getTime() ?? 'day')]
  }
}

/** The same for whoever asks at any time: its window moves along by itself. */
export class TrackSummaryDayModel extends TrackSummaryModel {
  constructor(dbSync: TrackStore, childKey: string, familyKey: string, userKey: string) {
    super(dbSync, null, childKey, familyKey, userKey)
  }
}

/** Records come newest first, so whatever is already there is the latest. */
function merge(summary: TrackSummaryValue, track: Track, isInWindow: boolean, minDt: Date): void {
  const { trackGroupKey, trackTypeKey } = track
  summary[trackGroupKey] ??= { minDt: new Date(minDt), trackz: [] }
  const group = summary[trackGroupKey]
  group[trackTypeKey] ??= { last: track, prevLast: null }
  if (isInWindow) group.trackz.push(track)
  else group[trackTypeKey].prevLast ??= track
  if (trackTypeKey !== 'GROW') return
  for (const field of growFieldz) {
    group[field] ??= { last: null }
    if (track[field]) group[field].last ??= track
  }
}

/** Screens hand the summary around without knowing what is in it. */
const groupOf = (summary: Maybe<TrackSummary>, groupKey: TrackGroupKey) =>
  summary?.[groupKey] as GroupSummary | undefined

function latestOf(which: keyof Latest) {
  return (summary: Maybe<TrackSummary>, groupKey: TrackGroupKey, keyz: readonly string[]): Track | undefined => {
    const group = groupOf(summary, groupKey)
    let latest: Track | undefined
    for (const key of keyz) {
      const track = group?.[key as TrackTypeKey | GrowField]?.[which]
      if (track && (!latest || track.beginDt > latest.beginDt)) latest = track
    }
    return latest
  }
}
