/** The line between phones and the server, and what goes wrong on it: it is slow, is cut, or somebody else answers. */
import { request as ask, createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import type { Duplex } from 'node:stream'
import { wait } from '../src/util/async'

/** "lie" is the log-in page of a hotel's Wi-Fi, whatever was asked for; what is on "hold" waits until that is over. */
export type Fate = 'pass' | 'hold' | 'cut' | 'lie'

/** The live connection. */
export const LIVE = 'live'
/** What the back end is asked for after each gap. */
export const SYNC = '/family/trackz/sync2'

export class Line {
  private fate: Fate = 'pass'
  private what: readonly string[] = []
  private readonly sockets = new Set<Duplex>()
  private readonly entry = createServer((request, answer) => this.pass(request, answer))

  private constructor(private readonly port: number) {
    this.entry.on('upgrade', (request, socket: Duplex, head) => this.goLive(request, socket, head))
  }

  static async open(port: number): Promise<Line> {
    const line = new Line(port)
    await new Promise<void>((resolve) => line.entry.listen(0, resolve))
    return line
  }

  get address(): string {
    return `http://localhost:${(this.entry.address() as AddressInfo).port}/`
  }

  /** From now on, for these, or for all. */
  set(fate: Fate, ...what: string[]): void {
    this.fate = fate
    this.what = what
  }

  private async fateOf(what: string): Promise<Fate> {
    const fate = () => (this.what.length === 0 || this.what.includes(what) ? this.fate : 'pass')
    while (fate() === 'hold') await wait(50)
    return fate()
  }

  /** Ends what is live. Whether it may come back has been said before. */
  cut(): void {
    for (const socket of this.sockets) socket.destroy()
  }

  close(): void {
    this.cut()
    this.entry.closeAllConnections()
    this.entry.close()
  }

  private async pass(request: IncomingMessage, answer: ServerResponse): Promise<void> {
    const body = Buffer.concat(await request.toArray())
    const fate = await this.fateOf(toAction(body) ?? request.url ?? '')
    if (fate === 'cut') return void request.socket.destroy()
    if (fate === 'lie') return void answer.setHeader('content-type', 'text/html').end('<h1>Welcome to our Wi-Fi</h1>')
    const { headers, method, url: path } = request
    ask({ headers, method, path, port: this.port }, (from) => {
      answer.writeHead(from.statusCode ?? 502, from.headers)
      from.pipe(answer)
    })
      .on('error', () => answer.destroy())
      .end(body)
  }

  private async goLive({ rawHeaders, url }: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    socket.on('error', () => socket.destroy())
    if ((await this.fateOf(LIVE)) !== 'pass') return void socket.destroy()
    const server = connect(this.port, 'localhost')
    for (const [one, other] of [
      [socket, server],
      [server, socket],
    ] as const) {
      this.sockets.add(one)
      one.on('error', () => one.destroy())
      one.on('close', () => {
        this.sockets.delete(one)
        other.destroy()
      })
    }
    const lines = rawHeaders.flatMap((name, at) => (at % 2 ? [] : [`${name}: ${rawHeaders[at + 1]}`]))
    server.write([`GET ${url} HTTP/1.1`, ...lines, '', ''].join('\r\n'))
    server.write(head)
    server.pipe(socket).pipe(server)
  }
}

function toAction(body: Buffer): string | undefined {
  try {
    return JSON.parse(body.toString()).data.action
  } catch {
    return undefined
  }
}
