import { isValidKey } from '../../src/util/dbKey'
import { isObject } from '../../src/util/value'
import type { Accounts } from '../account/accounts'
import type { User } from '../backend'
import { KB, MB } from '../budget'
import { bearer, json, type Reply, type Route, readBody } from '../http/respond'
import type { Pace } from '../pace'
import { isReport } from '../reports'
import { fromSyncKey, toSyncKey } from '../store/records'
import { deleteChild } from './childz'
import { CallError, type Caller, type Family, HTTP_STATUS, requireMember, requireUser } from './context'
import { createInvite, createInviteLimits, deleteInvite, findInvite, joinFamily } from './invites'
import { deleteUser, detachUser } from './members'

/** Some 300,000 records. The answer to a sync is made whole in memory. */
const MAX_SYNC_BYTES = 100 * MB
/** A batch of the stream is on its way for less: a device gives up a connection on which it hears nothing for that long. */
const LATE_MS = 60_000
/** Some 300 records, more than a family changes in a minute. */
const LATE_BYTES = 100 * KB

type Action = (args: Record<string, unknown>, caller: Caller) => unknown

/**
 * An answer that is written piece by piece, into memory that is taken once. As one text, the records of ten years would lie in
 * memory many times over.
 */
export class Written {
  private readonly bytes: Buffer
  private end = 0

  constructor(size: number) {
    this.bytes = Buffer.allocUnsafe(size)
  }

  add(text: string): void {
    this.end += this.bytes.write(text, this.end)
  }

  get body(): Buffer {
    return this.bytes.subarray(0, this.end)
  }
}

/** The actions of the one callable function. */
export function familyActions(family: Family): Record<string, Action> {
  const finds = family.createLimit('finds', 20)
  const inviteLimits = createInviteLimits(family)
  return {
    '/family/trackz/sync2'({ familyKey, prevSyncKey, startz }, { user }) {
      requireMember(family, key(familyKey), user)
      // the device finds out what is missing here, which takes all that is there
      const lostStart = Array.isArray(startz) && startz.find((start) => family.backend.isLostStart(start))
      const since = lostStart ? 0 : fromSyncKey(prevSyncKey)
      const { records, start } = family.backend
      const bytes = records.bytesSince(key(familyKey), since)
      if (bytes > MAX_SYNC_BYTES) throw new CallError('resource-exhausted', 'too many records for one answer')
      const startFields = JSON.stringify({ start, ...(lostStart ? { lostStart } : {}) }).slice(1, -1)
      const answer = new Written(bytes + startFields.length + 100)
      answer.add(`{"result":{${startFields},"trackz":{`)
      let last = 0
      for (const [trackKey, text, stamp] of records.changedSince(key(familyKey), since)) {
        answer.add(`${last ? ',' : ''}"${trackKey}":${text}`)
        last = stamp
      }
      const next = Math.max(since, settledStamp(family, key(familyKey)) ?? last)
      answer.add(`},"nextSyncKey":${JSON.stringify(next ? toSyncKey(next) : null)}}}`)
      return answer
    },
    '/family/childz/delete': ({ childKey, familyKey }, { user }) =>
      deleteChild(family, user, key(familyKey), key(childKey)),
    '/family/detachUser': ({ familyKey, userKey }, { user }) => detachUser(family, user, key(familyKey), key(userKey)),
    '/familyInvite/create': ({ email, familyKey, name }, caller) =>
      createInvite(family, inviteLimits, caller, key(familyKey), text(email), text(name ?? '')),
    '/familyInvite/delete': ({ familyInviteKey, familyKey }, { user }) =>
      deleteInvite(family, user, key(familyKey), key(familyInviteKey)),
    '/familyInvite/find'({ email }, { remote }) {
      // the answer tells who has an account, so nobody gets to ask for a long list of addresses
      if (!finds.allows(remote)) throw new CallError('resource-exhausted', 'too many requests')
      return findInvite(family, text(email))
    },
    '/familyInvite/join': ({ familyKey }, { user }) => joinFamily(family, user, key(familyKey)),
    '/user/report'({ lines }, { user }) {
      const { uid } = requireUser(user)
      if (!isReport(lines)) throw new CallError('invalid-argument', 'not a report, or too long a one')
      if (!family.reports.add(uid, lines)) throw new CallError('resource-exhausted', 'too many reports')
    },
    '/user/delete': (_, { user }) => deleteUser(family, requireUser(user).uid),
  }
}

/**
 * From where the next sync goes on when there were changes a moment ago: before them. A batch of the stream that is still on its
 * way may lay an older version over what this sync brings. If the connection ends before the newer one has followed, only a sync
 * that brings it once more puts that right.
 */
function settledStamp({ backend }: Family, familyKey: string): number | undefined {
  const [first] = backend.records.latest(familyKey, (backend.now() - LATE_MS) * 1000, LATE_BYTES)
  return first && first[2] - 1
}

/** The callable function over HTTP: /<project>/<region>/app. */
export function actionRoute(family: Family, accounts: Accounts, pace: Pace): Route {
  const actions = familyActions(family)
  return async (request) => {
    if (request.method !== 'POST' || !/^\/[^/]+\/[^/]+\/app(Dev)?$/.test(request.path)) return undefined
    try {
      const { action, ...args } = parse((await readBody(request.http, 1_000_000)).toString())
      const run = typeof action === 'string' && Object.hasOwn(actions, action) ? actions[action] : undefined
      if (!run) throw new CallError('unimplemented', 'unknown action')
      const caller = () => ({ user: callerOf(accounts, bearer(request.http)), remote: request.remote })
      // asked again when it is their turn, by which time the account may be gone
      const result = await pace.inTurn(caller().user?.uid ?? request.remote, () => run(args, caller()))
      return result instanceof Written
        ? { status: 200, type: 'application/json; charset=utf-8', body: result.body }
        : json({ result: result ?? null })
    } catch (error) {
      if (error instanceof CallError) return refusal(error)
      throw error
    }
  }
}

const refusal = ({ code, message, details }: CallError): Reply =>
  json({ error: { status: code.toUpperCase().replaceAll('-', '_'), message, details } }, HTTP_STATUS[code])

function callerOf(accounts: Accounts, token: string | undefined): User | null {
  if (token === undefined) return null
  try {
    return accounts.check(token).user
  } catch {
    throw new CallError('unauthenticated', 'the token is not valid')
  }
}

function parse(body: string): Record<string, unknown> {
  try {
    const request: unknown = JSON.parse(body)
    if (isObject(request) && isObject(request.data)) return request.data
  } catch {
    // told below, like any other body that isn't a call
  }
  throw new CallError('invalid-argument', 'the body must be {"data": {…}}')
}

function key(value: unknown): string {
  if (!isValidKey(value) || value.length > 768) throw new CallError('invalid-argument', 'invalid key')
  return value
}

function text(value: unknown): string {
  if (typeof value !== 'string') throw new CallError('invalid-argument', 'a text is missing')
  return value
}
