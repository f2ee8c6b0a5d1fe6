import { now } from '~/util/clock'
import type { Auth, AuthUser, ServiceError } from '../backend'
import { Connection, type SocketClass } from './connection'
import { serviceError } from './error'
import { type Listener, Listeners } from './listeners'
import { LocalCopy, type Part } from './localCopy'
import type { Disk } from './store'
import { changesOf, type QueuedWrite, UserCopy } from './userCopy'
import { hashOf, type MaybeValue, toPath, toValue } from './value'

export interface TreeOptions {
  url: string
  WebSocket: SocketClass
  auth: Auth
  disk: Disk
  /** A write of an earlier session was refused: nobody else hears of it. */
  onLost(error: ServiceError, path: string): void
}

const MIN_DELAY = 500
const MAX_DELAY = 30_000
const STABLE_MS = 10_000
/** How long a read that has a local answer waits for a better one. */
const PATIENCE_MS = 3000
/** Before the end of the token, a new one is shown. */
const TOKEN_MARGIN_MS = 300_000

/**
 * Keeps the local copy and the server in step. Per connection: sign in, send what is unsent in order, then listen. Nothing is sent
 * before the server has accepted the token, since a write that it refuses is taken back.
 */
export class TreeClient {
  readonly listeners = new Listeners()
  private readonly info = new LocalCopy()
  private readonly kept = new Set<string>()
  /** Listens that the server hasn't answered yet. */
  private readonly starting = new Map<string, { hasData: boolean }>()
  private readonly copies = new Map<string, UserCopy>()
  private copy: UserCopy
  private user: AuthUser | null | undefined
  private lastUid = ''
  private url: string

  private connection: Connection | undefined
  private ready = false
  private readyAt = 0
  private waiting: (() => void)[] = []
  private wanted = true
  private newToken = false
  private failures = 0
  private timer: ReturnType<typeof setTimeout> | undefined
  private tokenTimer: ReturnType<typeof setTimeout> | undefined
  private readonly offAuth: () => void
  private restore: () => void = () => undefined
  private readonly restored = new Promise<void>((resolve) => {
    this.restore = resolve
  })

  constructor(private readonly options: TreeOptions) {
    this.url = options.url
    this.copy = new UserCopy(options.disk, '', this.kept)
    this.setInfo('connected', false)
    this.setInfo('serverTimeOffset', 0)
    this.offAuth = options.auth.onAuthStateChanged((user) => this.use(user))
  }

  get serverTime(): number {
    return now().getTime() + Number(this.info.part('.info/serverTimeOffset').server)
  }

  // listening

  listen(listener: Listener): void {
    const { path } = listener
    const first = !this.isWanted(path)
    this.listeners.add(listener)
    if (first) this.startListening(path)
    // the first event comes after `on` has returned, as callers expect of news
    queueMicrotask(() => this.listeners.update([this.copyOf(path).part(path)]))
  }

  unlisten(path: string, matches: (listener: Listener) => boolean): void {
    if (this.listeners.remove(path, matches).length && !this.isWanted(path)) this.stopListening(path)
  }

  keep(path: string, on: boolean): void {
    const before = this.isWanted(path)
    if (on) this.kept.add(path)
    else this.kept.delete(path)
    if (on && !before) this.startListening(path)
    if (!on && before && !this.isWanted(path)) this.stopListening(path)
  }

  private isWanted = (path: string) => this.listeners.has(path) || this.kept.has(path)
  private copyOf = (path: string): LocalCopy => (path.startsWith('.info/') ? this.info : this.copy)

  private startListening(path: string): void {
    const { copy, connection } = this
    if (!this.ready || !connection || path.startsWith('.info/')) return
    const shown = copy.part(path).server ?? null
    const request = { hasData: false }
    this.starting.set(path, request)
    connection.request('q', { p: `/${path}`, h: hashOf(shown) }, (status) => {
      if (this.starting.get(path) !== request) return
      this.starting.delete(path)
      if (status !== 'ok') return this.endListening(path, status)
      copy.part(path).live = true
      // it sent nothing because what we showed is what it has, whatever we thought of it since
      if (!request.hasData) this.listeners.update(copy.receive([[path, shown]]))
    })
  }

