import { tagError } from '~/client/crash'
import type { Database, ServiceError } from '~/platform'
import { safeKey } from '~/util/dbKey'
import { isEmpty } from '~/util/value'

export interface TrackInstream {
  database: Database
  familyKey: string
  userKey: string
  /** Record key → the stored record, or its deletion mark. */
  value: Record<string, Record<string, unknown>>
  operationz?: Record<string, unknown>
}

/** Where this user's changes wait for the back end. */
export const instreamPath = (familyKey: string, userKey: string): string =>
  `instreamz/familyz/${safeKey(familyKey)}/trackz/${safeKey(userKey)}`

/**
 * Puts a change into the outgoing queue and gives its key there. Doesn't wait for the back end: offline, the database keeps
 * the entry on the device until the connection is back.
 */
export function pushTrackInstream({ database, familyKey, userKey, value, operationz }: TrackInstream): string {
  const ref = database.ref(instreamPath(familyKey, userKey)).push()
  const instreamKey = ref.key ?? ''
  const hasOperationz = !isEmpty(operationz)
  ref.update(hasOperationz ? { value, operationz } : { value }).catch((error: ServiceError) => {
    const failed = error instanceof Error ? error : new Error(String(error))
    const { code: originalCode, message: originalMessage } = failed as ServiceError
    failed.name = 'pushTrackInstream.commitFailed'
    Object.assign(failed, {
      context: {
        familyKey,
        userKey,
        instreamKey,
        trackKeyz: Object.keys(value),
        hasOperationz,
        originalCode,
        originalMessage,
      },
    })
    tagError(failed, 'pushTrackInstream.commitFailed')
  })
  return instreamKey
}
