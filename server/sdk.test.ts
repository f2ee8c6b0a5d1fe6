import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { createFamily, outcome, type Phone, startTestServer, type TestServer, until } from './testing/kit'
import { runTreeScript, treeScripts } from './testing/treeScripts'

/** The official SDK, unchanged, against this server. */
let servers: TestServer
let anna: Phone
let annasTablet: Phone
beforeAll(async () => {
  servers = await startTestServer()
  anna = await servers.join('anna')
  annasTablet = await servers.logIn('anna')
})
afterAll(() => servers.stop())

describe('the tree', () => {
  for (const [i, script] of treeScripts.entries())
    test(script.name, async () => {
      const { seen, left } = await runTreeScript(
        script,
        anna.database,
        annasTablet.database,
        `userz/${anna.uid}/_/script${i}`,
      )
      expect(seen).toEqual(script.seen)
      expect(left).toEqual(script.left)
    })

  test('tells the time and the connection', async () => {
    const offset = await anna.database.ref('.info/serverTimeOffset').once('value')
    expect(Math.abs(offset.val() as number)).toBeLessThan(2000)
    expect((await anna.database.ref('.info/connected').once('value')).val()).toBe(true)
  })

  test('refuses a listener with an error', async () => {
    const error = await new Promise<Error>((resolve) =>
      anna.database.ref('userz/somebody/familyKeyz').on('value', () => {}, resolve),
    )
    expect(error.message).toMatch(/permission_denied/i)
  })
})

describe('accounts', () => {
  const mails = () => {
    const outbox = join(servers.dataDir, 'outbox')
    return readdirSync(outbox)
      .filter((name) => name.endsWith('.json'))
      .sort()
      .map((name) => JSON.parse(readFileSync(join(outbox, name), 'utf8')) as { to: string; link: string })
  }
  const logIn = (email: string, password: string) => servers.phone().auth.signInWithEmailAndPassword(email, password)

  const refusals: [what: string, run: () => Promise<unknown>, code: string][] = [
    [
      'an address in use',
      () => servers.phone().auth.createUserWithEmailAndPassword('ANNA@example.org', 'secret1'),
      'auth/email-already-in-use',
    ],
    [
      'a bad address',
      () => servers.phone().auth.createUserWithEmailAndPassword('anna', 'secret1'),
      'auth/invalid-email',
    ],
    [
      'a weak password',
      () => servers.phone().auth.createUserWithEmailAndPassword('new@example.org', '123'),
      'auth/weak-password',
    ],
    ['a wrong password', () => logIn('anna@example.org', 'wrong12'), 'auth/wrong-password'],
    ['an unknown address', () => logIn('nobody@example.org', 'secret1'), 'auth/user-not-found'],
    [
      'a reset for an unknown address',
      () => anna.auth.sendPasswordResetEmail('nobody@example.org'),
      'auth/user-not-found',
    ],
    ['a made-up custom token', () => anna.auth.signInWithCustomToken('a.b.c'), 'auth/invalid-custom-token'],
  ]
  for (const [what, run, code] of refusals)
    test(`${what} gives ${code}`, async () => expect(await outcome(run())).toBe(code))

  test('guessing passwords is slowed down', async () => {
    await servers.join('guessed')
    const codes: string[] = []
    for (let i = 0; i < 11; i++) codes.push(await outcome(logIn('guessed@example.org', `wrong${i}`)))
    expect(codes.at(-1)).toBe('auth/too-many-requests')
    expect(codes.at(-2)).toBe('auth/wrong-password')

    await servers.join('rushed')
    const atOnce = await Promise.all(
      Array.from({ length: 15 }, (_, i) => outcome(logIn('rushed@example.org', `wrong${i}`))),
    )
    expect(atOnce.filter((code) => code === 'auth/wrong-password')).toHaveLength(10)
  })

  test('the links in mails verify an address and set a new password', async () => {
    const ben = await servers.join('ben')
    await ben.auth.currentUser?.sendEmailVerification()
    await ben.auth.sendPasswordResetEmail('ben@example.org')
    const [verify, reset] = ['verifyEmail', 'resetPassword'].map(
      (mode) => mails().find((mail) => mail.to === 'ben@example.org' && mail.link.includes(mode))?.link ?? '',
    )
    expect(await (await fetch(String(verify))).text()).toContain('Your email is verified')
    await ben.auth.currentUser?.reload()
    expect(ben.auth.currentUser?.emailVerified).toBe(true)

    expect(await (await fetch(String(reset))).text()).toContain('ben@example.org')
    const answer = await fetch(String(reset), { method: 'POST', body: new URLSearchParams({ password: 'another1' }) })
    expect(await answer.text()).toContain('Your password is changed')
    expect((await fetch(String(reset))).status).toBe(410)
    expect(await outcome(logIn('ben@example.org', 'another1'))).toBe('ok')
    expect(await outcome(logIn('ben@example.org', 'secret1'))).toBe('auth/wrong-password')
    // the sessions from before the change are over
    expect(await outcome(ben.auth.currentUser?.getIdToken(true) as Promise<string>)).toBe('auth/user-token-expired')
  })

  test('a changed password keeps the session that changed it', async () => {
    const eva = await servers.join('eva')
    await eva.auth.currentUser?.updatePassword('another1')
    expect(await outcome(eva.auth.currentUser?.getIdToken(true) as Promise<string>)).toBe('ok')
  })

  test('a custom token signs in', async () => {
    const phone = servers.phone()
    await phone.auth.signInWithCustomToken(servers.server.accounts.customToken(anna.uid))
    expect(phone.auth.currentUser?.email).toBe('anna@example.org')
  })
})