  private stopListening(path: string): void {
    this.starting.delete(path)
    const part = this.copy.parts.get(path)
    if (!part) return
    part.live = false
    if (this.copy.isPassing(path)) this.copy.forget(path)
    if (this.ready) this.connection?.request('n', { p: `/${path}` })
  }

  /** The server doesn't let us listen: its data go from this device too. */
  private endListening(path: string, status: string): void {
    this.copy.forget(path)
    // or a later listener would take it for granted
    this.kept.delete(path)
    for (const { cancel } of this.listeners.remove(path, () => true)) cancel?.(databaseError(status, path))
  }

  // reading

  /** The server's value while connected, else the local copy; where there is none, it waits for the connection. */
  async read(path: string): Promise<MaybeValue> {
    if (path.startsWith('.info/')) return this.info.part(path).view ?? null
    await this.restored
    await this.copy.load()
    const { view } = this.copy.part(path)
    if (view !== undefined && (!this.ready || this.copy.isLive(path))) return view
    if (view === undefined) return (await this.fetch(path)).view ?? null
    return new Promise((resolve, reject) => {
      const timer = setTimeout(resolve, PATIENCE_MS, view)
      this.fetchOnce(path)
        .then((part) => resolve(part?.view ?? view), reject)
        .finally(() => clearTimeout(timer))
    })
  }

  /** Asks the server, on as many connections as it takes. */
  private async fetch(path: string): Promise<Part> {
    for (;;) {
      await this.whenReady()
      const part = await this.fetchOnce(path)
      if (part) return part
    }
  }

  private async fetchOnce(path: string): Promise<Part | undefined> {
    const { copy } = this
    const answer = await this.ask('g', { p: `/${path}`, q: {} })
    if (!answer || copy !== this.copy) return undefined
    if (answer.status !== 'ok') throw databaseError(answer.status, path)
    const part = copy.part(path)
    this.listeners.update(copy.receive([[path, toValue(answer.data)]]))
    return part
  }

  // writing

  write(path: string, merge: boolean, raw: unknown): Promise<void> {
    const data = merge ? toFields(raw) : toValue(raw)
    return new Promise((resolve, reject) => {
      const write: QueuedWrite = {
        path,
        merge,
        data,
        changes: changesOf(path, merge, data, this.serverTime),
        settled: (status) => (status === 'ok' ? resolve() : reject(databaseError(status, path))),
      }
      const parts = this.copy.queue(write)
      if (this.ready) this.send(write)
      this.listeners.update(parts)
    })
  }

  private send(write: QueuedWrite): void {
    const { copy } = this
    this.connection?.request(write.merge ? 'm' : 'p', { p: `/${write.path}`, d: write.data }, (status, reason) => {
      // the server is in trouble, not the write: it goes again on the next connection
      if (status === 'unavailable' || status === 'overloaded') return this.connection?.close()
      this.listeners.update(copy.settle(write, status === 'ok'))
      if (write.settled) write.settled(status, reason)
      else if (status !== 'ok') this.options.onLost(databaseError(status, write.path), write.path)
    })
  }

