/** A phone whose user's session ends by itself, and on which somebody else signs in, who is in the same family. */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import type { RootModel } from '~/model/rootModel/RootModel'
import { installPlatform } from '~/platform'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { type MemoryPlatform, memoryPlatform } from '~/platform/memory'
import { addDuration, HOUR, MINUTE } from '~/util/date'

let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let phone: MemoryPlatform
let app: Device
let parts: typeof import('.')
let kit: typeof import('~/model/testKit')
let sqlite: typeof import('~/model/sqlite/Sqlite').sqlite
let lifecycle: InstanceType<typeof parts.RootModelLifecycle>
let opened: RootModel | undefined
const mayErase = vi.fn(async () => true)

beforeAll(async () => {
  backEnd = await startBackEnd()
  app = await backEnd.join('anna')
  phone = memoryPlatform({ firebase: app })
  await phone.notifications.requestPermission()
  installPlatform(phone)
  // loaded now, since some modules look at the phone only once
  parts = await import('.')
  kit = await import('~/model/testKit')
  ;({ sqlite } = await import('~/model/sqlite/Sqlite'))
})
afterAll(() => backEnd.end())
beforeEach(() => start())
afterEach(() => lifecycle.end())

/** Also what is left after the app was ended. */
function start() {
  const { auth, database, messaging } = app
  lifecycle = new parts.RootModelLifecycle({ auth, database, messaging, sqlite, mayErase }, (state) => {
    opened = state.status === 'open' ? state.rootModel : undefined
  })
}
async function signIn(name: string) {
  await app.auth.signInWithEmailAndPassword(`${name}@example.org`, 'secret1')
  await lifecycle.setUserKey(app.auth.currentUser?.uid ?? '')
  return opened?.user() as ReturnType<RootModel['user']>
}
/** As after a new password on another device: nobody has asked for it. */
async function loseSession() {
  await app.auth.signOut()
  await lifecycle.setUserKey(null)
}
const diaper = (note: string): TrackForm => ({ trackTypeKey: 'DIAPER', beginDt: new Date(), diaperTypePee: true, note })
const notez = (trackz: object) => Object.values(trackz).map(({ note }) => note)

/** Anna's family, in which Ben is, with entries and a photo that only this phone has. */
async function leaveUnsent(familyKey: string) {
  const anna = await signIn('anna')
  const family = await anna.createFamily(familyKey)
  const [child] = await family.createChildz([{ name: 'Mia', birthDate: addDuration(new Date(), -2000 * HOUR) }])
  if (!child) throw new Error('no child')
  const { childKey } = child
  const ben = await backEnd.logIn('ben')
  await kit.callAction(app, '/familyInvite/create', { email: 'ben@example.org', familyKey, name: 'Ben' })
  await kit.callAction(ben, '/familyInvite/join', { familyKey, multiFamily: true })
  await child.createTrack(diaper('sent'))
  await vi.waitFor(async () => expect(await anna.hasUnsent()).toBe(false))
  await anna.reminderz().setItem('r1', {
    type: 'FEED_GAP_DAY',
    childKey,
    familyKey,
    duration: 3 * HOUR,
    nightBeginEnd: { begin: { hours: 0 }, end: { hours: 0, minutes: 1 } },
    notificationKey: '77',
  })
  await child.createTrack({ trackTypeKey: 'FEED.BOTTLE', beginDt: new Date(), bottleTypeFormula: true })
  await child.createTrack({ trackTypeKey: 'SLEEP', beginDt: addDuration(new Date(), -MINUTE) })
  await vi.waitFor(async () => expect(await phone.notifications.pending()).toHaveLength(2))
  await vi.waitFor(() => expect(phone.outside.state.get().appGroup[`childz_${anna.userKey}`]).toContain('Mia'))

  app.database.goOffline()
  phone.photos.files.set('picked', new Uint8Array([7]))
  const { path } = await phone.files.copyPhoto('picked', 'kuvi.photo.track', true, familyKey)
  await child.createTrack({ ...diaper('queued'), photo: { uri: `kuvi.photo.track:${path}` } })
  // as an app leaves it that ends before the queue has it
  const stored = { type: 'DIAPER', beginDt: Date.now(), updateDt: Date.now(), diaperTypePee: true, childKey }
  await family.familyTrackzDao.createUpdateDelete({ ...stored, etag: 'e', note: 'stored' }, 'killed')
  await app.database.saved()
  await loseSession()
  app.database.goOnline()
  return { anna, ben, familyKey, path }
}
async function onServer({ ben, familyKey }: Awaited<ReturnType<typeof leaveUnsent>>) {
  const answer = await kit.callAction(ben, '/family/trackz/sync2', { familyKey })
  return (answer as { trackz: Record<string, { note?: string; userKey: string }> }).trackz
}
/** All that was unsent arrives, as its own user's. */
const arrives = (left: Awaited<ReturnType<typeof leaveUnsent>>) =>
  vi.waitFor(async () => {
    const trackz = await onServer(left)
    expect(notez(trackz)).toEqual(expect.arrayContaining(['queued', 'stored']))
    expect(new Set(Object.values(trackz).map(({ userKey }) => userKey))).toEqual(new Set([left.anna.userKey]))
    expect(await left.ben.storage.has(`photo/${left.path}`)).toBe(true)
  })

