import { externallyResolveablePromise, wait } from '~/util/async'
import { now } from '~/util/clock'
import { isBranch, type MaybeValue } from '~/util/treeValue'
import type { Auth, AuthUser, ServiceError } from '../backend'
import type { SocketClass } from './connection'
import { serviceError } from './error'
import { Link } from './link'
import { type Listener, Listeners } from './listeners'
import { LocalCopy, type Part } from './localCopy'
import type { Disk } from './store'
import { changesOf, type QueuedWrite, UserCopy } from './userCopy'
import { hashOf, isWithin, toPath, toValue } from './value'

export interface TreeOptions {
  url: string
  WebSocket: SocketClass
  auth: Auth
  disk: Disk
  /** A write that nobody waits for any more was refused, e.g. one of an earlier session. */
  onLost(error: ServiceError, path: string): void
  /** The server doesn't take a record, which stays in the queue of this device. Told once for each. */
  onRefused(count: number): void
  onWentBack(): void
}

/** How long a read that has a local answer waits for a better one. */
const PATIENCE_MS = 3000
/** How long a write that is kept waits for a refusal. A connection that has just died still looks alive. */
const REFUSAL_MS = 700

/** Keeps the local copy and the server in step: on every connection it sends what is unsent, in order, and then listens again. */
export class TreeClient {
  private readonly listeners = new Listeners()
  /** The nodes below ".info", which the client itself fills. */
  private readonly info = new LocalCopy()
  private readonly kept = new Set<string>()
  /** Listens that the server hasn't answered yet. */
  private readonly starting = new Map<string, { hasData: boolean }>()
  private readonly copies = new Map<string, UserCopy>()
  private copy: UserCopy
  private lastUid = ''
  private readonly link: Link
  private readonly offAuth: () => void
  private isRestored = false
  private readonly restored = externallyResolveablePromise()

  constructor(private readonly options: TreeOptions) {
    this.copy = new UserCopy(options.disk, '', this.kept)
    this.setInfo('connected', false)
    this.setInfo('serverTimeOffset', 0)
    this.link = new Link({
      url: options.url,
      WebSocket: options.WebSocket,
      offset: (ms) => this.setInfo('serverTimeOffset', ms),
      prepare: () => this.copy.load(),
      serverRun: () => this.copy.serverRunz.at(-1),
      known: () => this.copy.known(this.offset),
      begin: (serverRun) => this.begin(serverRun),
      wentBack: options.onWentBack,
      push: (action, body) => this.hear(action, body),
      lost: () => this.lost(),
    })
    this.offAuth = options.auth.onAuthStateChanged((user) => this.use(user))
  }

  get serverTime(): number {
    return now().getTime() + this.offset
  }

  private get offset(): number {
    return Number(this.info.part('.info/serverTimeOffset').server)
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
    const { copy } = this
    if (!this.link.ready || path.startsWith('.info/')) return
    const shown = copy.part(path).server ?? null
    const request = { hasData: false }
    this.starting.set(path, request)
    this.link.request('q', { p: `/${path}`, h: hashOf(shown) }, (status) => {
      if (this.starting.get(path) !== request) return
      this.starting.delete(path)
      // a server that can't read it now may do so later, or be put back to a copy that lacks what is known here
      if (status === 'internal_error' && copy.part(path).server !== undefined) return
      if (status !== 'ok') return this.endListening(path, status)
      copy.part(path).live = true
      this.sendDenied(path)
      // it sent nothing because what we showed is what it has, whatever we thought of it since
      if (!request.hasData) this.listeners.update(copy.receive([[path, shown]]))
    })
  }

  /** Who may listen to a family is in it, or in it again: what was recorded before they were taken out is still worth having. */
  private sendDenied(path: string): void {
    const records = `instreamz/${path.split('/', 2).join('/')}`
    for (const write of this.copy.writes as QueuedWrite[]) {
      if (!write.denied || !isWithin(write.path, records)) continue
      write.denied = false
      this.send(write)
    }
  }

