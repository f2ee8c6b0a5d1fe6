import { createECDH, type ECDH, randomBytes } from 'node:crypto'
import { createServer, type IncomingHttpHeaders } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { decrypt } from 'http_ece'
import type { PushedAlert, WebPushSubscription } from '../../src/commons/reminder/schedule'

/** One browser's place at the push service. */
export interface Mailbox {
  subscription: WebPushSubscription
  /** What the service answers; it keeps a message only with 201, and never answers with 0. */
  status: number
  /** The headers of every request, taken or not. */
  requests: IncomingHttpHeaders[]
  /** Opened with the browser's key. */
  messages: PushedAlert[]
}

/** A browser maker's push service, on loopback. */
export async function startPushService() {
  const boxes = new Map<string, { box: Mailbox; privateKey: ECDH }>()
  const server = createServer(async (request, response) => {
    const body = await buffer(request)
    const { box, privateKey } = boxes.get(request.url ?? '') ?? {}
    if (!box || !privateKey) return response.writeHead(404).end()
    box.requests.push(request.headers)
    if (body.length > 4096) return response.writeHead(413).end()
    const text = decrypt(body, { version: 'aes128gcm', privateKey, authSecret: box.subscription.keys.auth })
    if (box.status === 201) box.messages.push(JSON.parse(text.toString()) as PushedAlert)
    return box.status && response.writeHead(box.status, { Location: box.subscription.endpoint }).end()
  })
  let connections = 0
  server.on('connection', () => connections++)
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  const { port } = server.address() as AddressInfo
  const origin = `http://127.0.0.1:${port}`
  return {
    origin,
    port,
    connections: () => connections,
    subscribe(): Mailbox {
      const privateKey = createECDH('prime256v1')
      const keys = { p256dh: privateKey.generateKeys('base64url'), auth: randomBytes(16).toString('base64url') }
      const path = `/${randomBytes(12).toString('hex')}`
      const box: Mailbox = { subscription: { endpoint: origin + path, keys }, status: 201, requests: [], messages: [] }
      boxes.set(path, { box, privateKey })
      return box
    },
    async close() {
      server.closeAllConnections()
      await new Promise((done) => server.close(done))
    },
  }
}
