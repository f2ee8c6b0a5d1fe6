import { named } from '~/client/log'
import type { TrackDbObj } from '~/commons/types'
import type { Database } from '~/platform'
import { pushTrackInstream } from './pushTrackInstream'

const log = named('model/familyModel/trackModel')

/** The local store, which keeps what isn't sent. */
interface UnsentStore {
  readonly familyKey: string
  readonly userKey: string
  unsent(): Promise<{ trackKey: string; value: TrackDbObj }[]>
  markSent(trackKey: string, value: TrackDbObj): void
}

/** Sends a change that the local store holds, which forgets that it was unsent once the queue would outlive the app. */
export function sendTrack(database: Database, dao: UnsentStore, trackKey: string, record: TrackDbObj): string {
  const { familyKey, userKey } = dao
  const instreamKey = pushTrackInstream({ database, familyKey, userKey, value: { [trackKey]: record } })
  database
    .saved()
    .then(() => dao.markSent(trackKey, record))
    .catch((error) => log.warn(`${trackKey} is sent again at the next start`, error))
  return instreamKey
}

/** After a start: what an earlier run stored and could no longer queue. A change that did get through changes nothing again. */
export async function resendUnsent(database: Database, dao: UnsentStore): Promise<void> {
  for (const { trackKey, value } of await dao.unsent()) sendTrack(database, dao, trackKey, value)
}
