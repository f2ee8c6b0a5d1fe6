import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createFamily, type Phone, startTestServer, type TestServer } from '../server/testing/kit'

let servers: TestServer
let owner: Phone
beforeAll(async () => {
  servers = await startTestServer()
  owner = await servers.join('owner')
  await createFamily(owner, 'F')
})
afterAll(() => servers.stop())

async function ask(method: string, address: string, body?: Uint8Array<ArrayBuffer>) {
  const headers = { Authorization: `Bearer ${await owner.auth.currentUser?.getIdToken()}` }
  return fetch(`${servers.server.url}/v0/b/kuvi/o${address}`, { method, headers, ...(body && { body }) })
}

test('a photo may have 20 MB, and comes back as it was', async () => {
  const photo = Uint8Array.from({ length: 20 * 1024 * 1024 }, (_, i) => (i * 7) % 251)
  expect((await ask('POST', '?name=photo%2FF%2Flarge.enc', photo)).status).toBe(200)
  // a front end may decode what it hands on
  for (const name of ['photo%2FF%2Flarge.enc', 'photo/F/large.enc'])
    expect(Buffer.from(await (await ask('GET', `/${name}?alt=media`)).arrayBuffer()).equals(photo)).toBe(true)
  expect((await ask('POST', '?name=photo%2FF%2Flarge.enc', new Uint8Array(21 * 1024 * 1024))).status).toBe(413)
})

test('a photo stays while a record shows it that has only just been saved', async () => {
  for (let i = 0; i < 5; i++) {
    const address = `photo%2FF%2F${i}.enc`
    await ask('POST', `?name=${address}`, new Uint8Array(3))
    const record = { type: 'DIAPER', beginDt: 1, updateDt: i, etag: 'e', photo: { uri: `kuvi.photo.track:F/${i}.enc` } }
    await owner.database
      .ref(`instreamz/familyz/F/trackz/${owner.uid}`)
      .push()
      .set({ value: { [`t${i}`]: record } })
    expect((await ask('DELETE', `/${address}`)).status).toBe(409)
  }
})

test('everybody who is invited gets one mail, though the commits of a family get in each other’s way', async () => {
  const guests = ['a', 'b', 'c', 'd', 'e', 'f'].map((name) => `${name}@guests.test`)
  await Promise.all(guests.map((email) => owner.call('/familyInvite/create', { email, familyKey: 'F', name: 'Guest' })))
  const outbox = join(servers.dataDir, 'outbox')
  const mails = readdirSync(outbox).map((name) => readFileSync(join(outbox, name), 'utf8'))
  expect(guests.map((email) => mails.filter((mail) => mail.includes(`log in with ${email}`)).length)).toEqual(
    guests.map(() => 1),
  )
})
