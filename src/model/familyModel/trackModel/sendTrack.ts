import { named } from '~/client/log'
import type { TrackDbObj } from '~/commons/types'
import type { Database } from '~/platform'
import type { FamilyTrackzDao } from '../familyTrackzDao/FamilyTrackzDao'
import { pushTrackInstream } from './pushTrackInstream'

const log = named('model/familyModel/trackModel')

/** Sends a change that the local store holds, which forgets that it was unsent once the queue would outlive the app. */
export function sendTrack(database: Database, dao: FamilyTrackzDao, trackKey: string, record: TrackDbObj): string {
  const { familyKey, userKey } = dao
  const instreamKey = pushTrackInstream({ database, familyKey, userKey, value: { [trackKey]: record } })
  database
    .saved()
    .then(() => dao.markSent(trackKey, record))
    .catch((error) => log.warn(`${trackKey} is sent again at the next start`, error))
  return instreamKey
}

/** After a start: what an earlier run stored and could no longer queue. A change that did get through changes nothing again. */
export async function resendUnsent(database: Database, dao: FamilyTrackzDao): Promise<void> {
  for (const { trackKey, value } of await dao.unsent()) sendTrack(database, dao, trackKey, value)
}