  /** Writes only upon the value that the step saw; on a conflict the step runs again with the newer one. */
  async transact(path: string, step: (value: MaybeValue) => unknown, applyLocally: boolean): Promise<{ committed: boolean; value: MaybeValue }> {
    await this.restored
    const { copy } = this
    let unanswered: string | undefined
    for (let attempt = 0; attempt < 25; attempt++) {
      const before = (await this.fetch(path)).server ?? null
      if (copy !== this.copy) throw databaseError('user_changed', path)
      if (unanswered !== undefined && hashOf(before) === unanswered) return { committed: true, value: before }
      const next = step(before)
      if (next === undefined) return { committed: false, value: before }
      const data = toValue(next)
      const write: QueuedWrite = { path, merge: false, data, changes: changesOf(path, false, data, this.serverTime) }
      if (applyLocally) this.listeners.update(copy.add(write))
      const answer = await this.ask('p', { p: `/${path}`, d: data, h: hashOf(before) })
      this.listeners.update(copy.settle(write, answer?.status === 'ok'))
      if (answer?.status === 'ok') return { committed: true, value: copy.part(path).server ?? null }
      if (answer && answer.status !== 'datastale') throw databaseError(answer.status, path)
      // it may have reached the server all the same
      unanswered = answer ? undefined : hashOf(data)
    }
    throw databaseError('max_retries', path)
  }

  /** For what the server does when this connection ends. */
  async onDisconnect(path: string, remove: boolean): Promise<void> {
    const { copy } = this
    if (remove) copy.passing.add(path)
    for (;;) {
      if (!this.ready) await this.whenReady()
      if (copy !== this.copy) throw databaseError('user_changed', path)
      const answer = await this.ask(remove ? 'o' : 'oc', { p: `/${path}`, d: null })
      if (answer?.status === 'ok') return
      if (answer) throw databaseError(answer.status, path)
    }
  }

  async clear(): Promise<void> {
    // at log-out the user is already gone when their data are cleared
    const uid = this.copy.uid || this.lastUid
    const copy = this.copies.get(uid) ?? new UserCopy(this.options.disk, uid, this.kept)
    for (const write of await copy.clear()) write.settled?.('write_canceled', '')
    if (copy === this.copy) this.connection?.close()
    else this.copies.delete(uid)
    await this.options.disk.saved()
  }

  // connecting

  setWanted(on: boolean): void {
    this.wanted = on
    if (on) this.wake()
    else this.connection?.close()
  }

  /** The network or the user is back: what was put off is tried now. */
  wake = (): void => {
    this.failures = 0
    if (this.connection) this.connection.probe()
    else this.connect()
  }

  /** The system says that there is no network: nobody needs to find out. */
  drop = (): void => this.connection?.close()

  /** Before the system may end the app without a word. */
  save = (): void => this.copy.saveValues()

  close(): void {
    this.offAuth()
    this.save()
    this.setWanted(false)
    clearTimeout(this.timer)
  }

  private use(user: AuthUser | null): void {
    const first = this.user === undefined
    const uid = user?.uid ?? ''
    this.user = user
    if (uid) this.lastUid = uid
    if (!first && uid === this.copy.uid) return
    this.connection?.close()
    const early = this.copy
    const copy = this.copies.get(uid) ?? new UserCopy(this.options.disk, uid, this.kept)
    this.copies.set(uid, copy)
    this.copy = copy
    // what was asked for before the session was restored is this user's
    if (first) for (const write of early.writes) copy.queue(write)
    this.restore()
    this.failures = 0
    this.connect()
    const tellAll = () => {
      if (copy === this.copy) this.listeners.update([...this.listeners.paths()].map((path) => this.copyOf(path).part(path)))
    }
    // when it can't be read now, it is tried again before we talk to the server
    copy.load().then(tellAll, () => undefined)
  }

  private connect(): void {
    clearTimeout(this.timer)
    if (!this.wanted || this.connection || this.user === undefined) return
    const { user } = this
    const token = user ? user.getIdToken(this.newToken) : Promise.resolve(null)
    token.catch(() => undefined)
    const connection = new Connection(this.options.WebSocket, this.url, {
      ready: (serverTime) => {
        this.setInfo('serverTimeOffset', serverTime - now().getTime())
        Promise.all([token, this.copy.load()]).then(
          ([cred]) => this.signIn(connection, cred),
          () => connection.close(),
        )
      },
      push: (action, body) => this.hear(action, body),
      moved: (host) => {
        const url = new URL(this.url)
        url.host = host
        this.url = url.href
      },
      closed: () => this.disconnected(connection),
    })
    this.connection = connection
  }

