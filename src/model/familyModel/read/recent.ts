/** What the family entered lately, so that editors can offer it again. */
import type { Track } from '~/commons/types'
import type { SqlFragment } from '~/model/sqlite/Sqlite'
import { stmt } from '~/model/sqlite/statement'
import { TrackSetType, type TrackSetTypeItem } from '~/track/setType'
import { assert } from '~/util/assert'
import { now } from '~/util/clock'
import { DAY } from '~/util/date'
import { type Dict, dict, isObject } from '~/util/value'
import { everyOwner, latestKeyWith } from './latest'
import { ChildReadModel, FamilyReadModel, oldestFirst, selectTrackz, type TrackStore } from './ReadModel'

const RECENT = 90 * DAY

const volumeFieldz = ['bottleBreastMilkVolume', 'bottleFormulaVolume', 'bottleVolume'] as const
type VolumeField = (typeof volumeFieldz)[number]
export type RecentFeedBottleVolumez = { [K in VolumeField | `${VolumeField}UnitKey`]: NonNullable<Track[K]> | null }

/** The latest volumes of a profile's bottles, each from the latest feed that has one. */
export class RecentFeedBottleVolumezModel extends ChildReadModel<RecentFeedBottleVolumez> {
  protected override async toValue(): Promise<RecentFeedBottleVolumez> {
    const latest = (hasVolume: SqlFragment) =>
      latestKeyWith(this.familyKey, this.childKey, ['FEED.BOTTLE', 'FEED.COMBO'], hasVolume)
    const trackz = await this.readTrackz(
      stmt`${selectTrackz} where key in (
      ${latest(stmt`hasFeedBottleVolume = 1`)}
      union ${latest(stmt`hasFeedBottleBreastMilkVolume = 1`)}
      union ${latest(stmt`hasFeedBottleFormulaVolume = 1`)})`,
      oldestFirst,
    )
    const recent: RecentFeedBottleVolumez = {
      bottleVolume: null,
      bottleVolumeUnitKey: null,
      bottleBreastMilkVolume: null,
      bottleBreastMilkVolumeUnitKey: null,
      bottleFormulaVolume: null,
      bottleFormulaVolumeUnitKey: null,
    }
    for (const track of trackz)
      for (const field of volumeFieldz) {
        const volume = track[field]
        if (!volume) continue
        const unitKey = track[`${field}UnitKey`] ?? null
        // a part stands in for the total that wasn't entered
        recent[field] = recent.bottleVolume = volume
        recent[`${field}UnitKey`] = recent.bottleVolumeUnitKey = unitKey
      }
    return recent
  }
}

/** The brand of formula that a profile got last, in a bottle or beside a breastfeed; none when that is long ago. */
export class LastFormulaNameModel extends ChildReadModel<string | null> {
  protected override async toValue(): Promise<string | null> {
    const isRecent = stmt`formulaName is not null and beginDt >= ${now().getTime() - RECENT}`
    const latest = latestKeyWith(this.familyKey, this.childKey, ['FEED.BOTTLE', 'FEED.COMBO'], isRecent)
    const { rows } = await this.dbSync.q<{
      formulaName: string
    }>`select formulaName from trackz where key in (${latest})`
    return rows[0]?.formulaName ?? null
  }
}

/** How a value was used, with what is kept beside it, e.g. a food's category. */
export interface RecentValue {
  lastDt: Date
  /** How many different things were kept beside it. */
  count: number
  foodCategoryKey?: string
  [extra: string]: unknown
}

/** The values of one set, such as foods, that the family used lately. */
export class RecentTrackSetValuezModel extends FamilyReadModel<Dict<RecentValue>> {
  readonly setKey: string
  readonly trackTypeKey: string
  readonly recentDuration: number | undefined

  constructor(dbSync: TrackStore, setKey: string, familyKey: string, userKey: string) {
    super(dbSync, familyKey, userKey)
    const setType: TrackSetTypeItem | undefined = TrackSetType.byKey[setKey]
    assert(setType, `invalid trackSetTypeKey '${setKey}'`)
    this.setKey = setKey
    this.trackTypeKey = setType.trackTypeKey
    this.recentDuration = setType.recentDuration
  }

  protected override async toValue(): Promise<Dict<RecentValue>> {
    const duration = this.recentDuration ?? RECENT
    const since = duration < 0 ? 0 : now().getTime() - duration
    const { rows } = await this.dbSync.q<{ value: string; extra: string | null; lastDt: number }>`
      select value, trackSetValuez.json as extra, max(beginDt) as lastDt, key
      from trackz cross join trackSetValuez on trackKey = key and setKey = ${this.setKey}
      where familyKey = ${this.familyKey} and ifnull(childKey, '') in ${everyOwner(this.familyKey)}
        and trackTypeKey = ${this.trackTypeKey} and beginDt >= ${since}
      group by value, trackSetValuez.json
      order by lastDt, key desc`
    const valuez = dict<RecentValue>()
    for (const { value, extra, lastDt } of rows)
      valuez[value] = {
        ...valuez[value],
        ...parseExtra(extra),
        lastDt: new Date(lastDt),
        count: (valuez[value]?.count ?? 0) + 1,
      }
    return valuez
  }
}

/** Names of formula, the latest first. */
export class RecentFormulaNamezModel extends FamilyReadModel<Dict<{ lastDt: Date }>> {
  readonly trackTypeKey = 'FEED.BOTTLE'

  protected override async toValue(): Promise<Dict<{ lastDt: Date }>> {
    const { rows } = await this.dbSync.q<{ formulaName: string; lastDt: number }>`
      select formulaName, max(beginDt) as lastDt from trackz
      where familyKey = ${this.familyKey} and ifnull(childKey, '') in ${everyOwner(this.familyKey)}
        and trackTypeKey = ${this.trackTypeKey} and beginDt >= ${now().getTime() - RECENT} and formulaName is not null
      group by formulaName order by lastDt desc`
    return dict(rows.map(({ formulaName, lastDt }) => [formulaName, { lastDt: new Date(lastDt) }] as const))
  }
}

function parseExtra(json: string | null): object {
  const extra: unknown = json === null ? null : JSON.parse(json)
  return isObject(extra) ? extra : {}
}
