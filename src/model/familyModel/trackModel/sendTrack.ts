import { named } from '~/client/log'
import type { TrackDbObj } from '~/commons/types'
import type { Database } from '~/platform'
import { pushTrackInstream } from './pushTrackInstream'

const log = named('model/familyModel/trackModel')

/** A change as the local store keeps it until it is sent. */
export interface Unsent {
  trackKey: string
  value: TrackDbObj
  /** The version that was changed. The back end lays only the difference over a newer one. */
  before?: TrackDbObj | undefined
}

/** The local store, which keeps what isn't sent. */
interface UnsentStore {
  readonly familyKey: string
  readonly userKey: string
  unsent(): Promise<Unsent[]>
  markSent(trackKey: string, value: TrackDbObj): void
}

/** The back end takes no write of more than 768 kB. A record that is so long, for whatever reason, counts whole. */
const MAX_LENGTH = 700_000

/** Sends a change that the local store holds, which forgets that it was unsent once the queue would outlive the app. */
export function sendTrack(database: Database, dao: UnsentStore, { trackKey, value, before }: Unsent): string {
  const { familyKey, userKey } = dao
  const isShort = before && JSON.stringify([value, before]).length < MAX_LENGTH
  const instreamKey = pushTrackInstream({
    database,
    familyKey,
    userKey,
    value: { [trackKey]: value },
    operationz: isShort ? { before: { [trackKey]: before } } : {},
  })
  database
    .saved()
    .then(() => dao.markSent(trackKey, value))
    .catch((error) => log.warn(`${trackKey} is sent again at the next start`, error))
  return instreamKey
}

/** After a start: what an earlier run stored and could no longer queue. A change that did get through changes nothing again. */
export async function resendUnsent(database: Database, dao: UnsentStore): Promise<void> {
  for (const unsent of await dao.unsent()) sendTrack(database, dao, unsent)
}
