import type { AddressInfo } from 'node:net'
import { onTestFinished, test } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { startBackEnd } from './testKit'

test('an open app asks the first host again when the one that it was sent to is gone', async () => {
  const backEnd = await startBackEnd()
  const first = new WebSocketServer({ port: 0 })
  onTestFinished(async () => {
    first.close()
    await backEnd.end()
  })
  let present = 'one.test'
  first.on('connection', (socket) => socket.send(JSON.stringify({ t: 'c', d: { t: 'r', d: present } })))
  let cut = () => {}
  class MovingSocket extends WebSocket {
    constructor(url: string) {
      const { host, pathname, search } = new URL(url)
      const ports = new Map([
        ['first.test', (first.address() as AddressInfo).port],
        [present, backEnd.server.port],
      ])
      super(`ws://localhost:${ports.get(host) ?? 1}${pathname}${search}`)
      cut = () => this.terminate()
    }
  }
  const addresses = { database: 'http://first.test' }
  const anna = await backEnd.join('anna', undefined, { addresses, WebSocket: MovingSocket })
  const name = anna.database.ref(`userz/${anna.auth.currentUser?.uid}/_/name`)
  await name.set('Anna')
  present = 'two.test'
  cut()
  await name.set('Anne')
})
