import { randomBytes } from 'node:crypto'
import { bearer, json, type Route, type UidOf } from '../server/http/respond'
import { IN_DATABASE } from '../src/commons/pushToken'
import { isValidKey } from '../src/util/dbKey'
import type { Commits } from './commits'
import { subscribe, unsubscribe } from './push'

/** Requests for a registration token and for topics. The tokens are secrets of their devices, so none needs to be kept. */
export function pushRoute(commits: Commits, uidOf: UidOf): Route {
  return async ({ http, method, path, query }) => {
    if (method === 'POST' && path === '/push/token')
      return json({ token: IN_DATABASE + randomBytes(24).toString('base64url') })
    const familyKey = /^\/push\/topic\/family\.([^/]+)$/.exec(path)?.[1]
    if (familyKey === undefined || (method !== 'PUT' && method !== 'DELETE')) return undefined
    const token = query.get('token') ?? ''
    // e.g. that of a server from which the family has moved here: the device asks for a new one
    if (!isValidKey(familyKey) || !/^~[\w-]{32}$/.test(token))
      return json({ error: { code: 404, message: 'unknown registration token' } }, 404)
    if (method === 'DELETE') {
      await commits.run((_, store) => unsubscribe(store, familyKey, (device) => device.token === token))
      return { status: 204 }
    }
    const uid = await uidOf(bearer(http))
    if (uid === undefined || !(await commits.run((_, store) => subscribe(store, familyKey, uid, token))))
      return json({ error: { code: 403, message: 'only members hear of a family' } }, 403)
    return { status: 204 }
  }
}
