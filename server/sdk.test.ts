import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { deleteApp, type FirebaseApp, initializeApp } from 'firebase/app'
import { connectAuthEmulator, createUserWithEmailAndPassword, getAuth, inMemoryPersistence, setPersistence } from 'firebase/auth'
import { connectDatabaseEmulator, getDatabase, onValue, ref, set } from 'firebase/database'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningServer, startServer } from './index'

let server: RunningServer
const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-sdk-'))
const apps: FirebaseApp[] = []
beforeAll(async () => {
  server = await startServer({ port: 0, dataDir })
})
afterAll(async () => {
  await Promise.all(apps.map(deleteApp))
  await server.close()
  rmSync(dataDir, { recursive: true })
})

test('sign up, write, listen', async () => {
  const app = initializeApp({ apiKey: 'key', projectId: 'kuvi', appId: 'a', databaseURL: 'http://localhost?ns=kuvi' }, 'a')
  apps.push(app)
  const auth = getAuth(app)
  await setPersistence(auth, inMemoryPersistence)
  connectAuthEmulator(auth, server.url, { disableWarnings: true })
  const db = getDatabase(app)
  connectDatabaseEmulator(db, 'localhost', server.port)
  const { user } = await createUserWithEmailAndPassword(auth, 'anna@example.org', 'secret1')
  await set(ref(db, `userz/${user.uid}/_`), { name: 'Anna' })
  const value = await new Promise((resolve) => onValue(ref(db, `userz/${user.uid}/_`), (snap) => resolve(snap.val())))
  expect(value).toEqual({ name: 'Anna' })
})
