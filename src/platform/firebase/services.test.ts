import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { outcome, until } from '../../../server/testing/kit'
import type { RemoteMessage } from '../backend'
import { toAddresses } from './addresses'
import { memoryStore } from './index'
import { type Device, startBackEnd } from './testKit'

let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let anna: Device
let uid = ''
const familyKey = 'family1'
beforeAll(async () => {
  backEnd = await startBackEnd()
  anna = await backEnd.join('anna')
  uid = anna.auth.currentUser?.uid ?? ''
  await anna.database.ref().update({
    [`familyz/${familyKey}/cryptConfig`]: { photoV1: 'key' },
    [`familyz/${familyKey}/userKey`]: uid,
    [`familyz/${familyKey}/userKeyz/${uid}`]: true,
    [`userz/${uid}/familyKeyz/${familyKey}`]: true,
  })
})
afterAll(() => backEnd.end())

const saveTrack = (trackKey: string, record: object) =>
  anna.database
    .ref(`instreamz/familyz/${familyKey}/trackz/${uid}`)
    .push()
    .update({ value: { [trackKey]: { updateDt: Date.now(), etag: 'e', ...record } } })

describe('accounts', () => {
  const logIn = (email: string, password: string) => backEnd.device().auth.signInWithEmailAndPassword(email, password)
  const refusals: [what: string, run: () => Promise<unknown>, code: string][] = [
    ['an address in use', () => backEnd.join('anna'), 'auth/email-already-in-use'],
    [
      'a bad address',
      () => backEnd.device().auth.createUserWithEmailAndPassword('anna', 'secret1'),
      'auth/invalid-email',
    ],
    [
      'a weak password',
      () => backEnd.device().auth.createUserWithEmailAndPassword('new@example.org', '123'),
      'auth/weak-password',
    ],
    ['a wrong password', () => logIn('anna@example.org', 'wrong12'), 'auth/wrong-password'],
    ['an unknown address', () => logIn('nobody@example.org', 'secret1'), 'auth/user-not-found'],
    [
      'a reset for an unknown address',
      () => anna.auth.sendPasswordResetEmail('nobody@example.org'),
      'auth/user-not-found',
    ],
    ['a made-up custom token', () => backEnd.device().auth.signInWithCustomToken('a.b.c'), 'auth/invalid-custom-token'],
    [
      'a server that is away',
      () => backEnd.device(undefined, { url: 'http://localhost:1' }).auth.signInWithEmailAndPassword('a@b.ch', 'x'),
      'auth/network-request-failed',
    ],
  ]
  for (const [what, run, code] of refusals)
    test(`${what} gives ${code}`, async () => expect(await outcome(run())).toBe(code))

  test.each([
    ['a refusal without a reason', 403],
    ['an answer of something else', 200],
  ])('%s is no success', async (_, status) => {
    const { auth } = await backEnd.logIn('anna')
    const network = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({}, { status }))
    const calls = [
      () => auth.sendPasswordResetEmail('anna@example.org'),
      () => auth.currentUser?.getIdToken(true) as Promise<unknown>,
      () => auth.signInWithEmailAndPassword('anna@example.org', 'secret1'),
    ]
    const outcomes = calls.map((call) => outcome(call()))
    expect(await Promise.all(outcomes).finally(() => network.mockRestore())).toEqual(
      calls.map(() => 'auth/network-request-failed'),
    )
    expect(auth.currentUser?.uid).toBe(uid)
  })

  test('a restart keeps the session, also without a network', async () => {
    const again = backEnd.device(new Map(anna.kept), { url: 'http://localhost:1' })
    const user = await new Promise<typeof again.auth.currentUser>((resolve) => again.auth.onAuthStateChanged(resolve))
    expect(user).toMatchObject({ uid, email: 'anna@example.org', emailVerified: false })
    expect(Date.now() - Date.parse(user?.metadata.creationTime ?? '')).toBeLessThan(60_000)
    expect(await outcome(user?.getIdToken(true) as Promise<string>)).toBe('auth/network-request-failed')
    expect(again.auth.currentUser).not.toBeNull()
  })

  test('a full device still gets new tokens, without which its unsent records would stay on it', async () => {
    const store = memoryStore()
    const mia = await backEnd.join('mia', undefined, { store })
    store.write = () => Promise.reject(new Error('no space left'))
    expect(await mia.auth.currentUser?.getIdToken(true)).toMatch(/^\w/)
    store.write = async () => undefined
  })

  test('a changed password keeps the session and counts at the next log-in; the address stays', async () => {
    const eva = await backEnd.join('eva')
    const user = eva.auth.currentUser
    await user?.reauthenticate('eva@example.org', 'secret1')
    expect(await outcome(user?.updateEmail('eve@example.org') as Promise<void>)).toBe('auth/operation-not-allowed')
    await user?.updatePassword('another1')
    expect(user?.email).toBe('eva@example.org')
    expect(await outcome(user?.getIdToken(true) as Promise<string>)).toBe('ok')
    expect(await outcome(logIn('eva@example.org', 'another1'))).toBe('ok')
  })

  test('the device that changes the password stays signed in, however late the answer comes, and the others do not', async () => {
    const here = await backEnd.join('ida')
    const there = await backEnd.logIn('ida')
    const name = ({ database }: Device) => database.ref(`userz/${here.auth.currentUser?.uid}/_/name`)
    for (const device of [here, there]) await name(device).set('Ida')
    const { fetch } = globalThis
    let refused = 0
    const slow = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
      const response = await fetch(url, init)
      if (String(url).includes('/v1/token') && !response.ok) refused++
      if (String(url).includes('accounts:update')) await until(() => refused >= 2 && !there.auth.currentUser)
      return response
    })
    await here.auth.currentUser?.updatePassword('another1').finally(() => slow.mockRestore())
    expect(here.auth.currentUser).not.toBeNull()
    await name(here).set('Ida, still here')
  })

  test('a deleted account ends the session everywhere', async () => {
    const gone = await backEnd.join('gone')
    const states: (string | undefined)[] = []
    gone.auth.onAuthStateChanged((user) => states.push(user?.email ?? undefined))
    expect((await gone.callable('app')({ action: '/user/delete' })).data).toEqual({ deleted: true })
    await gone.auth.currentUser?.getIdToken(true).catch(() => {})
    await until(() => gone.auth.currentUser === null)
    expect(states).toEqual(['gone@example.org', undefined])
    await gone.close()
    expect([...gone.kept.keys()]).not.toContain('auth/session')
  })
})

