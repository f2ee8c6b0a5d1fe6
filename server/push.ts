import { randomBytes } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'
import { isValidKey } from '../src/util/dbKey'
import { isObject } from '../src/util/value'
import type { Accounts } from './account/accounts'
import type { Backend } from './backend'
import { TooMany } from './budget'
import { isMember } from './family/access'
import { guard } from './guard'
import { DAY_MS, Limit } from './http/limit'
import { bearer, json, type Route } from './http/respond'
import { Sockets } from './http/sockets'
import { messageOf } from './log'

const KEPT_MESSAGES = 100
const KEPT_MS = 28 * 24 * 3600_000
const PING_MS = 30_000
/** A token is forgotten after so long without a connection: soon, if it hears of no family. Its device gets a new one. */
const UNUSED_MS = DAY_MS
const UNSEEN_MS = 270 * DAY_MS
const PRUNE_MS = 3600_000
/** Of one user in one family; those seen longest ago give way. */
const MAX_DEVICES = 50

/** Data messages to devices, by topic: at once to those connected, at the next connection to the others. */
export class Push {
  private readonly sockets: Sockets
  private readonly connected = new Map<string, WebSocket>()
  private readonly pinger: NodeJS.Timeout
  private readonly pruner: NodeJS.Timeout
  private readonly newTokens: Limit

  constructor(
    private readonly backend: Backend,
    private readonly accounts: Accounts,
  ) {
    const { sql } = backend
    sql.exec('create table if not exists pushDevice (token text primary key, seenDt integer not null) without rowid')
    sql.exec(
      'create table if not exists pushTopic (family text not null, token text not null, uid text not null, primary key (family, token)) without rowid',
    )
    sql.exec(
      'create table if not exists pushMessage (id integer primary key autoincrement, token text not null, family text not null, data text not null, sentDt integer not null, unique (token, data))',
    )
    this.sockets = new Sockets(backend.log, 10_000)
    this.pinger = setInterval(
      guard(backend.log, 'ping', () => this.ping()),
      PING_MS,
    )
    this.pinger.unref()
    this.newTokens = new Limit(120, backend.now)
    const prune = guard(backend.log, 'pruning', () => this.prune())
    this.pruner = setInterval(prune, PRUNE_MS).unref()
    prune()
  }

  /** Every message is kept until its device confirms it. One that says the same as an unread one takes its place. */
  sendToFamily(familyKey: string, data: Record<string, string>): void {
    const { sql } = this.backend
    const now = this.backend.now()
    const text = JSON.stringify(data)
    this.backend.atomic(() => {
      for (const [token, uid] of sql.all<[string, string]>(
        'select token, uid from pushTopic where family = ?',
        familyKey,
      )) {
        if (!isMember(this.backend.tree, familyKey, uid)) continue
        sql.run(
          'insert or replace into pushMessage (token, family, data, sentDt) values (?, ?, ?, ?)',
          token,
          familyKey,
          text,
          now,
        )
        const [id] = sql.get<[number]>('select id from pushMessage where token = ? and data = ?', token, text) as [
          number,
        ]
        sql.run(
          'delete from pushMessage where token = ? and id not in (select id from pushMessage where token = ? order by id desc limit ?)',
          token,
          token,
          KEPT_MESSAGES,
        )
        this.backend.after(() => this.deliver(token, id))
      }
    })
  }

  unsubscribeUser(familyKey: string, uid: string): void {
    const { sql } = this.backend
    sql.run(
      'delete from pushMessage where family = ? and token in (select token from pushTopic where family = ? and uid = ?)',
      familyKey,
      familyKey,
      uid,
    )
    sql.run('delete from pushTopic where family = ? and uid = ?', familyKey, uid)
  }

  removeFamily(familyKey: string): void {
    this.backend.sql.run('delete from pushTopic where family = ?', familyKey)
    this.backend.sql.run('delete from pushMessage where family = ?', familyKey)
  }

