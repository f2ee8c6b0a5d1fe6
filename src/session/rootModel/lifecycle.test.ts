/*
 * Runs a lifecycle against a test back end and an in-memory phone, and compares the order in which
 * it publishes states, opens the database and closes models. `start` makes a fresh lifecycle that
 * writes those steps into a diary; `signIn` changes the account, of which the lifecycle learns
 * only when a test hands it the key. The tests share one phone, so the signed-in account and the
 * stored data pass from one to the next, and their order matters.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import * as diagnostics from '~/client/diagnosticLog'
import type { RootModel } from '~/model/rootModel/RootModel'
import { installPlatform, platform } from '~/platform'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'
import type { RootModelState } from './RootModelLifecycle'

let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let app: Device
let parts: typeof import('.')
let sqlite: typeof import('~/model/sqlite/Sqlite').sqlite

beforeAll(async () => {
  backEnd = await startBackEnd()
  await (await backEnd.join('ben')).close()
  app = await backEnd.join('anna')
  installPlatform(memoryPlatform({ firebase: app }))
  // loaded now, since some modules look at the phone only once
  parts = await import('.')
  ;({ sqlite } = await import('~/model/sqlite/Sqlite'))
})
afterAll(() => backEnd.end())

const uid = () => app.auth.currentUser?.uid ?? expect.fail('signed out')
const signIn = async (name: string) => {
  await app.auth.signInWithEmailAndPassword(`${name}@example.org`, 'secret1')
  return uid()
}

/** A lifecycle with a diary of what it publishes, opens and closes. */
function start(opening: () => Promise<void> = async () => undefined) {
  const diary: string[] = []
  const modelz: RootModel[] = []
  const { auth, database, messaging } = app
  // Notes under whose session the database opens, then runs `opening` before the real open, so
  // that a test can fail or change the user halfway.
  const opener = {
    async open() {
      diary.push(`opens for ${app.auth.currentUser?.email?.split('@')[0]}`)
      await opening()
      return sqlite.open()
    },
    close: () => sqlite.close(),
  }
  const lifecycle = new parts.RootModelLifecycle(
    { auth, database, messaging, sqlite: opener, mayErase: async () => true },
    (state: RootModelState) => {
      diary.push(state.status)
      if (state.status !== 'open') return
      const { rootModel } = state
      modelz.push(rootModel)
      // Bound before the spy takes its place, or the mock would call itself without end.
      const close = rootModel.close.bind(rootModel)
      vi.spyOn(rootModel, 'close').mockImplementation(async (clear) => {
        diary.push(`closes${clear ? ' and clears' : ''}`)
        await close(clear)
        diary.push('closed it')
      })
    },
  )
  return { lifecycle, diary, modelz }
}

test('one step at a time, for whoever is signed in last', async () => {
  const { lifecycle, diary, modelz } = start()
  const anna = uid()
  await lifecycle.setUserKey(null)
  await lifecycle.setUserKey(anna)
  expect(diary.splice(0)).toEqual(['transitioning', 'closed', 'transitioning', 'opens for anna', 'open'])

  // out and in again before anything began
  await Promise.all([lifecycle.setUserKey(null), lifecycle.setUserKey(anna)])
  expect(diary.splice(0)).toEqual([])

  // another user: the first one's data leave the device before anything of the second's opens
  const ben = await signIn('ben')
  const change = lifecycle.setUserKey(ben)
  await vi.waitFor(() => expect(diary).toContain('closes'))
  // Asked for while Anna's model is closing, so the promise has to wait for Ben's, which is
  // `modelz[1]`.
  const next = parts.whenRootModelReady()
  await change
  // the database is also opened to clear it
  expect(diary.splice(0)).toEqual(['transitioning', 'closes', 'closed it', 'opens for ben', 'opens for ben', 'open'])
  expect((await platform.prefs.keys()).filter((key) => key.includes(anna))).toEqual([])
  expect([await next, modelz.length]).toEqual([modelz[1], 2])

  // a session that ends by itself keeps the data, a log-out doesn't
  await lifecycle.setUserKey(null)
  expect(diary.splice(0)).toEqual(['transitioning', 'closes', 'closed it', 'closed'])
  await lifecycle.setUserKey(ben)
  await modelz[2]?.logOut()
  await lifecycle.setUserKey(null)
  // The first three entries are Ben's reopening: transitioning, opens, open. The database opens
  // once there, as no other user's data have to be cleared.
  expect(diary.splice(0).slice(3)).toEqual(['transitioning', 'closes and clears', 'closed it', 'closed'])

  await lifecycle.setUserKey(await signIn('anna'))
  await lifecycle.end()
  await lifecycle.setUserKey(anna)
  // After the three entries of Anna's opening, `end` closes the model without publishing a state,
  // and a key that comes later changes nothing.
  expect(diary.slice(3)).toEqual(['closes', 'closed it'])
})

test('the diagnostic log is kept for its own user only', async () => {
  const { lifecycle, modelz } = start()
  const outlives = async (...userz: (string | null)[]) => {
    // A symbol equals nothing but itself, so no other line of the log can be taken for this one.
    const line = Symbol()
    diagnostics.log(line)
    for (const name of userz) await lifecycle.setUserKey(name && (await signIn(name)))
    return diagnostics.itemz.some(({ body }) => body.includes(line))
  }
  expect(await outlives('anna'), 'the start').toBe(true)
  expect(await outlives(null, 'anna'), 'a session that ends, and the same user again').toBe(true)
  expect(await outlives(null, 'ben'), 'a session that ends, and another user').toBe(false)
  // Ben is still open from the line before, so this goes straight from him to Anna.
  expect(await outlives('anna'), 'a switch').toBe(false)
  await modelz.at(-1)?.logOut()
  expect(await outlives(null), 'a log-out').toBe(false)
  await lifecycle.end()
})

test('what nobody wants any more is never shown', async () => {
  let leave = () => {}
  const { lifecycle, diary } = start(async () => leave())
  let left: Promise<void> | undefined
  leave = () => {
    left = lifecycle.setUserKey(null)
  }
  await lifecycle.setUserKey(await signIn('anna'))
  await left
  // There is no "open", and no "closes" either, since the spy on `close` is put on only once a
  // model is published.
  expect(diary).toEqual(['transitioning', 'opens for anna', 'transitioning', 'closed'])
  await lifecycle.end()
})

test('data that can’t be opened are told, and the next try starts clean', async () => {
  let broken = true
  const { lifecycle, diary } = start(async () => {
    if (broken) throw new Error('disk full')
  })
  // Resolves although the opening threw; the failure shows as "closed".
  await lifecycle.setUserKey(uid())
  expect(diary.splice(0)).toEqual(['transitioning', 'opens for anna', 'closed'])
  broken = false
  // The same key again counts as a new try, since nothing is open.
  await lifecycle.setUserKey(uid())
  expect(diary.at(-1)).toBe('open')
  await lifecycle.end()
})