test('functions answer, and fail with their code', async () => {
  const sync = await anna.callable('app')({ action: '/family/trackz/sync2', familyKey, prevSyncKey: null })
  expect(sync.data).toHaveProperty('nextSyncKey')
  const codes: [unknown, string][] = [
    [{ action: '/nothing' }, 'unimplemented'],
    [{ action: '/family/trackz/sync2', familyKey: 'other' }, 'permission-denied'],
  ]
  for (const [payload, code] of codes) expect(await outcome(anna.callable('app')(payload))).toBe(code)
  expect(await outcome(backEnd.device(undefined, { url: 'http://localhost:1' }).callable('app')({}))).toBe(
    'unavailable',
  )
})

test('photo files go up, come down and away', async () => {
  const bytes = Uint8Array.from({ length: 70_000 }, (_, i) => (i * 7) % 256)
  const path = `photo/${familyKey}/a.jpg`
  await anna.storage.put(path, bytes)
  expect([await anna.storage.get(path), await anna.storage.has(path)]).toEqual([bytes, true])
  const stranger = await backEnd.join('stranger')
  expect(await outcome(stranger.storage.get(path))).toBe('storage/unauthorized')
  await anna.storage.delete(path)
  expect(await outcome(anna.storage.get(path))).toBe('storage/object-not-found')
  expect(await anna.storage.has(path)).toBe(false)
})

test('push messages reach the open app, or the background handler, and what was missed comes later', async () => {
  const seen: [string, RemoteMessage][] = []
  let open = true
  const phone = await backEnd.logIn('anna', undefined, { isForeground: () => open })
  const listen = ({ messaging }: Device) => {
    messaging.onMessage((message) => seen.push(['open', message]))
    messaging.setBackgroundMessageHandler(async (message) => {
      seen.push(['background', message])
    })
  }
  listen(phone)
  await phone.messaging.subscribeToTopic(`family.${familyKey}`)
  const feed = (trackKey: string) => saveTrack(trackKey, { type: 'FEED', beginDt: 1 })
  const feedMessage = { data: { type: 'reminderFeedGapDay', familyKey } }
  await feed('t1')
  await until(() => seen.length === 1)
  open = false
  await feed('t2')
  await until(() => seen.length === 2)
  expect(seen).toMatchObject([
    ['open', feedMessage],
    ['background', feedMessage],
  ])
  await phone.close()
  await feed('t3')
  await new Promise((resolve) => setTimeout(resolve, 2100))
  listen(backEnd.device(phone.kept, { isForeground: () => true }))
  await until(() => seen.length === 3)
}, 15_000)

test('a push token that the server has forgotten is replaced', async () => {
  const kept = new Map([['push/registration', JSON.stringify({ token: 'forgotten', topics: [] })]])
  const { messaging } = await backEnd.logIn('anna', kept)
  await messaging.subscribeToTopic(`family.${familyKey}`)
  expect(await messaging.getToken()).not.toBe('forgotten')
})

test('a topic whose renewal fails is tried again', async () => {
  const topics = [`family.${familyKey}`]
  const kept = new Map([['push/registration', JSON.stringify({ token: 'forgotten', topics })]])
  const { messaging } = await backEnd.logIn('anna', kept)
  const { fetch } = globalThis
  const answers: number[] = []
  const flaky = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (!String(url).includes('/topic/')) return fetch(url, init)
    const response = answers.length < 2 ? Response.json({}, { status: 503 }) : await fetch(url, init)
    answers.push(response.status)
    return response
  })
  messaging.onMessage(() => undefined)
  await until(() => answers.some((status) => status < 300)).finally(() => flaky.mockRestore())
})

test('each service may be at an address of its own', async () => {
  const nowhere = 'http://localhost:1'
  const addresses = {
    ...toAddresses(backEnd.url),
    database: `${backEnd.url}/?ns=kuvi`,
    pages: 'https://pages.test/dynamicPage',
  }
  const phone = await backEnd.logIn('anna', undefined, { url: nowhere, addresses })
  await phone.auth.currentUser?.getIdToken(true)
  await phone.database.ref(`userz/${uid}/_/name`).set('Anna')
  await phone.callable('app')({ action: '/family/trackz/sync2', familyKey })
  await phone.storage.put(`photo/${familyKey}/b.jpg`, new Uint8Array(1))
  await phone.messaging.getToken()
  expect(phone.pagesUrl).toBe(addresses.pages)
})

test('an installation keeps its id', async () => {
  const id = await anna.installations.getId()
  expect(id).toMatch(/^[-\w]{20,}$/)
  expect(await backEnd.device(anna.kept).installations.getId()).toBe(id)
})
