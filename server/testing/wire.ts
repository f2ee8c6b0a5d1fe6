import { WebSocket } from 'ws'
import { until } from './kit'

interface Message {
  r?: number
  a?: string
  b: { s: string; p: string; d: unknown }
}

/** A client of the tree database that sends just what it is told to, also what no real one would. */
export class Wire {
  /** What the server sent without being asked. */
  readonly events: Message[] = []
  closed = false
  private readonly waiting = new Map<number, (status: string) => void>()
  private count = 0

  private constructor(readonly socket: WebSocket) {
    socket.on('error', () => {})
    socket.on('close', () => {
      this.closed = true
      for (const answer of this.waiting.values()) answer('closed')
    })
    socket.on('message', (data) => {
      const { t, d } = JSON.parse(data.toString()) as { t: string; d: Message }
      if (t !== 'd') return
      if (d.r === undefined) this.events.push(d)
      else this.waiting.get(d.r)?.(d.b.s)
    })
  }

  static async open(port: number, idToken?: string, headers?: Record<string, string>): Promise<Wire> {
    const wire = new Wire(new WebSocket(`ws://localhost:${port}/.ws?v=5`, { headers }))
    await until(() => wire.socket.readyState !== WebSocket.CONNECTING)
    if (idToken) await wire.ask('auth', { cred: idToken })
    return wire
  }

  /** The status of the answer, or "closed". A body that is a text goes as it is. */
  ask(action: string, body: object | string): Promise<string> {
    if (this.socket.readyState !== WebSocket.OPEN) return Promise.resolve('closed')
    const r = ++this.count
    const b = typeof body === 'string' ? body : JSON.stringify(body)
    this.socket.send(`{"t":"d","d":{"r":${r},"a":"${action}","b":${b}}}`)
    return new Promise((resolve) => this.waiting.set(r, resolve))
  }
}

/** An operation of the accounts, with the answer's fields or its error's message. */
export async function askAccounts(port: number, operation: string, fields: object, headers?: Record<string, string>) {
  const response = await fetch(`http://localhost:${port}/v1/accounts:${operation}`, {
    method: 'POST',
    headers,
    body: JSON.stringify(fields),
  })
  const answer = (await response.json()) as { localId: string; idToken: string; error?: { message: string } }
  return { uid: answer.localId, idToken: answer.idToken, error: answer.error?.message }
}

/** An action of the callable function: "ok", or the code of its refusal. */
export async function askAction(port: number, idToken: string, action: string, args: object): Promise<string> {
  const response = await fetch(`http://localhost:${port}/kuvi/own/app`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${idToken}` },
    body: JSON.stringify({ data: { action, ...args } }),
  })
  return ((await response.json()) as { error?: { status: string } }).error?.status ?? 'ok'
}

/** What makes a family. */
export const newFamily = (name: string, uid: string) => ({
  [`familyz/${name}/userKey`]: uid,
  [`familyz/${name}/userKeyz/${uid}`]: true,
  [`userz/${uid}/familyKeyz/${name}`]: true,
})

/** A new account with a family of the same name, and its connection. */
export async function wireFamily(port: number, name: string) {
  const { uid, idToken } = await askAccounts(port, 'signUp', { email: `${name}@example.org`, password: 'secret1' })
  const wire = await Wire.open(port, idToken)
  await wire.ask('m', { p: '/', d: newFamily(name, uid) })
  const trackz = `familyz/${name}/trackz/${uid}`
  const save = (key: string, fields: object = {}) =>
    wire.ask('p', {
      p: `instreamz/${trackz}/k`,
      d: { value: { [key]: { type: 'DIAPER', beginDt: 1, updateDt: Date.now(), etag: key, ...fields } } },
    })
  return { uid, idToken, wire, trackz, save }
}

/** The request that opens a WebSocket, for a bare socket. */
export const upgradeTo = (path: string): string =>
  `GET ${path} HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: ${'A'.repeat(22)}==\r\n\r\n`