test('the next user gets nothing of theirs, and they find what was unsent when they return', async () => {
  await (await backEnd.join('ben')).close()
  const left = await leaveUnsent('family1')
  const ben = await signIn('ben')
  const { appGroup, activities } = phone.outside.state.get()
  expect([await phone.notifications.pending(), phone.notifications.tray.get().plans, activities]).toEqual([[], [], []])
  expect(JSON.stringify(appGroup)).not.toContain(left.anna.userKey)
  const ofAnna = (await phone.prefs.keys()).filter((key) => key.includes(left.anna.userKey))
  expect(ofAnna).toEqual([`${left.anna.userKey}.unsent`])
  expect([...app.kept.keys()].filter((key) => key.startsWith(`tree/${left.anna.userKey}/value`))).toEqual([])

  await ben.family('family1')?.fill()
  await vi.waitFor(async () => expect(await ben.hasUnsent()).toBe(false))
  const { rows } = await ben.conn.q<{ note: string }>`select note from trackz where note is not null`
  expect([rows, notez(await onServer(left)).filter(Boolean)]).toEqual([[{ note: 'sent' }], ['sent']])

  // a log-out deletes what lies in the family's folder
  await opened?.logOut()
  await lifecycle.setUserKey(null)
  await signIn('anna')
  await arrives(left)
  await opened?.logOut()
  await lifecycle.setUserKey(null)
  expect((await phone.prefs.keys()).filter((key) => key.includes('unsent') || key === 'dataOwner')).toEqual([])
  expect([...phone.photos.files.keys()]).toEqual(['picked'])
})

test.each(['anna', 'ben'])(
  'what was being cleared when the app ended is cleared before %s’s data open',
  async (next) => {
    const left = await leaveUnsent(`family-${next}`)
    const broken = vi.spyOn(phone.files, 'deleteAllPhotos').mockImplementation(async (_, scheme) => {
      if (scheme === 'kuvi.photo.avatar') throw new Error('killed')
    })
    await signIn('ben')
    expect(opened).toBeUndefined()
    broken.mockRestore()
    start()
    const user = await signIn(next)
    if (next === 'ben') {
      expect(await user.reminderz().get()).toEqual({})
      await loseSession()
      await signIn('anna')
    }
    await arrives(left)
    await opened?.logOut()
    await lifecycle.setUserKey(null)
  },
)

test('whoever signs up again with their address is asked before the only copy of their entries goes', async () => {
  const { anna } = await leaveUnsent('family5')
  expect(mayErase).not.toHaveBeenCalled()
  // as on a server that went back to a copy from before she signed up
  backEnd.server.accounts.remove(anna.userKey)
  const entries = async () => {
    const conn = await sqlite.open()
    const { rows } = await conn.q`select key from trackz`
    await sqlite.close()
    return rows.length
  }
  const before = await entries()
  await app.auth.createUserWithEmailAndPassword('Anna@example.org', 'secret1')
  mayErase.mockResolvedValueOnce(false)
  await lifecycle.setUserKey(app.auth.currentUser?.uid ?? '')
  expect([opened, app.auth.currentUser, await entries()]).toEqual([undefined, null, before])
  await lifecycle.setUserKey(null)

  await signIn('anna')
  expect([mayErase.mock.calls.length, opened?.user().userKey]).toEqual([2, app.auth.currentUser?.uid])
  await lifecycle.end()
  expect(await entries()).toBe(0)
})

test('a log-out that was cut off is brought to its end at the next start, with nobody signed in', async () => {
  const { anna } = await leaveUnsent('family4')
  await signIn('anna')
  await opened?.logOut()
  vi.spyOn(opened as RootModel, 'close').mockImplementation(() => new Promise(() => undefined))
  void lifecycle.setUserKey(null)
  await vi.waitFor(async () => expect(await phone.prefs.get('dataOwner')).toContain('all'))
  start()
  await lifecycle.setUserKey(null)
  expect((await phone.prefs.keys()).filter((key) => key.includes(anna.userKey) || key === 'dataOwner')).toEqual([])
  const conn = await sqlite.open()
  expect((await conn.q`select key from trackz union select key from unsentTrackz`).rows).toEqual([])
  await sqlite.close()
})
