/*
 * Runs the sign-in code against a back end started for this run, with phones held in memory. The
 * first tests record the states that `watchAuth` reports; the later ones call the helper and
 * compare the form errors it rejects with. The tests share one back end and build on each other:
 * an account blocked or registered in one is still so in the next, so their order matters.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { installPlatform, platform } from '~/platform'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'
import { FormError } from '~/util/formError'

/**
 * Filled in `beforeAll`, because the modules may load only once a platform is installed; the
 * static imports above bring in types and test tools, not the code under test.
 */
let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let auth: typeof import('.')
let watchAuth: typeof import('./AuthProvider').watchAuth
let appState: typeof import('~/model/util/appState')
let cloudfn: typeof import('~/client/cloudfn')

beforeAll(async () => {
  backEnd = await startBackEnd()
  installPlatform(memoryPlatform())
  // loaded now, since some modules look at the phone only once
  ;[auth, { watchAuth }, appState, cloudfn] = await Promise.all([
    import('.'),
    import('./AuthProvider'),
    import('~/model/util/appState'),
    import('~/client/cloudfn'),
  ])
})
afterAll(() => backEnd.end())

/** Starts the app on that device, and notes every state that it goes through. */
function start(device: Device, prefs: Record<string, string> = {}) {
  // Each start gets its own phone, so preferences don't carry over from an earlier one. Without
  // `auth.hasLoggedIn` in `prefs` it counts as a new installation.
  const phone = memoryPlatform({ firebase: device, prefs })
  installPlatform(phone)
  const seen: unknown[] = []
  const stop = watchAuth(device, { appState, userPrefs: phone.prefs }, (state) => seen.push(state))
  return { seen, stop, phone }
}

describe('the start', () => {
  test('a sign-in that outlived the app’s removal is never seen', async () => {
    const { kept, close } = await backEnd.join('kept')
    await close()
    const device = backEnd.device(kept)
    const { seen, stop } = start(device)
    // Compares the whole list: a `userKey` reported before the sign-out would make it longer and
    // fail. `validateInitialAuthState` finds no preference and signs out before `watchAuth`
    // subscribes.
    await vi.waitFor(() => expect(seen).toEqual([auth.NO_AUTH]))
    expect(device.auth.currentUser).toBeNull()
    stop()
  })

  test('a sign-in of this installation goes on, with a fresh token', async () => {
    const { kept, close } = await backEnd.join('stays')
    await close()
    const device = backEnd.device(kept)
    // Waits for the first report of the auth service, since the next line needs the restored
    // `currentUser` to spy on.
    await new Promise((resolve) => device.auth.onAuthStateChanged(resolve))
    const refresh = vi.spyOn(device.auth.currentUser ?? expect.fail(), 'getIdToken')
    const { seen, stop } = start(device, { 'auth.hasLoggedIn': 'true' })
    await vi.waitFor(() => expect(seen).toEqual([{ userKey: device.auth.currentUser?.uid }]))
    // `true` asks for a new token even if the present one is still valid.
    expect(refresh).toHaveBeenCalledWith(true)

    // Stops before signing out: a listener still attached would add `NO_AUTH`, and the length
    // would be 2.
    stop()
    await device.auth.signOut()
    expect(seen).toHaveLength(1)
  })
})

test('a blocked user is signed out at once', async () => {
  const device = await backEnd.join('blocked')
  const { seen, stop } = start(device, { 'auth.hasLoggedIn': 'true' })
  // The sign-in has to be reported before the block, or the final `NO_AUTH` would not prove that a
  // running session was ended.
  await vi.waitFor(() => expect(seen).toHaveLength(1))
  const headers = { Authorization: `Bearer ${backEnd.server.accounts.commandToken()}` }
  await fetch(`${backEnd.url}/command`, {
    method: 'POST',
    headers,
    body: JSON.stringify({ args: ['block', 'blocked@example.org'] }),
  })
  // The block reaches `BlockedUserModel` through the database, the forced refresh is refused, and
  // `onAuth` then reports null as the shared `NO_AUTH` object, hence `toBe`.
  await vi.waitFor(() => expect(seen.at(-1)).toBe(auth.NO_AUTH))
  stop()
})

