import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { range } from '~/util/list'
import { SqlTree } from '../../../server/store/tree'
import { until } from '../../../server/testing/kit'
import { runTreeScript, treeScripts } from '../../../server/testing/treeScripts'
import { newFamily } from '../../../server/testing/wire'
import type { ServiceError } from '../backend'
import { type Device, losingAnswers, startBackEnd } from './testKit'

let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let anna: Device
let tablet: Device
let uid = ''
beforeAll(async () => {
  backEnd = await startBackEnd()
  anna = await backEnd.join('anna')
  tablet = await backEnd.logIn('anna')
  uid = anna.auth.currentUser?.uid ?? ''
})
afterAll(() => backEnd.end())

const own = (device: Device, path: string) => device.database.ref(`userz/${uid}/_/${path}`)
const read = async (device: Device, path: string) => (await own(device, path).once('value')).val()

describe('sees and leaves the same as the official client', () => {
  for (const [i, script] of treeScripts.entries())
    test(script.name, async () => {
      const { seen, left } = await runTreeScript(script, anna.database, tablet.database, `userz/${uid}/_/script${i}`)
      expect(seen).toEqual(script.seen)
      expect(left).toEqual(script.left)
    })
})

test('a second read learns that another device has removed the value', async () => {
  await own(tablet, 'gone').set(1)
  expect(await read(anna, 'gone')).toBe(1)
  await own(tablet, 'gone').set(null)
  expect(await read(anna, 'gone')).toBeNull()
})

describe('offline', () => {
  test('listeners and reads answer from the local copy, and own writes show at once', async () => {
    await own(anna, 'off').set({ a: 1 })
    expect(await read(anna, 'off')).toEqual({ a: 1 })
    anna.database.goOffline()
    const seen: unknown[] = []
    own(anna, 'off').on('value', (snapshot) => seen.push(snapshot.val()))
    const written = own(anna, 'off/b').set(2)
    expect(await read(anna, 'off')).toEqual({ a: 1, b: 2 })
    anna.database.goOnline()
    await written
    own(anna, 'off').off()
    expect(seen).toEqual([{ a: 1, b: 2 }])
  })

  test('unsent writes outlive the end of the app and go out in order, over a fresh server as well', async () => {
    const phone = await backEnd.logIn('anna')
    await read(phone, 'queue')
    phone.database.goOffline()
    for (let n = 1; n <= 300; n++)
      own(phone, 'queue')
        .update({ last: n, [`k${n}`]: n })
        .catch(() => {})
    await phone.database.saved()
    // what the device holds at this moment is what a killed app leaves
    const left = new Map(phone.kept)
    await backEnd.stopServer()
    const again = backEnd.device(left)
    expect(await read(again, 'queue/last')).toBe(300)
    await backEnd.startServer()
    await until(async () => (await read(tablet, 'queue/last')) === 300)
    expect(Object.keys((await read(tablet, 'queue')) as object)).toHaveLength(301)
    await until(() => ![...left.keys()].some((key) => key.includes('/write/')))
  })

  test('a write made while the app starts is saved only once the device holds it', async () => {
    const left = new Map(anna.kept)
    const again = backEnd.device(left, { url: 'http://localhost:1' })
    again.database
      .ref(`userz/${anna.auth.currentUser?.uid}/_/early`)
      .set(1)
      .catch(() => {})
    await again.database.saved()
    expect([...left].filter(([key, text]) => key.includes('/write/') && text.includes('/early'))).toHaveLength(1)
  })

  test('what one user has queued never goes out under another', async () => {
    const phone = await backEnd.logIn('anna')
    await read(phone, 'mine')
    phone.database.goOffline()
    own(phone, 'mine').set('of anna')
    const ben = await backEnd.join('ben')
    phone.database.goOnline()
    await phone.auth.signOut()
    await phone.auth.signInWithEmailAndPassword('ben@example.org', 'secret1')
    const bens = `userz/${ben.auth.currentUser?.uid}/_`
    await phone.database.ref(`${bens}/name`).set('Ben')
    expect((await ben.database.ref(bens).once('value')).val()).toEqual({ name: 'Ben' })
    await phone.auth.signInWithEmailAndPassword('anna@example.org', 'secret1')
    await until(async () => (await read(tablet, 'mine')) === 'of anna')
  })

  test('clearing after log-out leaves nothing of the user on the device', async () => {
    const phone = await backEnd.logIn('anna')
    await own(phone, 'secret').set('text')
    phone.database.goOffline()
    const lost = own(phone, 'secret').set('more text')
    await phone.auth.signOut()
    await phone.database.clearCache()
    await expect(lost).rejects.toMatchObject({ code: 'database/write-canceled' })
    expect([...phone.kept].filter(([key, text]) => `${key}${text}`.includes(uid) || text.includes('text'))).toEqual([])
  })

  test('the cache stays within its size, and drops the longest unused first', async () => {
    const phone = await backEnd.join('cara')
    const cara = phone.auth.currentUser?.uid ?? ''
    const text = 'x'.repeat(250_000)
    for (const name of ['kept', 'old', 'b', 'c', 'd', 'e']) {
      await phone.database.ref().update(newFamily(name, cara))
      const settings = phone.database.ref(`familyz/${name}/userz/${cara}/big`)
      if (name === 'kept') settings.keepSynced(true)
      await settings.set(text)
      await settings.once('value')
    }
    await phone.close()
    const names = [...phone.kept.keys()].flatMap((key) => /familyz\/(\w+)\/userz\/.*big$/.exec(key)?.[1] ?? [])
    expect(names.sort()).toEqual(['c', 'd', 'e', 'kept'])
  })
})

