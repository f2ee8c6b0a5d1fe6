import type { Track, TrackTypeKey } from '~/commons/types'
import type { TrackRow } from '~/model/sqlite/Sqlite'
import { beginOfMinute, MINUTE } from '~/util/date'
import { safeKey } from '~/util/dbKey'
import { ChildReadModel, type TrackStore } from '../read/ReadModel'

/** A sleep that somebody forgot to stop overlaps whatever sleep comes later; the editor then ends it there. */
const RUNNING_WITHOUT_END: readonly TrackTypeKey[] = ['SLEEP', 'PARENT_SLEEP']

/**
 * The latest other record of the type that shares some time with a span. Of one that has ended, a whole minute: people see no
 * seconds, so what ended at 12:46:15 leaves room for what is entered from 12:46.
 */
export class OverlapTrackModel extends ChildReadModel<Track | null> {
  readonly beginDt: Date
  readonly endDt: Date
  readonly trackTypeKey: TrackTypeKey
  readonly trackKey: string | null

  constructor(
    dbSync: TrackStore,
    beginDt: Date,
    endDt: Date,
    trackTypeKey: TrackTypeKey,
    trackKey: string | null | undefined,
    childKey: string,
    familyKey: string,
    userKey: string,
  ) {
    super(dbSync, childKey, familyKey, userKey)
    this.beginDt = beginDt
    this.endDt = endDt
    this.trackTypeKey = trackTypeKey
    this.trackKey = trackKey ? safeKey(trackKey) : null
  }

  protected override async toValue(dbSync: TrackStore): Promise<Track | null> {
    const { rows } = await dbSync.q<TrackRow>`select * from trackz
      where ${this.ofChild} and trackTypeKey = ${this.trackTypeKey}
        and key is not ${this.trackKey} and beginDt < ${this.endDt.getTime()}
        and ((beginDt < ${beginOfMinute(this.endDt).getTime()} and endDt >= ${beginOfMinute(this.beginDt).getTime() + MINUTE})
          or (endDt is null and ${RUNNING_WITHOUT_END.includes(this.trackTypeKey)}))
      order by beginDt desc, key desc limit 1`
    return dbSync.rowToTrack(rows[0])
  }
}
