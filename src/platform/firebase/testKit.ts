import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import { type ServerOptions, startServer } from '../../../server/index'
import { createFirebase, type FirebaseOptions, memoryStore } from './index'

/** The real server in this process, and devices that talk to it. It can be stopped and started again on the same port and data. */
export async function startBackEnd(options: Partial<ServerOptions> = {}) {
  const { dataDir = mkdtempSync(join(tmpdir(), 'kuvi-client-')) } = options
  let aheadMs = 0
  const now = () => Date.now() + aheadMs
  let server = await startServer({ port: 0, now, ...options, dataDir })
  const { port, url } = server
  const devices: ReturnType<typeof createFirebase>[] = []

  /** A device that keeps its data in the map: give another one the same map, and it's the same device after a restart. */
  function device(kept = new Map<string, string>(), options: Partial<FirebaseOptions> = {}) {
    const made = createFirebase({
      url,
      store: memoryStore(kept),
      WebSocket,
      ...options,
    })
    devices.push(made)
    return Object.assign(made, { kept })
  }

  return {
    url,
    dataDir,
    device,
    get server() {
      return server
    },
    async join(name: string, kept?: Map<string, string>, options?: Partial<FirebaseOptions>) {
      const made = device(kept, options)
      await made.auth.createUserWithEmailAndPassword(`${name}@example.org`, 'secret1')
      return made
    },
    async logIn(name: string, kept?: Map<string, string>, options?: Partial<FirebaseOptions>) {
      const made = device(kept, options)
      await made.auth.signInWithEmailAndPassword(`${name}@example.org`, 'secret1')
      return made
    },
    get aheadMs() {
      return aheadMs
    },
    /** Lets time pass on the server. */
    pass(ms: number) {
      aheadMs += ms
    },
    stopServer: () => server.close(),
    async startServer() {
      server = await startServer({ port, now, ...options, dataDir })
    },
    /** Stops the server, copies its folder, and goes on. The answer puts the copy back, in the same way. */
    async copy() {
      const copyDir = mkdtempSync(join(tmpdir(), 'kuvi-copy-'))
      const replace = async (from: string, to: string) => {
        await server.close()
        rmSync(to, { recursive: true })
        cpSync(from, to, { recursive: true })
        server = await startServer({ port, now, ...options, dataDir })
      }
      await replace(dataDir, copyDir)
      return async () => {
        await replace(copyDir, dataDir)
        rmSync(copyDir, { recursive: true })
      }
    },
    async end() {
      await Promise.all(devices.map((made) => made.close()))
      await server.close()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

/** A network that takes the next request of a kind to the server and loses the answer, with the connection. */
export function losingAnswers() {
  const network = { losesNext: '' }
  class LosingSocket extends WebSocket {
    override send(text: string) {
      super.send(text)
      if (!network.losesNext || !text.includes(`"a":"${network.losesNext}"`)) return
      network.losesNext = ''
      this.onmessage = null
      setTimeout(() => this.terminate(), 50)
    }
  }
  return { network, WebSocket: LosingSocket }
}

/** A network on which what the server sends about a path waits until it is let through, one message at a time. */
export function holdingBack(path: string) {
  const network = { holds: false, waiting: [] as (() => void)[], cut: (): void => undefined }
  class SlowSocket extends WebSocket {
    constructor(url: string) {
      super(url)
      network.cut = () => this.terminate()
    }
    override emit(event: string, ...args: unknown[]): boolean {
      const pass = () => super.emit(event, ...args)
      if (!network.holds || event !== 'message' || !String(args[0]).includes(path)) return pass()
      network.waiting.push(pass)
      return true
    }
  }
  return { network, WebSocket: SlowSocket }
}

export type Device = Awaited<ReturnType<Awaited<ReturnType<typeof startBackEnd>>['join']>>
