import { EventEmitter } from '~/util/emitter'
import type { Firebase, ServiceError } from '../backend'
import { type Addresses, toAddresses, toProjectId, toSocketAddress } from './addresses'
import { createAuth } from './auth'
import { createCallable } from './callable'
import type { SocketClass } from './connection'
import { createFiles } from './files'
import { createMessaging } from './messaging'
import { createDatabase } from './reference'
import { createScheduleClient, type ScheduleClient } from './scheduleClient'
import { Disk, type TextStore } from './store'
import { TreeClient } from './treeClient'

export { browserStore, Disk, memoryStore, type TextStore } from './store'

export interface FirebaseOptions {
  /** Where our own server listens, e.g. "https://example.org". */
  url: string
  /** What this device keeps: the session, unsent writes, the local copy. */
  store: TextStore
  /** The addresses of hosted services that take the place of our server's. */
  addresses?: Partial<Addresses>
  apiKey?: string
  /** Where the system has none, e.g. in Node. */
  WebSocket?: SocketClass
  /** Decides whether a push message goes to the open app or to the background handler. */
  isForeground?: () => boolean
  /** Push messages and their topics wait for it. The server keeps what comes meanwhile. */
  beforeMessaging?: () => Promise<void>
  /** Told when the server refuses a write that nobody waits for any more. */
  onLostWrite?: (error: ServiceError, path: string) => void
  /** Told once for each record that the server doesn't take. It stays in this device's queue and is offered at each start. */
  onRefusedRecord?: (count: number) => void
}

/** The back end for the app, in the browser and in Node. */
export function createFirebase(
  options: FirebaseOptions,
): Firebase & { schedule: ScheduleClient; close(): Promise<void> } {
  const { store, WebSocket = globalThis.WebSocket, isForeground = isPageVisible } = options
  const at = toAddresses(options.url, options.addresses)
  const disk = new Disk(store)
  const auth = createAuth({
    accounts: `${at.accounts}/v1/accounts:`,
    tokens: `${at.tokens}/v1/token`,
    apiKey: options.apiKey || 'own',
    disk,
  })
  const news = new EventEmitter<{ wentBack: [] }>()
  const tree = new TreeClient({
    url: toSocketAddress(at.database),
    WebSocket,
    auth,
    disk,
    onLost: options.onLostWrite ?? (() => undefined),
    onRefused: options.onRefusedRecord ?? (() => undefined),
    onWentBack: () => news.emit('wentBack'),
  })
  const database = createDatabase(tree)
  const messaging = createMessaging({
    push: at.push,
    WebSocket,
    auth,
    database,
    disk,
    isForeground,
    before: options.beforeMessaging,
  })
  const stopWatching = watchPage(
    () => {
      tree.wake()
      messaging.wake()
    },
    () => tree.save(),
    () => tree.drop(),
  )
  let installation: Promise<string> | undefined
  return {
    options: { databaseURL: at.database, projectId: toProjectId(at.functions) },
    auth,
    database,
    callable: createCallable(`${at.functions}/`, auth),
    pagesUrl: at.pages,
    messaging,
    schedule: { ...createScheduleClient(at.push, auth), onWentBack: (handler) => news.on('wentBack', handler) },
    installations: { getId: () => (installation ??= installationId(disk)) },
    storage: createFiles(`${at.files}/o`, auth),
    async close() {
      stopWatching()
      tree.close()
      messaging.close()
      await disk.saved()
    },
  }
}

async function installationId(disk: Disk): Promise<string> {
  const [entry] = await disk.entries('installation')
  if (entry) return entry[1]
  const id = btoa(String.fromCharCode(...crypto.getRandomValues(new Uint8Array(16)))).replace(/\W/g, '-')
  disk.set('installation', id)
  await disk.saved()
  return id
}

const isPageVisible = () => typeof document !== 'undefined' && document.visibilityState === 'visible'

/** In a browser: tells when the network or the user is back, and when the page may be gone for good. */
function watchPage(back: () => void, leaving: () => void, offline: () => void): () => void {
  if (typeof document === 'undefined') return () => undefined
  const change = () => (isPageVisible() ? back() : leaving())
  const removers = [
    [window, 'online', back],
    [window, 'offline', offline],
    [window, 'focus', back],
    [window, 'pagehide', leaving],
    [document, 'visibilitychange', change],
  ] as const
  for (const [target, event, handler] of removers) target.addEventListener(event, handler)
  return () => {
    for (const [target, event, handler] of removers) target.removeEventListener(event, handler)
  }
}
