import { toSafeKey } from '../../src/util/dbKey'
import { normEmail } from '../../src/util/text'

/** The key under which invitations to this address lie; '' for an account without one. */
export const emailKeyOf = (email: string): string => toSafeKey(normEmail(email))
