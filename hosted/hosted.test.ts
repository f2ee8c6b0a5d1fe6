import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { Backend } from '../server/backend'
import { consume } from '../server/family/consume'
import { nullLogger } from '../server/log'
import { createFamily, invite, outcome, type Phone, startTestServer, until } from '../server/testing/kit'
import { random } from '../server/testing/random'
import { createFirebase, memoryStore } from '../src/platform/firebase'
import { DAY } from '../src/util/date'
import type { Value } from '../src/util/treeValue'
import { connect } from './services'
import { startServer } from './testing/standIn'

const diaper = (updateDt: number, etag: string) => ({ type: 'DIAPER', beginDt: 1, updateDt, etag })

test('several machines at once keep every record as one server has it', async () => {
  const servers = await startTestServer()
  const phones = [await servers.join('a'), await servers.join('b'), await servers.join('c')] as [Phone, Phone, Phone]
  await createFamily(phones[0], 'F')
  for (const guest of phones.slice(1)) await invite(phones[0], guest, 'F')
  const one = new Backend(':memory:')
  const save = (phone: Phone, key: string, record: Value) => {
    consume(one, 'F', phone.uid, { value: { [key]: record } })
    return phone.database
      .ref(`instreamz/familyz/F/trackz/${phone.uid}`)
      .push()
      .set({ value: { [key]: record } })
  }
  const sync = async () =>
    ((await phones[0].call('/family/trackz/sync2', { familyKey: 'F' })) as { trackz: object }).trackz
  const keys = Array.from({ length: 12 }, (_, i) => `t${i}`)
  await Promise.all(keys.map((key) => save(phones[0], key, diaper(1, 'first'))))
  await sync()
  const next = random(3)
  // each answer takes in what waits, on the next machine, while more comes in
  await Promise.all(
    phones.map(async (phone, i) => {
      for (let count = 0; count < 60; count++) {
        const dt = 10 + next(200)
        await save(phone, `t${next(12)}`, next(5) === 0 ? { deleteDt: dt } : diaper(dt, `e${count}-${i}`))
        if (count % 3 === 0) await sync()
      }
    }),
  )
  expect(await sync()).toEqual(
    Object.fromEntries(keys.map((key) => [key, JSON.parse(one.records.get('F', key)?.json ?? '')])),
  )
  await one.close()
  await servers.stop()
})

test('a record counts as unconfirmed in the app until a function has taken it in', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-hosted-'))
  const server = await startServer({ port: 0, dataDir }, [])
  const { auth, database, close } = createFirebase({ url: server.url, store: memoryStore(), WebSocket })
  const { uid } = await auth.createUserWithEmailAndPassword('anna@example.org', 'secret1').then(({ user }) => user)
  await database.ref().update({
    'familyz/F/userKey': uid,
    [`familyz/F/userKeyz/${uid}`]: true,
    [`userz/${uid}/familyKeyz/F`]: true,
  })
  const queue = database.ref(`instreamz/familyz/F/trackz/${uid}`)
  // it would keep the functions from reading the rest
  const unreadable = { value: { t: { ...diaper(1, 'x'), foodz: { hasOwnProperty: true } } } }
  expect(await outcome(queue.push().set(unreadable))).toBe('database/permission-denied')
  queue.on('value', () => {})
  await queue.push().update({ value: { t: diaper(1, 'a') } })
  expect(await database.unconfirmed(`instreamz/familyz/F/trackz/${uid}`)).toEqual([{ value: { t: diaper(1, 'a') } }])
  await server.machines.add(server.port, 0)
  await until(async () => (await database.unconfirmed(`instreamz/familyz/F/trackz/${uid}`)).length === 0)
  await close()
  await server.close()
  rmSync(dataDir, { recursive: true })
})

test('what still waited when its family was erased leaves no record', async () => {
  const servers = await startTestServer()
  const project = { projectId: 'kuvi', databaseURL: `${servers.server.url}?ns=kuvi` }
  const { database } = connect(nullLogger, Date.now, project, 'late')
  const entry = database.ref('instreamz/familyz/erased/trackz/anna/k')
  await entry.set({ value: { t: diaper(1, 'a') } })
  await until(async () => !(await entry.get()).exists())
  expect((await database.ref('recordz/erased').get()).val()).toBeNull()
  database.goOffline()
  await servers.stop()
})

test('what was counted of somebody’s attempts is gone the day after', async () => {
  let aheadMs = 0
  const servers = await startTestServer({ now: () => Date.now() + aheadMs })
  const owner = await servers.join('owner')
  await createFamily(owner, 'F')
  await owner.call('/familyInvite/create', { email: 'ben@example.org', familyKey: 'F', name: 'Ben' })
  const { port } = servers.server
  const { database } = connect(
    nullLogger,
    Date.now,
    { projectId: 'kuvi', databaseURL: `http://localhost:${port}?ns=kuvi` },
    'counts',
  )
  const counted = async () => (await database.ref('limitz').get()).numChildren()
  await servers.server.photos.sweep()
  expect(await counted()).toBeGreaterThan(0)
  aheadMs = 2 * DAY
  await servers.server.photos.sweep()
  expect([await counted(), Object.keys((await database.ref('commitz').get()).val())]).toEqual([0, ['F']])
  database.goOffline()
  await servers.stop()
})

test('limits count each account by itself, and strangers by the address that the front end has seen', async () => {
  const servers = await startTestServer()
  const { machines } = servers.server as unknown as Awaited<ReturnType<typeof startServer>>
  const [anna, ben] = [await servers.join('anna'), await servers.join('ben')]
  const find = { email: 'eva@example.org' }
  const ask = async (forwardedFor: string) => {
    const body = JSON.stringify({ data: { action: '/familyInvite/find', ...find } })
    const headers = { 'Content-Type': 'application/json', 'X-Forwarded-For': forwardedFor }
    return (await machines.call('app', body, headers))?.status
  }
  for (let i = 0; i < 20; i++) {
    await anna.call('/familyInvite/find', find)
    expect(await ask(`203.0.113.${i}, 198.51.100.1`)).toBe(200)
  }
  expect(await outcome(anna.call('/familyInvite/find', find))).toBe('functions/resource-exhausted')
  expect(await outcome(ben.call('/familyInvite/find', find))).toBe('ok')
  expect([await ask('203.0.113.99, 198.51.100.1'), await ask('203.0.113.99, 198.51.100.2')]).toEqual([429, 200])
  await servers.stop()
})
