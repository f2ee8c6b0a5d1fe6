import { IN_DATABASE, inboxOf } from '~/commons/pushToken'
import { createAsyncQueue } from '~/util/async'
import { retryPause, scattered } from '~/util/retryPause'
import type { Auth, Database, DatabaseReference, Messaging, RemoteMessage } from '../backend'
import type { Socket, SocketClass } from './connection'
import { serviceError } from './error'
import { callJson } from './http'
import type { Disk } from './store'

interface Options {
  /** The HTTP address; the WebSocket has the same one. */
  push: string
  WebSocket: SocketClass
  auth: Auth
  database: Database
  disk: Disk
  isForeground(): boolean
  /** Nothing is asked of the server until it has settled. */
  before?: () => Promise<void>
}
interface Registration {
  token: string
  topics: string[]
  /** Those that the server hasn't been told for this token yet. */
  owed?: string[]
}

const KEY = 'push/registration'
const MAX_DELAY = 60_000
/** The server no longer knows this device's token. */
const UNKNOWN_TOKEN = 4404

const backOff = (failures: number) => scattered(retryPause(failures, 1000, MAX_DELAY))

/** Messages of the back end to this device. They arrive while the page lives; what is missed comes at the next start. */
export function createMessaging({
  push,
  WebSocket,
  auth,
  database,
  disk,
  isForeground,
  before,
}: Options): Messaging & { wake(): void; close(): void } {
  const foreground = new Set<(message: RemoteMessage) => void>()
  const refreshes = new Set<(token: string) => void>()
  let background: ((message: RemoteMessage) => Promise<void>) | undefined
  let registering: Promise<Registration> | undefined
  let renewing: Promise<void> | undefined
  let socket: Socket | undefined
  let stopReading: (() => void) | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let failures = 0
  let topicTimer: ReturnType<typeof setTimeout> | undefined
  let closed = false
  // a family that one user leaves and the next one joins would otherwise go by whichever request comes last
  const inTurn = createAsyncQueue()

  const keep = (registration: Registration) => disk.set(KEY, JSON.stringify(registration))

  function register(): Promise<Registration> {
    registering ??= restoreOrCreate()
    registering.catch(() => {
      registering = undefined
    })
    return registering
  }

  async function restoreOrCreate(): Promise<Registration> {
    await before?.()
    const [entry] = await disk.entries(KEY)
    if (entry) return JSON.parse(entry[1]) as Registration
    const registration = { token: await createToken(), topics: [] }
    keep(registration)
    return registration
  }

  async function createToken(): Promise<string> {
    const answer = await callJson(`${push}/token`, { method: 'POST' })
    const token = (answer?.body as { token?: unknown } | null)?.token
    if (typeof token !== 'string') throw serviceError('messaging/unavailable', "the back end can't be reached")
    return token
  }

  async function setTopic(method: 'PUT' | 'DELETE', topic: string, mayRenew = true): Promise<void> {
    const registration = await register()
    if (method === 'DELETE') settle(registration, topic)
    const idToken = await auth.currentUser?.getIdToken()
    const address = `${push}/topic/${encodeURIComponent(topic)}?token=${encodeURIComponent(registration.token)}`
    const answer = await callJson(address, { method, headers: idToken ? { Authorization: `Bearer ${idToken}` } : {} })
    if (!answer) throw serviceError('messaging/unavailable', "the back end can't be reached")
    // the server forgets a token that wasn't used for long
    if (answer.status === 404 && mayRenew) {
      await renew(registration)
      return setTopic(method, topic, false)
    }
    if (answer.status < 300 || answer.status === 403) settle(registration, topic)
    if (answer.status >= 300)
      throw serviceError(
        `messaging/${answer.status === 403 ? 'permission-denied' : 'unknown'}`,
        `answer ${answer.status}`,
      )
    registration.topics = registration.topics.filter((item) => item !== topic)
    if (method === 'PUT') registration.topics.push(topic)
    keep(registration)
    connect()
  }

  function settle(registration: Registration, topic: string): void {
    registration.owed = registration.owed?.filter((item) => item !== topic)
    keep(registration)
  }

  /** Until the server has each of them or refuses it: a family whose topic is missing would stay silent for good. */
  async function renewTopics(registration: Registration, attempt = 0): Promise<void> {
    await Promise.allSettled((registration.owed ?? []).map((topic) => setTopic('PUT', topic, false)))
    clearTimeout(topicTimer)
    if (closed || !registration.owed?.length) return
    topicTimer = setTimeout(() => renewTopics(registration, attempt + 1), backOff(attempt))
  }

  async function connect(): Promise<void> {
    clearTimeout(timer)
    if (closed || socket || !(background || foreground.size)) return
    const registration = await register().catch(() => undefined)
    if (closed || socket) return
    if (!registration) return retry()
    if (registration.token.startsWith(IN_DATABASE)) return readInbox(registration.token)
    const opened = new WebSocket(`${push.replace(/^http/, 'ws')}?token=${encodeURIComponent(registration.token)}`)
    socket = opened
    opened.onopen = () => {
      failures = 0
      void renewTopics(registration)
    }
    opened.onmessage = async ({ data }) => {
      const { id, ...message } = JSON.parse(String(data)) as RemoteMessage & { id: number }
      await deliver(message)
      if (opened.readyState === opened.OPEN) opened.send(JSON.stringify({ ack: id }))
    }
    opened.onerror = () => undefined
    opened.onclose = async ({ code }) => {
      socket = undefined
      if (code === UNKNOWN_TOKEN) await renew(registration).catch(() => undefined)
      retry()
    }
  }

  /** Each user of the device has messages of their own. */
  function readInbox(token: string): void {
    let inbox: DatabaseReference | undefined
    stopReading ??= auth.onAuthStateChanged((user) => {
      inbox?.off()
      const own = user ? database.ref(inboxOf(user.uid, token)) : undefined
      inbox = own
      own?.on('value', (familyz) => {
        familyz.forEach((family) => {
          family.forEach(({ ref, val }) => {
            // taken away before it is followed: a later one that says the same would otherwise go with it, unheard
            ref.remove().then(
              () => deliver({ data: val() as RemoteMessage['data'] }),
              () => own.off(),
            )
          })
        })
      })
    })
  }

  function retry(): void {
    if (!closed) timer = setTimeout(connect, backOff(failures++))
  }

  /** Once for all who find the token unknown at the same moment. */
  function renew(registration: Registration): Promise<void> {
    renewing ??= replaceToken(registration).finally(() => {
      renewing = undefined
    })
    return renewing
  }

  async function replaceToken(registration: Registration): Promise<void> {
    registration.token = await createToken()
    registration.owed = [...registration.topics]
    keep(registration)
    for (const handler of refreshes) handler(registration.token)
    await renewTopics(registration)
  }

  async function deliver(message: RemoteMessage): Promise<void> {
    if (isForeground() || !background) for (const handler of foreground) handler(message)
    // a failure is the handler's to report; the same message again would fail again
    else await background(message).catch(() => undefined)
  }

  return {
    isDeviceRegisteredForRemoteMessages: true,
    setBackgroundMessageHandler(handler) {
      background = handler
      connect()
    },
    onMessage(handler) {
      foreground.add(handler)
      connect()
      return () => foreground.delete(handler)
    },
    onTokenRefresh(handler) {
      refreshes.add(handler)
      return () => refreshes.delete(handler)
    },
    getToken: async () => (await register()).token,
    // there is no such service for pages
    getAPNSToken: async () => null,
    subscribeToTopic: (topic) => inTurn.add(() => setTopic('PUT', topic)),
    unsubscribeFromTopic: (topic) => inTurn.add(() => setTopic('DELETE', topic)),
    wake() {
      failures = 0
      connect()
    },
    close() {
      closed = true
      clearTimeout(timer)
      clearTimeout(topicTimer)
      socket?.close()
      stopReading?.()
    },
  }
}
