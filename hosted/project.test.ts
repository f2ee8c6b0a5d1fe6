import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { startTestServer } from '../server/testing/kit'
import { createFirebase, memoryStore } from '../src/platform/firebase'
import { appSettings, readProject } from './project'

const given = { apiKey: 'key', projectId: 'kuvi', databaseURL: 'https://kuvi-default-rtdb.firebaseio.com' }
const inEurope = 'https://kuvi-default-rtdb.europe-west1.firebasedatabase.app'

test.each([
  [{ ...given, databaseURL: undefined }, 'lacks "databaseURL"'],
  [{ ...given, region: 'europe-west1' }, 'lies in us-central1'],
  [{ ...given, databaseURL: inEurope }, '"region": "europe-west1"'],
])('a project.json that would make an app without its database is refused (%#)', (fields, reason) => {
  expect(() => readProject(JSON.stringify(fields))).toThrow(reason)
})

test('the functions are called in the region of the database', () => {
  const project = readProject(JSON.stringify({ ...given, databaseURL: inEurope, region: 'europe-west1' }))
  expect(appSettings(project).VITE_FUNCTIONS_URL).toBe('https://europe-west1-kuvi.cloudfunctions.net')
})

test('the app finds its database on the host that it is sent to', async () => {
  const servers = await startTestServer()
  const first = new WebSocketServer({ port: 0 })
  onTestFinished(async () => {
    first.close()
    await servers.stop()
  })
  const shared = 's-usc1c-nss-1.firebaseio.com'
  first.on('connection', (socket) => socket.send(JSON.stringify({ t: 'c', d: { t: 'r', d: shared } })))
  class HostedSocket extends WebSocket {
    constructor(url: string) {
      const { host, pathname, search, searchParams } = new URL(url)
      const isThere = host === shared && searchParams.get('ns') === 'kuvi-default-rtdb'
      const port = isThere ? servers.server.port : (first.address() as AddressInfo).port
      super(`ws://localhost:${port}${pathname}${search}`)
    }
  }
  const { VITE_DATABASE_URL: database } = appSettings(readProject(JSON.stringify(given)))
  const { url } = servers.server
  const app = createFirebase({ url, addresses: { database }, store: memoryStore(), WebSocket: HostedSocket })
  const { user } = await app.auth.createUserWithEmailAndPassword('anna@example.org', 'secret1')
  await app.database.ref(`userz/${user.uid}/_/name`).set('Anna')
  await app.close()
})