  private stopListening(path: string): void {
    this.starting.delete(path)
    const part = this.copy.parts.get(path)
    if (!part) return
    part.live = false
    if (this.copy.isPassing(path)) this.copy.forget(path)
    this.link.request('n', { p: `/${path}` })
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
    if (view !== undefined && (!this.link.ready || this.copy.isLive(path))) return view
    if (view === undefined) return (await this.fetch(path)).view ?? null
    return new Promise((resolve, reject) => {
      const timer = setTimeout(resolve, PATIENCE_MS, view)
      this.fetchOnce(path)
        // null is an answer, too: what this device remembers has been removed
        .then((part) => resolve(part ? (part.view ?? null) : view), reject)
        .finally(() => clearTimeout(timer))
    })
  }

  /** Asks the server, on as many connections as it takes. */
  private async fetch(path: string): Promise<Part> {
    for (;;) {
      await this.link.whenReady()
      const part = await this.fetchOnce(path)
      if (part) return part
    }
  }

  private async fetchOnce(path: string): Promise<Part | undefined> {
    const { copy } = this
    const answer = await this.link.ask('g', { p: `/${path}`, q: {} })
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
      this.send(write)
      this.listeners.update(parts)
    })
  }

  async writeKept(path: string, values: unknown): Promise<void> {
    const answered = this.write(path, true, values)
    await Promise.race([answered, Promise.all([this.stored(), this.link.ready && wait(REFUSAL_MS)])])
    answered.catch((error: ServiceError) => {
      // a log-out drops unsent writes on purpose
      if (error.code !== 'database/write-canceled') this.options.onLost(error, path)
    })
  }

  assumeEmpty(path: string): void {
    this.copy.part(path)
    this.listeners.update(this.copy.receive([[path, null]]))
    // the write that follows is stored at once, and a restart must find both
    this.copy.saveValues()
  }

  private send(write: QueuedWrite): void {
    const { copy } = this
    this.link.request(write.merge ? 'm' : 'p', { p: `/${write.path}`, d: write.data }, (status, reason) => {
      // the server is in trouble, not the write: it goes again on the next connection
      if (status === 'unavailable' || status === 'overloaded') return this.link.drop()
      if (status !== 'ok' && isRecord(write)) {
        if (copy.keepRefused(write, status === 'permission_denied')) this.options.onRefused(copy.refusedCount)
      } else {
        const replaced = status === 'ok' && isRecord(write) ? copy.refusedBefore(write) : []
        for (const each of [write, ...replaced])
          this.listeners.update(copy.settle(each, each === write && status === 'ok'))
      }
      if (write.settled) write.settled(status, reason)
      else if (status !== 'ok') this.options.onLost(databaseError(status, write.path), write.path)
    })
  }

  /** Writes only upon the value that the step saw; on a conflict the step runs again with the newer one. */
  async transact(
    path: string,
    step: (value: MaybeValue) => unknown,
    applyLocally: boolean,
  ): Promise<{ committed: boolean; value: MaybeValue }> {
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
      const answer = await this.link.ask('p', { p: `/${path}`, d: data, h: hashOf(before) })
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
      if (!this.link.ready) await this.link.whenReady()
      if (copy !== this.copy) throw databaseError('user_changed', path)
      const answer = await this.link.ask(remove ? 'o' : 'oc', { p: `/${path}`, d: null })
      if (answer?.status === 'ok') return
      if (answer) throw databaseError(answer.status, path)
    }
  }

  /** At log-out the user is already gone when their data are cleared, or somebody else has taken their place. */
  async clear(uid = this.copy.uid || this.lastUid, { keepsUnsent = false } = {}): Promise<void> {
    const copy = this.copies.get(uid) ?? new UserCopy(this.options.disk, uid, this.kept)
    for (const write of await copy.clear(keepsUnsent)) write.settled?.('write_canceled', '')
    if (copy === this.copy) this.link.drop()
    else this.copies.delete(uid)
    await this.options.disk.saved()
  }

  /** Fails for what was written after the session had ended: that is kept nowhere. */
  async saved(): Promise<void> {
    await this.stored()
    if (this.copy.uid === '') throw databaseError('signed_out', '')
  }

  /** Until the writes of an earlier session are read, later ones have no place after them and lie in memory only. */
  private async stored(): Promise<void> {
    await this.restored
    await this.copy.load()
    await this.options.disk.saved()
  }

  async serverRunzFrom(first: string | null): Promise<string[]> {
    await this.restored
    await this.copy.load()
    const { serverRunz } = this.copy
    return serverRunz.slice(Math.max(0, serverRunz.indexOf(first ?? '')))
  }

  async unconfirmed(path: string): Promise<MaybeValue[]> {
    await this.restored
    await this.copy.load()
    const { parts, writes } = this.copy
    // where the queue has a database of its own, a write is answered before the back end has taken it in
    const queue = isWithin(path, 'instreamz') ? parts.get(path) : undefined
    const stored = queue?.live && isBranch(queue.server) ? Object.values(queue.server) : []
    return [...stored, ...writes.filter((write) => isWithin(write.path, path)).map(({ data }) => data)]
  }

  // connecting

  setWanted = (on: boolean): void => this.link.setWanted(on)
  wake = (): void => this.link.wake()
  /** The system says that there is no network: nobody needs to find out. */
  drop = (): void => this.link.drop()
  /** Before the system may end the app without a word. */
  save = (): void => this.copy.saveValues()

  close(): void {
    this.offAuth()
    this.save()
    this.link.setWanted(false)
  }

  private use(user: AuthUser | null): void {
    const uid = user?.uid ?? ''
    if (uid) this.lastUid = uid
    if (this.isRestored && uid === this.copy.uid) {
      this.link.setUser(user)
      return
    }
    // what the end of the connection makes listeners write is still the former user's
    this.link.drop()
    const early = this.copy
    const copy = this.copies.get(uid) ?? new UserCopy(this.options.disk, uid, this.kept)
    this.copies.set(uid, copy)
    this.copy = copy
    // what was asked for before the session was restored is this user's
    if (!this.isRestored) for (const write of early.writes) copy.queue(write)
    this.isRestored = true
    this.restored.resolve()
    this.link.setUser(user)
    const tellAll = () => {
      if (copy === this.copy)
        this.listeners.update([...this.listeners.paths()].map((path) => this.copyOf(path).part(path)))
    }
    // when it can't be read now, it is tried again before we talk to the server
    copy.load().then(tellAll, () => undefined)
  }

  private begin(serverRun?: string): void {
    if (serverRun !== undefined) this.copy.addServerRun(serverRun)
    for (const write of this.copy.writes as QueuedWrite[]) if (!write.refused) this.send(write)
    for (const path of new Set([...this.listeners.paths(), ...this.kept])) this.startListening(path)
    this.setInfo('connected', true)
  }

  private lost(): void {
    this.starting.clear()
    for (const part of this.copy.parts.values()) part.live = false
    this.setInfo('connected', false)
  }

  private hear(action: string, body: Record<string, unknown>): void {
    const path = toPath(String(body.p ?? ''))
    if (action === 'd') {
      const starting = this.starting.get(path)
      if (starting) starting.hasData = true
      this.listeners.update(this.copy.receive([[path, toValue(body.d)]]))
    } else if (action === 'm') this.listeners.update(this.copy.receive(changesOf(path, true, toFields(body.d), 0)))
    else if (action === 'c') this.endListening(path, 'permission_denied')
  }

  private setInfo(name: string, value: MaybeValue): void {
    const part: Part = this.info.part(`.info/${name}`)
    this.listeners.update(part.server === value ? [] : this.info.receive([[part.path, value]]))
  }
}

/** The records themselves lie elsewhere on the device, so nothing is taken back when one isn't taken. */
const isRecord = ({ path }: QueuedWrite) => isWithin(path, 'instreamz')

/** A field that is undefined isn't meant; null removes. */
function toFields(raw: unknown): MaybeValue {
  const fields = Object.entries(raw as Record<string, unknown>).filter(([, value]) => value !== undefined)
  return Object.fromEntries(fields.map(([field, value]) => [toPath(field), toValue(value)])) as MaybeValue
}

const databaseError = (status: string, path: string): ServiceError =>
  serviceError(
    `database/${status.replaceAll('_', '-')}`,
    status === 'permission_denied' ? `No permission at /${path}` : `${status} at /${path}`,
  )