  /** Requests for a registration token and for topics. */
  readonly route: Route = async ({ http, method, path, query, remote }) => {
    if (method === 'POST' && path === '/push/token') {
      if (!this.newTokens.allows(remote)) throw new TooMany()
      const token = randomBytes(24).toString('base64url')
      this.backend.sql.run('insert into pushDevice (token, seenDt) values (?, ?)', token, this.backend.now())
      return json({ token })
    }
    const familyKey = /^\/push\/topic\/family\.([^/]+)$/.exec(path)?.[1]
    if (familyKey === undefined || (method !== 'PUT' && method !== 'DELETE')) return undefined
    const token = query.get('token') ?? ''
    if (!isValidKey(familyKey) || !this.isKnown(token))
      return json({ error: { code: 404, message: 'unknown registration token' } }, 404)
    if (method === 'DELETE') {
      this.backend.sql.run('delete from pushTopic where family = ? and token = ?', familyKey, token)
      return { status: 204 }
    }
    const uid = this.accounts.uidOf(bearer(http))
    if (uid === undefined || !isMember(this.backend.tree, familyKey, uid))
      return json({ error: { code: 403, message: 'only members hear of a family' } }, 403)
    this.backend.sql.run(
      'insert or replace into pushTopic (family, token, uid) values (?, ?, ?)',
      familyKey,
      token,
      uid,
    )
    this.backend.sql.run(
      `delete from pushTopic where family = ? and token in (select token from pushTopic join pushDevice using (token)
        where family = ? and uid = ? and token != ? order by seenDt desc limit -1 offset ?)`,
      familyKey,
      familyKey,
      uid,
      token,
      MAX_DEVICES - 1,
    )
    return { status: 204 }
  }

  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer, token: string): void {
    this.sockets.accept(request, socket, head, (webSocket) => {
      if (this.isKnown(token)) this.connect(webSocket, token)
      else webSocket.close(4404, 'unknown registration token')
    })
  }

  close(): void {
    clearInterval(this.pinger)
    clearInterval(this.pruner)
    this.sockets.close()
  }

  private connect(socket: WebSocket, token: string): void {
    this.connected.get(token)?.close(4409, 'connected again')
    this.connected.set(token, socket)
    socket.on('close', () => {
      if (this.connected.get(token) === socket) this.connected.delete(token)
    })
    socket.on('message', (data) => {
      try {
        const message: unknown = JSON.parse(data.toString())
        if (isObject(message) && typeof message.ack === 'number')
          this.backend.sql.run('delete from pushMessage where id = ? and token = ?', message.ack, token)
      } catch (error) {
        this.backend.log('push connection closed', { reason: messageOf(error) })
        socket.close(1007)
      }
    })
    this.backend.sql.run('update pushDevice set seenDt = ? where token = ?', this.backend.now(), token)
    this.deliver(token, 0)
  }

  /** Sends the unread messages from this one on. */
  private deliver(token: string, from: number): void {
    const socket = this.connected.get(token)
    if (!socket || socket.readyState !== socket.OPEN) return
    const rows = this.backend.sql.all<[number, string, string, number]>(
      'select id, family, data, sentDt from pushMessage where token = ? and id >= ? order by id',
      token,
      from,
    )
    for (const [id, family, data, sentAt] of rows)
      socket.send(JSON.stringify({ id, from: `/topics/family.${family}`, data: JSON.parse(data), sentAt }))
  }

  private prune(): void {
    const { sql } = this.backend
    const now = this.backend.now()
    this.backend.atomic(() => {
      for (const token of this.connected.keys()) sql.run('update pushDevice set seenDt = ? where token = ?', now, token)
      sql.run(
        'delete from pushDevice where seenDt < ? or (seenDt < ? and token not in (select token from pushTopic))',
        now - UNSEEN_MS,
        now - UNUSED_MS,
      )
      sql.run('delete from pushTopic where token not in (select token from pushDevice)')
      sql.run('delete from pushMessage where sentDt < ? or token not in (select token from pushDevice)', now - KEPT_MS)
    })
  }

  private isKnown(token: string): boolean {
    return token !== '' && this.backend.sql.get('select 1 from pushDevice where token = ?', token) !== undefined
  }

  /** A phone that went out of reach never says so: a connection that missed one ping is closed at the next. */
  private ping(): void {
    for (const socket of this.connected.values()) {
      if (silent.has(socket)) socket.terminate()
      else {
        silent.add(socket)
        socket.once('pong', () => silent.delete(socket))
        socket.ping()
      }
    }
  }
}

const silent = new WeakSet<WebSocket>()
