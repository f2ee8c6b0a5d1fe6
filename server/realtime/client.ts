import { randomBytes } from 'node:crypto'
import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'
import { isObject } from '../../src/util/value'
import type { Release } from '../budget'
import { guard } from '../guard'
import type { Request } from '../http/respond'
import { messageOf } from '../log'
import { FrameReader } from './frames'
import { type Line, Session } from './session'
import type { Share } from './shares'
import type { World } from './world'

/** What any piece on its way costs beside its content. */
const PIECE_BYTES = 256
/** Time for the reason of a hang-up to reach the client. */
const GOODBYE_MS = 200

/** One WebSocket of the tree database: frames in and messages out, within the share and the turn of whoever is on it. */
export class Client implements Line {
  readonly session: Session
  heardDt = performance.now()
  private readonly frames = new FrameReader()
  private readonly inbox: string[] = []
  private readonly arriving: Release[] = []
  private readonly remote: string
  private timer: NodeJS.Timeout | undefined

  constructor(
    private readonly world: World,
    private readonly socket: WebSocket,
    bytes: Duplex,
    { http, remote }: Request,
  ) {
    this.remote = remote
    this.session = new Session(world, this)
    // counted as they come: a frame that never ends is held all the same
    bytes.prependListener('data', (piece: Buffer) => {
      const release = this.take('arriving', piece.length + PIECE_BYTES)
      if (release) this.arriving.push(release)
      else this.hangUp(1009, 'too much at once')
    })
    socket.on('message', (data) => {
      this.heardDt = performance.now()
      this.inbox.push(data.toString())
      if (!this.timer) this.work()
    })
    const hello = {
      ts: world.backend.now(),
      v: '5',
      h: http.headers.host ?? 'localhost',
      s: randomBytes(16).toString('hex'),
    }
    this.send({ t: 'c', d: { t: 'h', d: hello } })
  }

  get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN
  }

  take(what: Share, amount: number): Release | undefined {
    return this.world.shares.take(what, this.session.user, this.remote, amount)
  }

  push(message: unknown): void {
    this.send({ t: 'd', d: message })
  }

  drop(): void {
    this.socket.terminate()
  }

  /** The socket is gone. What it sent last and got no answer for, the client sends again. */
  close(): void {
    clearTimeout(this.timer)
    this.releaseArrived()
    this.session.close()
  }

  private send(message: unknown): void {
    if (!this.isOpen) return
    const text = JSON.stringify(message)
    const release = this.take('leaving', text.length + PIECE_BYTES)
    // a client that reads this much slower than it is sent to starts over
    if (release) this.socket.send(text, release)
    else this.drop()
  }

  private work(): void {
    const { backend, pace } = this.world
    while (this.isOpen && this.inbox.length) {
      const who = this.session.user?.uid ?? this.remote
      const waitMs = pace.waitMs(who)
      if (waitMs > 0) {
        this.socket.pause()
        this.timer = setTimeout(
          guard(
            backend.log,
            'turn',
            () => this.resume(),
            () => this.drop(),
          ),
          waitMs,
        )
        return
      }
      pace.run(who, () => this.read(this.inbox.shift() ?? ''))
    }
    if (this.frames.isBetweenMessages) this.releaseArrived()
  }

  private resume(): void {
    this.timer = undefined
    if (this.isOpen) this.socket.resume()
    this.work()
  }

  private read(frame: string): void {
    try {
      const message = this.frames.read(frame)
      if (!isObject(message)) return
      if (message.t === 'd') this.session.handle(message.d)
      else if (message.t === 'c' && isObject(message.d) && message.d.t === 'p')
        this.send({ t: 'c', d: { t: 'o', d: null } })
    } catch (error) {
      this.hangUp(1007, messageOf(error))
    }
  }

  private hangUp(code: number, reason: string): void {
    if (this.isOpen) {
      this.world.backend.log('connection closed', { reason })
      this.socket.close(code)
      setTimeout(() => this.drop(), GOODBYE_MS).unref()
    }
    this.socket.pause()
  }

  private releaseArrived(): void {
    for (const release of this.arriving.splice(0)) release()
  }
}
