import { createECDH } from 'node:crypto'
import { type ClientRequest, request as requestHttp } from 'node:http'
import { request as requestHttps } from 'node:https'
import type { VapidKeys } from 'web-push'
import type { WebPushSubscription } from '../../src/commons/reminder/schedule'
import type { Awaitable } from '../../src/util/async'
import type { Backend } from '../backend'
import { type Logger, messageOf } from '../log'
import { isPushAddress, publicLookup, RefusedAddress, type Resolve } from './address'

const TIMEOUT_MS = 15_000

/** For tests; no setting leads here. */
export interface WebPushOptions {
  /** A push service that may be called although it is private, e.g. "http://127.0.0.1:4000". */
  allowedOrigin?: string
  resolve?: Resolve
}

/** "gone": the subscription has ended. "down": worth another try. "refused": it isn't. */
export type Outcome = 'sent' | 'gone' | 'down' | 'refused'

type InTurn = <T>(work: () => T) => Awaitable<T>

/** Encrypted messages to the push services of browsers, signed with a key that the subscriptions are bound to. */
export class WebPush {
  private readonly open = new Set<ClientRequest>()
  private closed = false

  constructor(
    private readonly keys: VapidKeys,
    private readonly log: Logger,
    /** Where a push service can reach whoever runs this server: an https or mailto address. */
    private readonly contact: string,
    private readonly options: WebPushOptions = {},
  ) {}

  /** With the key that this server made at its first start. */
  static open({ sql, log }: Backend, contact: string, options?: WebPushOptions): WebPush {
    sql.exec('create table if not exists webPushKey (id integer primary key, json text not null)')
    sql.run('insert or ignore into webPushKey (id, json) values (1, ?)', JSON.stringify(createKeys()))
    const [json] = sql.get<[string]>('select json from webPushKey') as [string]
    return new WebPush(JSON.parse(json) as VapidKeys, log, contact, options)
  }

  get publicKey(): string {
    return this.keys.publicKey
  }

  mayCall(endpoint: string): boolean {
    return this.isAllowedForTests(endpoint) || isPushAddress(endpoint)
  }

  /** The service keeps the message for a device that is out of reach, for `keepMs`. Packing it takes a while: `inTurn` says when. */
  async send(
    subscription: WebPushSubscription,
    message: object,
    keepMs: number,
    inTurn: InTurn = (work) => work(),
  ): Promise<Outcome> {
    const { endpoint } = subscription
    try {
      if (!this.mayCall(endpoint)) throw new RefusedAddress('not a push address')
      // 13 MB that a server without reminders needn't hold
      const { generateRequestDetails } = await import('web-push')
      const status = await inTurn(() => {
        const { headers, body } = generateRequestDetails(subscription, JSON.stringify(message), {
          TTL: Math.ceil(keepMs / 1000),
          urgency: 'high',
          vapidDetails: { subject: this.contact, ...this.keys },
        })
        return this.post(endpoint, headers, body)
      })
      if (status >= 200 && status < 300) return 'sent'
      if (status === 404 || status === 410) return 'gone'
      this.log('push not taken', { status })
      return status === 408 || status === 429 || status >= 500 ? 'down' : 'refused'
    } catch (error) {
      this.log('push not sent', { message: messageOf(error) })
      return error instanceof RefusedAddress ? 'refused' : 'down'
    }
  }

  close(): void {
    this.closed = true
    for (const request of this.open) request.destroy(new Error('the server is closing'))
  }

  /** Gives the status alone: a redirect isn't followed, and the body isn't read. */
  private post(endpoint: string, headers: Record<string, string>, body: Buffer): Promise<number> {
    if (this.closed) throw new Error('the server is closing')
    return new Promise((resolve, reject) => {
      const url = new URL(endpoint)
      const request = (url.protocol === 'http:' ? requestHttp : requestHttps)(url, {
        method: 'POST',
        headers,
        agent: false,
        lookup: publicLookup(this.options.resolve),
      })
      const timer = setTimeout(() => request.destroy(new Error('no answer')), TIMEOUT_MS)
      this.open.add(request)
      request.on('close', () => {
        clearTimeout(timer)
        this.open.delete(request)
      })
      request.on('response', (response) => {
        resolve(response.statusCode ?? 0)
        response.destroy()
      })
      request.on('error', reject)
      request.end(body)
    })
  }

  private isAllowedForTests(endpoint: string): boolean {
    return URL.canParse(endpoint) && new URL(endpoint).origin === this.options.allowedOrigin
  }
}

export function createKeys(): VapidKeys {
  const pair = createECDH('prime256v1')
  const publicKey = pair.generateKeys().toString('base64url')
  // a key that begins with a zero comes a byte short
  const privateKey = Buffer.from(pair.getPrivateKey('hex').padStart(64, '0'), 'hex').toString('base64url')
  return { privateKey, publicKey }
}