describe('refusals', () => {
  test('a refused write is taken back and told', async () => {
    const seen: unknown[] = []
    const path = `userz/${uid}/familyKeyz`
    anna.database.ref(path).on('value', (snapshot) => seen.push(snapshot.val()))
    await until(() => seen.length)
    await expect(anna.database.ref(`${path}/other`).set(true)).rejects.toMatchObject({
      code: 'database/permission-denied',
    })
    anna.database.ref(path).off()
    expect(seen).toEqual([null, { other: true }, null])
  })

  test('a refused listener is told, and so is a refused read', async () => {
    const ref = anna.database.ref('userz/somebody/familyKeyz')
    const error = await new Promise<ServiceError>((resolve) => ref.on('value', () => {}, resolve))
    expect(error.code).toBe('database/permission-denied')
    await expect(ref.once('value')).rejects.toMatchObject({ code: 'database/permission-denied' })
  })
})

test('a write whose answer is lost counts once', async () => {
  const { network, WebSocket } = losingAnswers()
  const phone = await backEnd.logIn('anna', undefined, { WebSocket })
  const seen: unknown[] = []
  await own(phone, 'once/n').set(1)
  own(tablet, 'once').on('value', (snapshot) => seen.push(snapshot.val()))
  await until(() => seen.length)
  network.losesNext = 'm'
  await own(phone, 'once').update({ m: 2 })
  network.losesNext = 'p'
  expect((await own(phone, 'once/n').transaction((n) => Number(n) + 1)).committed).toBe(true)
  await until(async () => (await read(tablet, 'once/n')) === 2)
  own(tablet, 'once').off()
  expect(seen).toEqual([{ n: 1 }, { n: 1, m: 2 }, { n: 2, m: 2 }])
})

