import type { IncomingMessage } from 'node:http'
import type { Schedule } from '../../src/commons/reminder/schedule'
import type { Awaitable } from '../../src/util/async'
import { isObject } from '../../src/util/value'
import { bearer, json, type Reply, type Route, readBody, type UidOf } from '../http/respond'
import { parseSchedule } from './parseSchedule'
import type { WebPush } from './WebPush'

/** Who keeps the schedules: at once on one server, in their time on the hosted services. */
interface Keeper {
  uidOf: UidOf
  /** Does a user's work when it is their turn. */
  inTurn<T>(uid: string, work: () => T): Awaitable<T>
  /** False when that user has asked too often. */
  allows(uid: string): Awaitable<boolean>
  webPush(): Awaitable<WebPush>
  take(uid: string, schedule: Schedule): Awaitable<string[]>
  end(endpoint: string): Awaitable<void>
}

/** The key that a browser subscribes with, and the handing in and ending of a device's schedule. */
export function reminderRoute(keeper: Keeper): Route {
  async function take(http: IncomingMessage): Promise<Reply> {
    const uid = await keeper.uidOf(bearer(http))
    if (uid === undefined) return refusal(401, 'sign in first')
    if (!(await keeper.allows(uid))) return refusal(429, 'too many requests')
    const body = await readBody(http, 400_000)
    const schedule = await keeper.inTurn(uid, () => parseSchedule(parse(body)))
    if (!schedule) return refusal(400, 'not a schedule, or too long a one')
    if (!(await keeper.webPush()).mayCall(schedule.subscription.endpoint))
      return refusal(400, 'the push address must be a public https address')
    // asked again: an account that was deleted meanwhile must not leave a schedule behind
    if ((await keeper.uidOf(bearer(http))) === undefined) return refusal(401, 'sign in first')
    return json({ followed: await keeper.take(uid, schedule) })
  }

  /** Comes after a log-out, so without an ID token: the push address is a secret of the device. */
  async function end(http: IncomingMessage): Promise<Reply> {
    const body = parse(await readBody(http, 4000))
    if (!isObject(body) || typeof body.endpoint !== 'string') return refusal(400, 'the push address is missing')
    await keeper.end(body.endpoint)
    return { status: 204 }
  }

  return async ({ http, method, path }) => {
    if (method === 'GET' && path === '/push/key') return json({ publicKey: (await keeper.webPush()).publicKey })
    if (method === 'POST' && path === '/push/schedule') return take(http)
    if (method === 'POST' && path === '/push/schedule/end') return end(http)
    return undefined
  }
}

const refusal = (code: number, message: string) => json({ error: { code, message } }, code)

function parse(body: Buffer): unknown {
  try {
    return JSON.parse(body.toString())
  } catch {
    return undefined
  }
}