describe('what the user is told', () => {
  let helper: InstanceType<typeof auth.AuthHelper>
  beforeAll(async () => {
    const device = await backEnd.join('anna')
    installPlatform(memoryPlatform({ firebase: device }))
    helper = new auth.AuthHelper(cloudfn, platform.prefs)
  })
  // Takes a function, not a promise: `check` runs while the tests are being collected, when
  // `helper` is still unset.
  const check = (what: string, run: () => Promise<unknown>, expected: object) =>
    test(what, async () => {
      const error = await run().catch((failure: unknown) => failure)
      // If the call succeeds or fails with another kind of error, the left side is `false`, which
      // equals none of the expected objects.
      expect(error instanceof FormError && error.formError).toEqual(expected)
    })

  check('log in, unknown address', () => helper.logIn('nobody@example.org', 'secret1'), { password: 'wrong' })
  check('log in, wrong password', () => helper.logIn('anna@example.org', 'other'), { password: 'wrong' })
  check('log in, nothing typed', () => helper.logIn('', ''), { email: 'invalid' })
  // Relies on the earlier test that blocked this account.
  check('log in, blocked', () => helper.logIn('blocked@example.org', 'secret1'), { email: 'disabledAccount' })
  check('register, taken address', () => helper.register('anna@example.org', 'secret1'), { email: 'accountExists' })
  check('register, space in the password', () => helper.register('new@example.org', 'my secret'), {
    password: 'unsuportedCharacters',
  })
  check('register, no password', () => helper.register('new@example.org', ''), { password: 'weak' })
  check('reset, unknown address', () => helper.resetPassword('nobody@example.org'), { email: 'noAccount' })
  // The spaces around the address must not matter: the answer concerns the password, not an
  // invalid address.
  check('prove it, wrong password', () => helper.reauthenticate(' anna@example.org ', 'other'), { password: 'wrong' })
  check('join, no invitation', () => helper.requireFamilyInvite('new@example.org'), { email: 'noFamilyInvite' })
  check('join, has an account', () => helper.requireFamilyInvite('anna@example.org'), { email: 'accountExists' })

  test('success is remembered for the next start', async () => {
    // Cleared first, so that the `true` read below can only come from this registration.
    await platform.prefs.clear('auth.hasLoggedIn')
    const { user } = await helper.register('new@example.org', 'secret1')
    expect([user.email, await platform.prefs.get('auth.hasLoggedIn')]).toEqual(['new@example.org', 'true'])
    expect((await helper.reauthenticate(' new@example.org ', 'secret1')).user.uid).toBe(user.uid)
  })

  test('no network', async () => {
    await backEnd.stopServer()
    try {
      const codes = await Promise.all(
        [helper.logIn('a@example.org', 'b'), helper.requireFamilyInvite('a@example.org')].map((run) =>
          run.catch((e) => e.formError),
        ),
      )
      expect(codes).toEqual([{ form: 'disconnectedNetwork' }, { form: 'disconnectedNetwork' }])
    } finally {
      // Restarted even when the expectation fails, since the next tests and `afterAll` use the
      // same back end.
      await backEnd.startServer()
    }
  })

  test('an unexplained code shows a general text and is reported without the address', async () => {
    // No operation lists `auth/odd`, so `logIn` falls back to its `default` entry.
    const odd = Object.assign(new Error('odd'), { code: 'auth/odd' })
    vi.spyOn(platform.firebase.auth, 'signInWithEmailAndPassword').mockRejectedValue(odd)
    await expect(helper.logIn('anna@home.test', 'secret1')).rejects.toMatchObject({ formError: { form: 'default' } })
    await vi.waitFor(() => {
      const crash = platform.sinks.entries().filter(({ sink, call }) => sink === 'crash' && call !== 'log')
      expect(crash.map(({ args }) => String(args[0]))).toEqual(['*@home.test', "Error: logIn code='auth/odd' odd", ''])
    })
  })
})