  private signIn(connection: Connection, cred: string | null): void {
    if (cred === null) {
      this.begin(connection)
      return
    }
    connection.request('auth', { cred }, (status, data) => {
      this.newToken = status !== 'ok'
      if (this.newToken) {
        connection.close()
        return
      }
      const { expires } = (data ?? {}) as { expires?: number }
      if (expires)
        this.tokenTimer = setTimeout(() => this.renewToken(connection), Math.max(expires * 1000 - this.serverTime - TOKEN_MARGIN_MS, 10_000))
      if (!this.ready) this.begin(connection)
    })
  }

  private renewToken(connection: Connection): void {
    // without a new token the server ends the session in its time, and we connect again
    this.user?.getIdToken(true).then(
      (cred) => this.signIn(connection, cred),
      () => undefined,
    )
  }

  private begin(connection: Connection): void {
    if (connection !== this.connection) return
    this.ready = true
    this.readyAt = Date.now()
    for (const write of this.copy.writes) this.send(write)
    for (const path of new Set([...this.listeners.paths(), ...this.kept])) this.startListening(path)
    for (const resume of this.waiting.splice(0)) resume()
    this.setInfo('connected', true)
  }

  private disconnected(connection: Connection): void {
    if (connection !== this.connection) return
    // a server that takes us in and drops us at once is in trouble, and gets its pause too
    if (this.ready && Date.now() - this.readyAt > STABLE_MS) this.failures = 0
    this.connection = undefined
    this.ready = false
    this.starting.clear()
    clearTimeout(this.tokenTimer)
    for (const part of this.copy.parts.values()) part.live = false
    for (const lost of this.asked.splice(0)) lost()
    this.setInfo('connected', false)
    if (!this.wanted) return
    const delay = Math.min(MIN_DELAY * 2 ** this.failures++, MAX_DELAY)
    this.timer = setTimeout(() => this.connect(), delay * (0.5 + Math.random() / 2))
  }

  private hear(action: string, body: Record<string, unknown>): void {
    const path = toPath(String(body.p ?? ''))
    if (action === 'd') {
      const starting = this.starting.get(path)
      if (starting) starting.hasData = true
      this.listeners.update(this.copy.receive([[path, toValue(body.d)]]))
    } else if (action === 'm') this.listeners.update(this.copy.receive(changesOf(path, true, toFields(body.d), 0)))
    else if (action === 'c') this.endListening(path, 'permission_denied')
    else if (action === 'ac') {
      this.newToken = true
      this.connection?.close()
    }
  }

  private asked: (() => void)[] = []

  /** Nothing when the connection ends before the answer. */
  private ask(action: string, body: unknown): Promise<{ status: string; data: unknown } | undefined> {
    return new Promise((resolve) => {
      const lost = () => resolve(undefined)
      if (!this.ready || !this.connection) return lost()
      this.asked.push(lost)
      this.connection.request(action, body, (status, data) => {
        this.asked.splice(this.asked.indexOf(lost), 1)
        resolve({ status, data })
      })
    })
  }

  private whenReady = (): Promise<void> => (this.ready ? Promise.resolve() : new Promise((resolve) => this.waiting.push(resolve)))

  private setInfo(name: string, value: MaybeValue): void {
    const part: Part = this.info.part(`.info/${name}`)
    this.listeners.update(part.server === value ? [] : this.info.receive([[part.path, value]]))
  }
}

/** A field that is undefined isn't meant; null removes. */
function toFields(raw: unknown): MaybeValue {
  const fields = Object.entries(raw as Record<string, unknown>).filter(([, value]) => value !== undefined)
  return Object.fromEntries(fields.map(([field, value]) => [toPath(field), toValue(value)])) as MaybeValue
}

const databaseError = (status: string, path: string): ServiceError =>
  serviceError(`database/${status.replaceAll('_', '-')}`, status === 'permission_denied' ? `No permission at /${path}` : `${status} at /${path}`)
