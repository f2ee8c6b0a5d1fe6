import { toSafeKey } from '../../src/util/dbKey'
import { normEmail, normName } from '../../src/util/text'
import { isEmail } from '../account/accounts'
import type { User } from '../backend'
import { messageOf } from '../log'
import { CallError, type Family, requireMember, requireUser } from './context'
import { isMember } from './isMember'

export function createInvite(
  family: Family,
  user: User | null,
  familyKey: string,
  rawEmail: string,
  rawName: string,
): void {
  const { uid } = requireMember(family, familyKey, user)
  const { backend, accounts, mailer } = family
  const { tree } = backend
  const email = normEmail(rawEmail)
  const name = normName(rawName)
  if (!isEmail(email)) throw new CallError('invalid-argument', 'invalid email', { email: 'invalid' })
  if (name.length > 64) throw new CallError('invalid-argument', 'name too long', { name: 'maxlength' })
  if (tree.get(`familyz/${familyKey}/userSelfKey`) !== null)
    throw new CallError('failed-precondition', 'this family is only for its owner')
  const invited = accounts.findByEmail(email)
  if (invited && isMember(family, familyKey, invited.uid)) throw new CallError('already-exists', 'already a member')
  const emailKey = toSafeKey(email)
  backend.atomic(() =>
    tree.update({
      [`familyz/${familyKey}/familyInvitez/${emailKey}`]: {
        email,
        ...(name ? { name } : {}),
        userKey: uid,
        createDt: backend.now(),
      },
      [`familyInvitez/${emailKey}/${familyKey}`]: uid,
    }),
  )
  const from = tree.get(`userz/${uid}/_/name`)
  // the invitation stands without its mail: the invitee finds it when signing up
  mailer
    .send(email, 'invitation', { name, from: typeof from === 'string' ? from : '' })
    .catch((error: unknown) => backend.log('mail not sent', { kind: 'invitation', message: messageOf(error) }))
}

export function deleteInvite(family: Family, user: User | null, familyKey: string, emailKey: string): void {
  const { uid, email } = requireUser(user)
  if (!isMember(family, familyKey, uid) && emailKey !== toSafeKey(normEmail(email)))
    throw new CallError('permission-denied', 'neither a member nor the invited')
  removeInvite(family, familyKey, emailKey)
}

/** Tells somebody without an account whether an invitation waits for them. */
export function findInvite({ accounts, backend }: Family, rawEmail: string): boolean {
  const email = normEmail(rawEmail)
  if (!isEmail(email)) throw new CallError('invalid-argument', 'invalid email', { email: 'invalid' })
  if (accounts.findByEmail(email))
    throw new CallError('invalid-argument', 'this address has an account', { email: 'accountExists' })
  return backend.tree.keys(`familyInvitez/${toSafeKey(email)}`).length > 0
}

/** The address comes from the token, never from the caller. */
export function joinFamily(family: Family, user: User | null, familyKey: string): void {
  const { uid, email } = requireUser(user)
  const { tree } = family.backend
  const emailKey = toSafeKey(normEmail(email))
  const invited = emailKey !== '' && tree.get(`familyInvitez/${emailKey}/${familyKey}`) !== null
  if (!invited && isMember(family, familyKey, uid)) return
  if (!invited || tree.get(`familyz/${familyKey}/userKey`) === null) throw new CallError('not-found', 'no invitation')
  family.backend.atomic(() => {
    tree.update({ [`familyz/${familyKey}/userKeyz/${uid}`]: true, [`userz/${uid}/familyKeyz/${familyKey}`]: true })
    removeInvite(family, familyKey, emailKey)
  })
}

function removeInvite({ backend }: Family, familyKey: string, emailKey: string): void {
  backend.atomic(() =>
    backend.tree.update({
      [`familyInvitez/${emailKey}/${familyKey}`]: null,
      [`familyz/${familyKey}/familyInvitez/${emailKey}`]: null,
    }),
  )
}