test('photos go up, come down and away, for members only', async () => {
  await createFamily(anna, 'photoFamily')
  const bytes = Uint8Array.from({ length: 70_000 }, (_, i) => (i * 7) % 256)
  const name = 'photo/photoFamily/p1.jpg.enc'
  await anna.storage.ref(name).put(bytes)
  const url = `${servers.server.url}/v0/b/kuvi/o/${encodeURIComponent(name)}?alt=media`
  const get = async (phone: Phone) =>
    fetch(url, { headers: { Authorization: `Bearer ${await phone.auth.currentUser?.getIdToken()}` } })
  expect(new Uint8Array(await (await get(anna)).arrayBuffer())).toEqual(bytes)
  expect((await anna.storage.ref(name).getMetadata()).size).toBe(bytes.length)
  expect((await fetch(url)).status).toBe(401)
  expect((await get(await servers.join('stranger'))).status).toBe(403)
  for (const bad of [
    'photo/photoFamily/..',
    'photo/photoFamily/../x',
    '../kuvi.db',
    'photo/photoFamily/.x',
    'photo//x',
  ])
    expect(
      await outcome(anna.storage.ref().child('x').parent?.child(bad).put(bytes) as unknown as Promise<unknown>),
    ).not.toBe('ok')
  await anna.storage.ref(name).delete()
  expect((await get(anna)).status).toBe(404)
})

test('a deleted account ends every session', async () => {
  const gone = await servers.join('gone')
  const tablet = await servers.logIn('gone')
  expect(await gone.call('/user/delete')).toEqual({ deleted: true })
  expect(await outcome(tablet.auth.currentUser?.getIdToken(true) as Promise<string>)).toBe('auth/user-token-expired')
  await until(() => tablet.auth.currentUser === null)
})

test('commands block an account, let somebody in and ask for a newer app', async () => {
  const { command } = servers
  const rude = await servers.join('rude')
  const blocked: boolean[] = []
  rude.database.ref(`blockedUserKeyz/${rude.uid}`).on('value', (snapshot) => blocked.push(snapshot.exists()))
  await until(() => blocked.length)
  await command('block', 'rude@example.org')
  await until(() => blocked.at(-1))
  expect(await outcome(rude.auth.currentUser?.getIdToken(true) as Promise<string>)).toBe('auth/user-disabled')
  expect(await outcome(servers.logIn('rude'))).toBe('auth/user-disabled')
  await command('unblock', 'rude@example.org')
  expect(await outcome(servers.logIn('rude'))).toBe('ok')

  const helper = servers.phone()
  await helper.auth.signInWithCustomToken((await command('token', 'anna@example.org')).token ?? '')
  expect(helper.uid).toBe(anna.uid)

  await command('require-version', 'ios', '200', 'Upgrade Required', 'Please upgrade.')
  expect((await servers.phone().database.ref('versionBlock/ios').get()).val()).toEqual({
    minVersionCode: 200,
    title: 'Upgrade Required',
    body: 'Please upgrade.',
  })
})

test('a phone whose token has ended gets a new one and keeps its listeners', async () => {
  let ahead = 0
  const other = await startTestServer({ now: () => Date.now() + ahead })
  try {
    const phone = await other.join('anna')
    const tablet = await other.logIn('anna')
    const name = phone.database.ref(`userz/${phone.uid}/_/name`)
    const seen: unknown[] = []
    name.on('value', (snapshot) => seen.push(snapshot.val()))
    await until(() => seen.length === 1)
    ahead = 2 * 3600_000
    for (const { database } of [phone, tablet]) {
      database.goOffline()
      database.goOnline()
    }
    await tablet.database.ref(`userz/${phone.uid}/_/name`).set('Anna')
    await until(() => seen.at(-1) === 'Anna')
  } finally {
    await other.stop()
  }
})
