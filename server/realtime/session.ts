import { isObject } from '../../src/util/value'
import type { Backend, User } from '../backend'
import { guard } from '../guard'
import { messageOf } from '../log'
import { Denied, type Rules } from '../rules'
import { hashOf, InvalidValue, isBranch, type MaybeValue, parsePath, toValue } from '../store/json'
import { applyQuery, parseQuery, type Query } from '../store/query'
import { isStorageFailure } from '../store/sql'
import type { Change } from '../store/tree'
import type { Listener, Listeners } from './listeners'

/** What a session needs of the server around it. */
export interface World {
  backend: Backend
  rules: Rules
  listeners: Listeners
  write(user: User | null, changes: Record<string, MaybeValue>): void
  /** Throws unless the token is good. */
  signIn(token: string): { user: User; expiresDt: number }
}

/** The largest value of one write. */
const MAX_WRITE = 4 * 1024 * 1024

interface Listen extends Listener {
  query: Query | null
  rawQuery: unknown
  tag: unknown
}
type Body = Record<string, unknown>
type Answer = { s: string; d: unknown }
const OK: Answer = { s: 'ok', d: '' }

/** One client of the tree database: its requests, its listeners, and what to do once it is gone. */
export class Session {
  user: User | null = null
  expiresDt = Number.POSITIVE_INFINITY
  private readonly listens = new Map<string, Listen>()
  private onDisconnect: { path: string; changes: Record<string, unknown> }[] = []

  constructor(
    private readonly world: World,
    private readonly push: (message: unknown) => void,
    /** Ends the connection without an answer, so that the client tries again later. */
    private readonly drop: () => void,
  ) {}

  handle(message: unknown): void {
    if (!isObject(message) || typeof message.a !== 'string' || typeof message.r !== 'number') return
    const body = isObject(message.b) ? message.b : {}
    const answer = this.answer(message.a, body)
    if (!answer) return
    const reply = { r: message.r, b: answer }
    const durable = message.a === 'p' || message.a === 'm' ? this.world.backend.durable() : null
    if (durable) durable.then(() => this.push(reply)).catch(this.drop)
    else this.push(reply)
  }

  close(): void {
    for (const listen of this.listens.values()) this.world.listeners.remove(listen)
    this.listens.clear()
    this.leave()
  }

  /** Takes away what the user may no longer hear. `concerns` names the paths whose readers may have changed. */
  recheck(concerns: (path: string) => boolean): void {
    for (const [id, listen] of this.listens) {
      if (!concerns(listen.path) || this.world.rules.canRead(this.user, listen.path)) continue
      this.world.listeners.remove(listen)
      this.listens.delete(id)
      this.push({ a: 'c', b: { p: listen.path, ...(listen.query ? { q: [listen.rawQuery] } : {}) } })
    }
  }

  /** The account is gone or blocked, or the token has ended. */
  revoke(status: string): void {
    this.push({ a: 'ac', b: { s: status, d: 'Auth token is no longer valid.' } })
    this.forget()
  }

  private answer(action: string, body: Body): Answer | null {
    try {
      return this.perform(action, body)
    } catch (error) {
      if (error instanceof Denied) return { s: 'permission_denied', d: 'Permission denied' }
      if (error instanceof InvalidValue) return { s: 'invalid_data', d: error.message }
      this.world.backend.log('request failed', { action, message: messageOf(error) })
      if (!isStorageFailure(error)) return { s: 'internal_error', d: 'Internal error' }
      // answering would make the client give its write up
      this.drop()
      return null
    }
  }

  private perform(action: string, body: Body): Answer {
    switch (action) {
      case 'auth':
      case 'gauth':
        return this.signIn(body.cred)
      case 'unauth':
        this.signOut()
        return OK
      case 'q':
        return this.listen(body)
      case 'n':
        this.unlisten(body)
        return OK
      case 'g': {
        const path = pathOf(body)
        return { s: 'ok', d: this.read(path, parseQuery(body.q)) }
      }
      case 'p':
      case 'm':
        return this.put(body, action === 'm')
      case 'o':
      case 'om': {
        const path = pathOf(body)
        const changes = action === 'om' ? fieldsOf(body.d) : { '': body.d }
        this.world.rules.checkWrite(this.user, this.resolve(path, changes))
        this.onDisconnect.push({ path, changes })
        return OK
      }
      case 'oc': {
        const path = pathOf(body)
        this.onDisconnect = this.onDisconnect.filter((item) => item.path !== path && !item.path.startsWith(`${path}/`))
        return OK
      }
      case 's':
      case 'appcheck':
      case 'unappeck':
        return OK
      default:
        return { s: 'invalid_request', d: 'unknown action' }
    }
  }

  private signIn(token: unknown): Answer {
    let signedIn: ReturnType<World['signIn']>
    try {
      signedIn = this.world.signIn(String(token))
    } catch (error) {
      this.forget()
      return { s: 'invalid_token', d: messageOf(error) }
    }
    const isOther = this.user?.uid !== signedIn.user.uid
    if (isOther) this.leave()
    this.user = signedIn.user
    if (isOther) this.recheck(() => true)
    this.expiresDt = signedIn.expiresDt
    return { s: 'ok', d: { auth: { uid: this.user.uid }, expires: Math.floor(signedIn.expiresDt / 1000) } }
  }

  /**
   * Starts over without a user. The client connects again with a new token and asks for its listeners again; told that it may
   * not listen, it would give them up for good.
   */
  private forget(): void {
    this.close()
    this.user = null
    this.expiresDt = Number.POSITIVE_INFINITY
  }

