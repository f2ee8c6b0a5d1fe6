import type { Track, TrackTypeKey } from '~/commons/types'
import type { SqlFragment, TrackRow } from '~/model/sqlite/Sqlite'
import { stmt } from '~/model/sqlite/statement'
import { safeKey } from '~/util/dbKey'
import { sortBy, unique } from '~/util/list'
import { ChildReadModel, type TrackStore } from '../read/ReadModel'

/** A temperature without medicine is filed apart from the other medical entries. */
export type FiledTypeKey = TrackTypeKey | 'MEDICAL.TEMPERATURE'

export interface NextPrevTrack {
  nextTrack: Track | null
  prevTrack: Track | null
}

/**
 * The neighbours in time among the profile's records of one type and the similar one. A record that isn't stored yet, or no
 * record at all, comes after all others.
 */
export class NextPrevTrackModel extends ChildReadModel<NextPrevTrack> {
  readonly trackTypeKey: FiledTypeKey
  readonly trackKey: string | null
  readonly similarTrackType: TrackTypeKey | null

  constructor(
    dbSync: TrackStore,
    trackTypeKey: FiledTypeKey,
    trackKey: string | null | undefined,
    childKey: string,
    familyKey: string,
    userKey: string,
    similarTrackType?: TrackTypeKey | null,
  ) {
    super(dbSync, childKey, familyKey, userKey)
    this.trackTypeKey = trackTypeKey
    this.trackKey = trackKey ? safeKey(trackKey) : null
    this.similarTrackType = similarTrackType ?? null
  }

  protected override async toValue(dbSync: TrackStore): Promise<NextPrevTrack> {
    const typez = unique([this.trackTypeKey, this.similarTrackType ?? this.trackTypeKey])
    const lookups = typez.flatMap((type) =>
      [this.childKey, ''].flatMap((child) => [this.lookup('next', type, child), this.lookup('prev', type, child)]),
    )
    const [first, ...others] = lookups as [SqlFragment, ...SqlFragment[]]
    const union = others.reduce((all, lookup) => stmt`${all} union all ${lookup}`, first)
    const { rows } = await dbSync.q<TrackRow & { side: string }>`${union}`
    const inOrder = sortBy(rows, (row) => [row.beginDt, row.key])
    return {
      nextTrack: dbSync.rowToTrack(inOrder.find((row) => row.side === 'next')),
      prevTrack: dbSync.rowToTrack(inOrder.findLast((row) => row.side === 'prev')),
    }
  }

  /** One step in the index for each type and each owner (the profile, or the whole family). */
  private lookup(side: 'next' | 'prev', trackTypeKey: string, childKey: string): SqlFragment {
    const scope = stmt`familyKey = ${this.familyKey} and ifnull(childKey, '') = ${childKey} and trackTypeKey = ${trackTypeKey}`
    const beginDt = stmt`(select beginDt from trackz where key = ${this.trackKey})`
    return side === 'next'
      ? stmt`select * from (select *, 'next' as side from trackz
          where ${scope} and beginDt >= ${beginDt} and (beginDt, key) > (${beginDt}, ${this.trackKey})
          order by beginDt, key limit 1)`
      : stmt`select * from (select *, 'prev' as side from trackz
          where ${scope} and beginDt <= ifnull(${beginDt}, 9e15) and (beginDt, key) < (ifnull(${beginDt}, 9e15), ifnull(${this.trackKey}, ''))
          order by beginDt desc, key desc limit 1)`
  }
}