test('an entry of the outgoing queue is seen pending, then consumed', async () => {
  const familyKey = anna.database.ref('familyz').push().key
  await anna.database.ref().update({
    [`familyz/${familyKey}/cryptConfig`]: { photoV1: 'key' },
    [`familyz/${familyKey}/userKey`]: uid,
    [`familyz/${familyKey}/userKeyz/${uid}`]: true,
    [`userz/${uid}/familyKeyz/${familyKey}`]: true,
  })
  const queue = anna.database.ref(`instreamz/familyz/${familyKey}/trackz/${uid}`)
  const seen: unknown[] = []
  queue.keepSynced(true)
  queue
    .orderByKey()
    .limitToFirst(1)
    .on('value', (snapshot) => seen.push(snapshot.exists()))
  queue.on('child_removed', (snapshot) => seen.push(`-${snapshot.key}`))
  await until(() => seen.length)
  const entry = queue.push()
  await entry.update({ value: { track1: { type: 'DIAPER', beginDt: 1, updateDt: Date.now(), etag: 'e1' } } })
  expect(seen).toEqual([false, true, `-${entry.key}`, false])

  // sent before the listeners are back, it is consumed before they hear of it
  anna.database.goOffline()
  queue.push().set({ value: { track2: { type: 'DIAPER', beginDt: 1, updateDt: Date.now(), etag: 'e2' } } })
  expect(seen.at(-1)).toBe(true)
  anna.database.goOnline()
  await until(() => seen.at(-1) === false)
})

test('a record that the server refuses waits for the next start, holds up none behind it, and is told once', async () => {
  const kept = new Map<string, string>()
  const onRefusedRecord = vi.fn()
  const first = await backEnd.logIn('anna', kept, { onRefusedRecord })
  const familyKey = first.database.ref('familyz').push().key
  await first.database.ref().update({
    [`familyz/${familyKey}/userKey`]: uid,
    [`familyz/${familyKey}/userKeyz/${uid}`]: true,
    [`userz/${uid}/familyKeyz/${familyKey}`]: true,
  })
  const queue = `instreamz/familyz/${familyKey}/trackz/${uid}`
  const save = ({ database }: Device, key: string, more = {}) =>
    database
      .ref(queue)
      .push()
      .update({ value: { [key]: { type: 'DIAPER', beginDt: 1, updateDt: Date.now(), ...more } } })
  const unconfirmed = async ({ database }: Device) =>
    (await database.unconfirmed(queue)).map((entry) => Object.keys((entry as { value: object }).value)[0])
  const tooLong = { ['x'.repeat(800)]: true }

  first.database.goOffline()
  const refused = save(first, 'a', tooLong)
  const sent = save(first, 'b')
  first.database.goOnline()
  await expect(refused).rejects.toMatchObject({ code: 'database/invalid-data' })
  await sent
  expect(await unconfirmed(first)).toEqual(['a'])
  // not again with each connection
  first.database.goOffline()
  first.database.goOnline()
  await save(first, 'c')
  await first.close()

  const request = vi.spyOn(WebSocket.prototype, 'send')
  const second = backEnd.device(kept, { onRefusedRecord })
  await until(() => second.auth.currentUser)
  await save(second, 'd')
  expect(request.mock.calls.filter(([text]) => /"a":"m".*xxx/.test(String(text)))).toHaveLength(1)
  request.mockRestore()
  expect(await unconfirmed(second)).toEqual(['a'])
  expect(onRefusedRecord.mock.calls).toEqual([[1]])
  // corrected by the person
  await save(second, 'a')
  expect(await unconfirmed(second)).toEqual([])
})

