import { pushKey } from '~/util/dbKey'
import { isBranch, type MaybeValue, sortedKeys, toPlain, valueAt } from '~/util/treeValue'
import type {
  Database,
  DatabaseQuery,
  DatabaseReference,
  DataSnapshot,
  ServiceError,
  SnapshotHandler,
} from '../backend'
import type { TreeClient } from './treeClient'
import { firstChildren, keysBelow, SERVER_TIMESTAMP, toPath } from './value'

/** The tree database as the app calls it. */
export function createDatabase(client: TreeClient): Database {
  return {
    ref: (path = '') => reference(client, toPath(path)),
    SERVER_TIMESTAMP,
    goOffline: () => client.setWanted(false),
    goOnline: () => client.setWanted(true),
    clearCache: (userKey, options) => client.clear(userKey, options),
    saved: () => client.saved(),
    serverRunzFrom: (first) => client.serverRunzFrom(first),
    unconfirmed: async (path) => (await client.unconfirmed(toPath(path))).map((data) => toPlain(data)),
  }
}

function reference(client: TreeClient, path: string): DatabaseReference {
  const end = path.lastIndexOf('/')
  const ref: DatabaseReference = {
    ...operations(client, path, undefined, () => ref),
    get ref() {
      return ref
    },
    key: path === '' ? null : path.slice(end + 1),
    get parent() {
      return path === '' ? null : reference(client, path.slice(0, Math.max(end, 0)))
    },
    child: (relative) => reference(client, toPath(`${path}/${relative}`)),
    push: () => reference(client, toPath(`${path}/${pushKey(client.serverTime)}`)),
    set: async (value) => {
      if (value === undefined) throw new Error(`nothing given to set at /${path}; null removes`)
      await client.write(path, false, value)
    },
    update: async (values) => client.write(path, true, values),
    save: (values) => client.writeKept(path, values),
    assumeEmpty: () => client.assumeEmpty(path),
    remove: async () => client.write(path, false, null),
    async transaction(step, applyLocally = true) {
      const { committed, value } = await client.transact(path, (current) => step(toPlain(current)), applyLocally)
      return { committed, snapshot: snapshot(ref, value) }
    },
    onDisconnect: () => ({
      remove: () => client.onDisconnect(path, true),
      cancel: () => client.onDisconnect(path, false),
    }),
  }
  return ref
}

const query = (
  client: TreeClient,
  path: string,
  limit: number | undefined,
  ref: () => DatabaseReference,
): DatabaseQuery => ({
  ...operations(client, path, limit, ref),
  ref: ref(),
})

function operations(
  client: TreeClient,
  path: string,
  limit: number | undefined,
  ref: () => DatabaseReference,
): Omit<DatabaseQuery, 'ref'> {
  return {
    on(event, handler: SnapshotHandler, onCancel?: (error: ServiceError) => void) {
      const tell = (at: string, value: MaybeValue) =>
        handler(snapshot(at === path ? ref() : reference(client, at), value))
      client.listen({ path, event, limit, handler, tell, cancel: onCancel })
      return handler
    },
    off(event, handler) {
      client.unlisten(
        path,
        (listener) =>
          (event === undefined || listener.event === event) &&
          (handler === undefined || listener.handler === handler) &&
          (limit === undefined || listener.limit === limit),
      )
    },
    async once() {
      const value = await client.read(path)
      return snapshot(ref(), limit === undefined ? value : firstChildren(value, limit))
    },
    // the only order that is kept
    orderByKey: () => query(client, path, limit, ref),
    /** Limits what is told; the whole node is loaded, since the app keeps it synced anyway. */
    limitToFirst: (count) => query(client, path, count, ref),
    keepSynced: (on) => client.keep(path, on),
  }
}

function snapshot(ref: DatabaseReference, value: MaybeValue): DataSnapshot {
  const child = (path: string) => snapshot(ref.child(path), valueAt(value, keysBelow(toPath(path), '')))
  return {
    key: ref.key,
    ref,
    val: () => toPlain(value),
    exists: () => value !== null,
    child,
    forEach: (fn) => sortedKeys(value).some((key) => fn(child(key)) === true),
    numChildren: () => (isBranch(value) ? Object.keys(value).length : 0),
  }
}