  private signOut(): void {
    this.leave()
    this.user = null
    this.expiresDt = Number.POSITIVE_INFINITY
    this.recheck(() => true)
  }

  /** Does what the user left to do on disconnect, with the user's rights. */
  private leave(): void {
    const left = this.onDisconnect
    this.onDisconnect = []
    for (const { path, changes } of left) {
      try {
        this.world.write(this.user, this.resolve(path, changes))
      } catch (error) {
        if (!(error instanceof Denied))
          this.world.backend.log('on-disconnect write failed', { message: messageOf(error) })
      }
    }
  }

  private listen(body: Body): Answer {
    const path = pathOf(body)
    const query = parseQuery(body.q)
    if (query && body.t === undefined) throw new InvalidValue('a query needs a tag')
    const value = this.read(path, query)
    this.unlisten(body)
    const listen: Listen = {
      path,
      query,
      rawQuery: body.q,
      tag: query ? body.t : undefined,
      // a client that missed a change starts over
      changed: guard(this.world.backend.log, 'listener', (changes) => this.tell(listen, changes), this.drop),
    }
    this.listens.set(listenId(path, query && body.q), listen)
    this.world.listeners.add(listen)
    if (!body.h || body.h !== hashOf(value)) this.push(dataMessage('d', path, value, listen.tag))
    return { s: 'ok', d: {} }
  }

  private unlisten(body: Body): void {
    const id = listenId(pathOf(body), parseQuery(body.q) && body.q)
    const listen = this.listens.get(id)
    if (!listen) return
    this.world.listeners.remove(listen)
    this.listens.delete(id)
  }

  private tell(listen: Listen, changes: Change[]): void {
    if (listen.query) {
      // the change itself may have ended the right to read; the recheck that follows it takes the listener away
      if (!this.world.rules.canRead(this.user, listen.path)) return
      this.push(dataMessage('d', listen.path, this.read(listen.path, listen.query), listen.tag))
      return
    }
    const seen = changes
      .filter(([path]) => !this.world.rules.isHidden(this.user, path))
      .map(([path, value]) => [path, this.visible(path, value)] as const)
    const together =
      seen.length > 1 &&
      seen.every(
        ([path], i) =>
          path !== listen.path && seen.every(([other], j) => i === j || !`${path}/`.startsWith(`${other}/`)),
      )
    if (together) {
      const fields = Object.fromEntries(seen.map(([path, value]) => [path.slice(listen.path.length + 1), value]))
      this.push({ a: 'm', b: { p: listen.path, d: fields } })
    } else for (const [path, value] of seen) this.push(dataMessage('d', path, value, undefined))
  }

  private read(path: string, query: Query | null): MaybeValue {
    if (!this.world.rules.canRead(this.user, path)) throw new Denied(path)
    return applyQuery(this.visible(path, this.world.backend.tree.get(path)), query)
  }

  private visible(path: string, value: MaybeValue): MaybeValue {
    if (!isBranch(value) || !path.startsWith('userz/')) return value
    const kept = Object.entries(value).filter(([key]) => !this.world.rules.isHidden(this.user, `${path}/${key}`))
    return kept.length ? Object.fromEntries(kept) : null
  }

  private put(body: Body, merge: boolean): Answer {
    const path = parsePath(body.p).join('/')
    const changes = this.resolve(path, merge ? fieldsOf(body.d) : { '': body.d })
    if (JSON.stringify(changes).length > MAX_WRITE)
      return { s: 'too_big', d: 'Data requested exceeds the maximum size that can be written with a single request.' }
    if (body.h !== undefined) {
      if (!this.world.rules.canRead(this.user, path)) throw new Denied(path)
      if (body.h !== hashOf(this.visible(path, this.world.backend.tree.get(path))))
        return { s: 'datastale', d: 'Transaction hash does not match' }
    }
    this.world.write(this.user, changes)
    return OK
  }

  /** The fields of a write as full paths and tree values. */
  private resolve(path: string, fields: Record<string, unknown>): Record<string, MaybeValue> {
    const { backend } = this.world
    const now = backend.now()
    const changes: Record<string, MaybeValue> = Object.create(null)
    for (const field of Object.keys(fields)) {
      const at = [path, ...parsePath(field)].filter(Boolean).join('/')
      if (!at) throw new Denied('the root')
      const before = (place: string[]) => {
        const value = backend.tree.get([at, ...place].join('/'))
        return typeof value === 'number' ? value : undefined
      }
      changes[at] = toValue(fields[field], { now, before })
    }
    const paths = Object.keys(changes).sort()
    if (paths.some((one, i) => paths[i + 1]?.startsWith(`${one}/`)))
      throw new InvalidValue('one path of the update lies within another')
    return changes
  }
}

function pathOf(body: Body): string {
  const path = parsePath(body.p).join('/')
  if (!path) throw new Denied('the root')
  return path
}

function fieldsOf(value: unknown): Record<string, unknown> {
  if (!isObject(value)) throw new InvalidValue('an update must name its fields')
  return value
}

const listenId = (path: string, query: unknown) => `${path} ${query ? JSON.stringify(query) : ''}`
const dataMessage = (action: 'd' | 'm', path: string, value: MaybeValue, tag: unknown) => ({
  a: action,
  b: { p: path, d: value, ...(tag === undefined ? {} : { t: tag }) },
})