test('what was recorded offline by somebody who was taken out of the family arrives once they are in it again', async () => {
  const onRefusedRecord = vi.fn()
  const [owner, guest] = [await backEnd.join('owner'), await backEnd.join('guest', undefined, { onRefusedRecord })]
  const [ownerKey, guestKey] = [owner, guest].map(({ auth }) => auth.currentUser?.uid)
  const familyKey = 'left'
  await owner.database.ref().update({
    [`familyz/${familyKey}/userKey`]: ownerKey,
    [`familyz/${familyKey}/userKeyz/${ownerKey}`]: true,
    [`userz/${ownerKey}/familyKeyz/${familyKey}`]: true,
  })
  const join = async () => {
    await owner.callable('app')({
      action: '/familyInvite/create',
      email: guest.auth.currentUser?.email,
      familyKey,
      name: 'Guest',
    })
    await guest.callable('app')({ action: '/familyInvite/join', familyKey, multiFamily: true })
  }
  await join()
  const queue = `instreamz/familyz/${familyKey}/trackz/${guestKey}`
  guest.database.goOffline()
  const saved = guest.database
    .ref(queue)
    .push()
    .update({ value: { a: { type: 'DIAPER', beginDt: 1, updateDt: 1 } } })
  await owner.callable('app')({ action: '/family/detachUser', familyKey, userKey: guestKey })
  guest.database.goOnline()
  await expect(saved).rejects.toMatchObject({ code: 'database/permission-denied' })
  expect(await guest.database.unconfirmed(queue)).toHaveLength(1)

  await join()
  guest.database.ref(`familyz/${familyKey}/childz`).on('value', () => undefined)
  await until(async () => (await guest.database.unconfirmed(queue)).length === 0)
  const synced = await owner.callable('app')({ action: '/family/trackz/sync2', familyKey })
  expect(JSON.stringify(synced)).toContain('DIAPER')
  expect(onRefusedRecord).not.toHaveBeenCalled()
})

test('a damaged page of the server costs nobody a record, and holds up none beside it', async () => {
  const familyKey = anna.database.ref('familyz').push().key
  await anna.database.ref().update({
    [`familyz/${familyKey}/userKey`]: uid,
    [`familyz/${familyKey}/userKeyz/${uid}`]: true,
    [`userz/${uid}/familyKeyz/${familyKey}`]: true,
  })
  const queue = anna.database.ref(`instreamz/familyz/${familyKey}/trackz/${uid}`)
  const save = (key: string) => {
    const record = { type: 'DIAPER', beginDt: 1, updateDt: Date.now(), note: `${key} `.repeat(100) }
    return queue.push().update({ value: { [key]: record } })
  }
  await Promise.all(range(100).map((i) => save(`k${100 + i}`)))
  await backEnd.stopServer()
  const file = join(backEnd.dataDir, 'kuvi.db')
  const bytes = readFileSync(file)
  const page = Math.floor(bytes.indexOf('k140 k') / 4096) * 4096
  writeFileSync(file, bytes.fill(0xff, page, page + 12))
  await backEnd.startServer()

  await expect(save('k140')).rejects.toMatchObject({ code: 'database/internal-error' })
  await save('k100')
  expect(await anna.database.unconfirmed(`instreamz/familyz/${familyKey}`)).toHaveLength(1)
})

test('what a phone knows stays on it while the server fails to read it', async () => {
  const phone = await backEnd.logIn('anna')
  const seen: unknown[] = []
  await own(phone, 'known').set(1)
  own(phone, 'known').on('value', (snapshot) => seen.push(snapshot.val()), seen.push)
  await until(() => seen.length)
  const { get } = SqlTree.prototype
  const read = vi.spyOn(SqlTree.prototype, 'get').mockImplementation(function (this: SqlTree, path) {
    if (path.endsWith('/known')) throw new Error('damaged')
    return get.call(this, path)
  })
  phone.database.goOffline()
  phone.database.goOnline()
  await own(phone, 'other').set(1)
  read.mockRestore()
  phone.database.goOffline()
  phone.database.goOnline()
  await own(tablet, 'known').set(2)
  await until(() => seen.length > 1)
  expect(seen).toEqual([1, 2])
})

test('a restarted server is found again, and listeners go on', async () => {
  const seen: unknown[] = []
  own(tablet, 'after').on('value', (snapshot) => seen.push(snapshot.val()))
  await until(() => seen.length)
  await backEnd.stopServer()
  const written = own(anna, 'after').set(1)
  await backEnd.startServer()
  await written
  await until(() => seen.length === 2)
  expect(seen).toEqual([null, 1])
})
