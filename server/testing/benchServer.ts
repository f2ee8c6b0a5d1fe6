import { rmSync } from 'node:fs'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { WebSocketServer } from 'ws'
import { startServer } from '../index'

/** The server half of the benchmark, in a process of its own: its memory is then the server's alone. */
const [dataDir = '', count] = process.argv.slice(2)
const families = Number(count)
process.on('exit', () => rmSync(dataDir, { recursive: true, force: true }))

const server = await startServer({ port: 0, dataDir })
// the bound: the same number of devices, and nothing but passing on what one of them sends
const relay = new WebSocketServer({ port: 0 })
relay.on('connection', (socket) =>
  socket.on('message', (data) => {
    for (const client of relay.clients) client.send(data.toString())
  }),
)
await new Promise((resolve) => relay.once('listening', resolve))

process.on('disconnect', () => void server.close().then(() => process.exit()))
const delays = monitorEventLoopDelay({ resolution: 10 })
let before = process.cpuUsage()
/** What the thread has done since the last question. */
function work() {
  const { user, system } = process.cpuUsage(before)
  const longestMs = delays.max / 1e6
  before = process.cpuUsage()
  delays.reset()
  delays.enable()
  return { cpuMs: (user + system) / 1000, longestMs }
}
process.on('message', (what) => process.send?.(what === 'work' ? work() : process.memoryUsage().rss))
const { port: relayPort } = relay.address() as { port: number }
process.send?.({
  port: server.port,
  relayPort,
  tokens: Array.from({ length: families }, (_, f) => server.accounts.customToken(`user${f}`)),
})
