import { randomBytes } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'
import { isObject } from '../../src/util/value'
import { guard } from '../guard'
import { Sockets } from '../http/sockets'
import { messageOf } from '../log'
import { FrameReader, MAX_MESSAGE } from './frames'
import { Session, type World } from './session'

/** Clients send something every 45 seconds; one that was silent this long is gone, even if the network never said so. */
const SILENCE_MS = 120_000
const SWEEP_MS = 15_000
/** A client that reads this much slower than it is sent to starts over. */
const MAX_UNSENT = 64 * 1024 * 1024

interface Client {
  socket: WebSocket
  session: Session
  heardDt: number
}

/** The tree database over WebSocket. */
export class RealtimeServer {
  private readonly sockets: Sockets
  private readonly clients = new Set<Client>()
  private readonly sweeper: NodeJS.Timeout

  constructor(private readonly world: World) {
    const { backend } = world
    this.sockets = new Sockets(backend.log, MAX_MESSAGE)
    backend.watch((changes) => world.listeners.tell(changes))
    backend.watch((changes) => this.recheckAccess(changes.map(([path]) => path)))
    this.sweeper = setInterval(() => this.sweep(), SWEEP_MS)
    this.sweeper.unref()
  }

  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    this.sockets.accept(request, socket, head, (webSocket) =>
      this.connect(webSocket, request.headers.host ?? 'localhost'),
    )
  }

  /** Ends the sessions of an account that is deleted or blocked. */
  signOut(uid: string): void {
    this.forEach('signing out', ({ session }) => session.user?.uid === uid && session.revoke('invalid_token'))
  }

  get connections(): number {
    return this.clients.size
  }

  close(): void {
    clearInterval(this.sweeper)
    this.sockets.close()
    this.forEach('disconnect', (client) => this.disconnect(client))
  }

  private connect(socket: WebSocket, host: string): void {
    const { backend } = this.world
    const send = (message: unknown) => {
      if (socket.readyState !== socket.OPEN) return
      socket.send(JSON.stringify(message))
      if (socket.bufferedAmount > MAX_UNSENT) socket.terminate()
    }
    const session = new Session(
      this.world,
      (d) => send({ t: 'd', d }),
      () => socket.terminate(),
    )
    const client: Client = { socket, session, heardDt: performance.now() }
    const frames = new FrameReader()
    this.clients.add(client)
    socket.on('message', (data) => {
      client.heardDt = performance.now()
      try {
        const message = frames.read(data.toString())
        if (!isObject(message)) return
        if (message.t === 'd') session.handle(message.d)
        else if (message.t === 'c' && isObject(message.d) && message.d.t === 'p')
          send({ t: 'c', d: { t: 'o', d: null } })
      } catch (error) {
        backend.log('connection closed', { reason: messageOf(error) })
        socket.close(1007)
      }
    })
    socket.on(
      'close',
      guard(backend.log, 'disconnect', () => this.disconnect(client)),
    )
    send({ t: 'c', d: { t: 'h', d: { ts: backend.now(), v: '5', h: host, s: randomBytes(16).toString('hex') } } })
  }

  private disconnect(client: Client): void {
    if (this.clients.delete(client)) client.session.close()
  }

  /** A client for whom it fails loses its connection, since it might keep a right that has ended; the others have their turn. */
  private forEach(what: string, work: (client: Client) => void): void {
    for (const client of this.clients)
      guard(this.world.backend.log, what, work, () => client.socket.terminate())(client)
  }

  private sweep(): void {
    this.forEach('sweep', (client) => {
      if (performance.now() - client.heardDt > SILENCE_MS) client.socket.terminate()
      else if (client.session.expiresDt < this.world.backend.now()) client.session.revoke('expired_token')
    })
  }

  /** Somebody joined or left a family, was invited or was blocked: those who may no longer listen stop hearing at once. */
  private recheckAccess(paths: string[]): void {
    const keys = new Set<string>()
    for (const path of paths) {
      const [root, a, b, c] = path.split('/')
      if (root === 'familyz' && (b === undefined || b === 'userKeyz')) {
        keys.add(a as string)
        if (c) keys.add(c)
      } else if (root === 'familyInvitez' && b) keys.add(b)
      else if (root === 'blockedUserKeyz' || (root === 'userz' && b === 'familyKeyz')) keys.add(a as string)
    }
    if (!keys.size) return
    const concerns = (path: string) => path.split('/').some((key) => keys.has(key))
    // who left a family may no longer see its people either, wherever those are
    this.forEach('check of rights', ({ session }) =>
      session.recheck(session.user && keys.has(session.user.uid) ? () => true : concerns),
    )
  }
}
