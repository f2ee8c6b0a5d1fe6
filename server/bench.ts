import { type ChildProcess, fork } from 'node:child_process'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import { pushKey } from '../src/util/dbKey'
import { storeBenchFamilies } from './testing/benchFamilies'

export interface ServerFigures {
  families: number
  devices: number
  records: number
  /** From a save on one device to its arrival on the family's last one. */
  medianMs: number
  p95Ms: number
  /** The same way through a server that only passes messages on. */
  relayMedianMs: number
  memoryMb: number
}

interface Options {
  families: number
  devicesPerFamily?: number
  /** Stored before the measurement begins. */
  recordsPerFamily?: number
  /** In turn by all families; each saves once a second without it. */
  savesPerSecond?: number
  seconds?: number
}

/** Measures the back end with every family connected and saving. */
export async function benchServer({
  families,
  devicesPerFamily = 5,
  recordsPerFamily = 1000,
  savesPerSecond = families,
  seconds = 5,
}: Options): Promise<ServerFigures> {
  const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-bench-'))
  // not in the server's process, which would keep the memory that this takes
  await storeBenchFamilies(dataDir, families, recordsPerFamily)
  // built as `npm start` builds the server
  const child = fork(process.env.BENCH_SERVER ?? '', [dataDir, String(families)], { execArgv: [] })
  try {
    const { port, relayPort, tokens } = (await message(child)) as { port: number; relayPort: number; tokens: string[] }
    const relayMs = await measureRelay(relayPort, devicesPerFamily)
    const arrivals = new Map<string, { sentMs: number; missing: number }>()
    const times: number[] = []
    const arrived = (key: string) => {
      const save = arrivals.get(key)
      if (save && --save.missing === 0) times.push(performance.now() - save.sentMs)
    }
    const phones: BenchDevice[][] = []
    for (const [f, token] of tokens.entries()) {
      const idToken = await signIn(port, token)
      phones.push(
        await Promise.all(
          Array.from({ length: devicesPerFamily }, () => connect(port, idToken, `family${f}`, `user${f}`, arrived)),
        ),
      )
    }
    const saves = savesPerSecond * seconds
    const begin = performance.now()
    for (let i = 0; i < saves; i++) {
      const due = begin + (i * 1000) / savesPerSecond
      while (performance.now() < due) await new Promise((resolve) => setTimeout(resolve, 1))
      const key = pushKey()
      arrivals.set(key, { sentMs: performance.now(), missing: devicesPerFamily })
      phones[i % families]?.[0]?.save(key)
    }
    const end = performance.now() + 5000
    while (times.length < saves && performance.now() < end) await new Promise((resolve) => setTimeout(resolve, 5))
    if (times.length < saves) throw new Error(`${saves - times.length} of ${saves} saves did not arrive`)
    child.send('memory')
    const memory = (await message(child)) as number
    for (const device of phones.flat()) device.close()
    return {
      families,
      devices: families * devicesPerFamily,
      records: families * recordsPerFamily,
      medianMs: rounded(quantile(times, 0.5)),
      p95Ms: rounded(quantile(times, 0.95)),
      relayMedianMs: rounded(quantile(relayMs, 0.5)),
      memoryMb: Math.round(memory / 1_048_576),
    }
  } finally {
    child.disconnect()
  }
}

interface BenchDevice {
  save(key: string): void
  close(): void
}

let connected = 0

/** A device that takes part as the app does: it subscribes, reads its stream and removes what it has read. */
async function connect(
  port: number,
  idToken: string,
  family: string,
  user: string,
  arrived: (key: string) => void,
): Promise<BenchDevice> {
  // one household may not have all connections, so these come from many addresses, all of this machine
  const localAddress = `127.0.1.${1 + (connected++ % 100)}`
  const socket = new WebSocket(`ws://127.0.0.1:${port}/.ws?v=5`, { localAddress, perMessageDeflate: false })
  const path = `familyz/${family}/trackz/${user}`
  const device = pushKey()
  let count = 0
  const ask = (a: string, b: object) => {
    socket.send(JSON.stringify({ t: 'd', d: { r: ++count, a, b } }))
    return count
  }
  await new Promise((resolve) => socket.once('message', resolve))
  await new Promise<void>((ready, fail) => {
    const last = [
      ask('auth', { cred: idToken }),
      ask('p', { p: `/subscriptionz/${path}/${device}`, d: true }),
      ask('q', { p: `/streamz/${path}/${device}`, h: '' }),
    ].at(-1)
    socket.on('message', (data) => {
      const { d } = JSON.parse(data.toString()) as {
        d: { r?: number; a?: string; b: { s?: string; p: string; d: Record<string, unknown> | null } }
      }
      if (d.r === last) d.b.s === 'ok' ? ready() : fail(new Error(d.b.s))
      if (d.a !== 'd' || d.b.d === null) return
      const place = d.b.p.split('/')
      if (place.length < 7) return
      ask('p', { p: `/${d.b.p}`, d: null })
      for (const key of Object.keys(d.b.d)) arrived(key)
    })
  })
  return {
    save: (key) =>
      ask('m', {
        p: `/instreamz/${path}/${pushKey()}`,
        d: { value: { [key]: { type: 'DIAPER', beginDt: Date.now(), updateDt: Date.now(), etag: key } } },
      }),
    close: () => socket.terminate(),
  }
}

export async function signIn(port: number, token: string): Promise<string> {
  const response = await fetch(`http://localhost:${port}/v1/accounts:signInWithCustomToken`, {
    method: 'POST',
    body: JSON.stringify({ token, returnSecureToken: true }),
  })
  return ((await response.json()) as { idToken: string }).idToken
}

async function measureRelay(port: number, devices: number): Promise<number[]> {
  const sockets = await Promise.all(
    Array.from({ length: devices }, async () => {
      const socket = new WebSocket(`ws://localhost:${port}`, { perMessageDeflate: false })
      await new Promise((resolve) => socket.once('open', resolve))
      return socket
    }),
  )
  const times: number[] = []
  for (let i = 0; i < 300; i++) {
    const begin = performance.now()
    const all = Promise.all(sockets.map((socket) => new Promise((resolve) => socket.once('message', resolve))))
    sockets[0]?.send('x'.repeat(300))
    await all
    times.push(performance.now() - begin)
    await new Promise((resolve) => setTimeout(resolve, 2))
  }
  for (const socket of sockets) socket.terminate()
  return times
}

export const message = (child: ChildProcess) =>
  new Promise<unknown>((resolve, reject) => {
    const ended = (code: unknown) => reject(new Error(`the measured server ended with ${code}`))
    child.once('exit', ended)
    child.once('message', (what) => {
      child.off('exit', ended)
      resolve(what)
    })
  })

const quantile = (values: number[], part: number): number =>
  [...values].sort((a, b) => a - b)[Math.floor((values.length - 1) * part)] ?? Number.NaN
const rounded = (value: number) => Math.round(value * 100) / 100
