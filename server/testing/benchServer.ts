import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocketServer } from 'ws'
import { Backend } from '../backend'
import { startServer } from '../index'

/** The server half of the benchmark, in a process of its own: its memory is then the server's alone. */
const [families = 1, records = 0] = process.argv.slice(2).map(Number)
const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-bench-'))
process.on('exit', () => rmSync(dataDir, { recursive: true, force: true }))

const backend = new Backend(join(dataDir, 'kuvi.db'), () => Date.now() - 86_400_000)
for (let f = 0; f < families; f++)
  backend.atomic(() => {
    const [family, user] = [`family${f}`, `user${f}`]
    backend.tree.update({
      [`familyz/${family}`]: { userKey: user, userKeyz: { [user]: true } },
      [`userz/${user}/familyKeyz/${family}`]: true,
    })
    for (let r = 0; r < records; r++) {
      const etag = `e${r}`
      const record = {
        type: 'FEED',
        feedType: 'BOTTLE',
        beginDt: 1.7e12 + r * 60_000,
        updateDt: 1.7e12,
        etag,
        childKey: 'child',
        userKey: user,
        createUserKey: user,
        bottleVolume: '120 ml',
        note: 'as usual, a bit sleepy',
      }
      backend.records.put(
        family,
        `record${r}`,
        { json: JSON.stringify(record), changedDt: 1.7e12, etag, createUserKey: user, deleted: false },
        'child',
      )
    }
  })
await backend.close()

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
process.on('message', () => process.send?.(process.memoryUsage().rss))
const { port: relayPort } = relay.address() as { port: number }
process.send?.({
  port: server.port,
  relayPort,
  tokens: Array.from({ length: families }, (_, f) => server.accounts.customToken(`user${f}`)),
})
