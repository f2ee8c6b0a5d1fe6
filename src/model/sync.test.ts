import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import { holdingBack } from '~/platform/firebase/testKit'
import { externallyResolveablePromise, wait } from '~/util/async'
import { InstreamzWatcher } from './familyModel/instreamzWatcher'
import { resendUnsent } from './familyModel/trackModel'
import { type BackEnd, FamilyPhone, openCouple, openDatabase } from './testKit'

let backEnd: BackEnd
let anna: FamilyPhone
let ben: FamilyPhone
let observer: FamilyPhone

beforeAll(async () => {
  const couple = await openCouple()
  ;({ backEnd, anna, ben } = couple)
  // asks the server itself what it holds
  observer = new FamilyPhone(await backEnd.logIn('anna'), await openDatabase(), couple.family)
})
afterAll(async () => {
  for (const phone of [anna, ben, observer]) await phone.dao.close()
  await backEnd.end()
})

const diaper = (note: string): TrackForm => ({
  trackTypeKey: 'DIAPER',
  beginDt: new Date('2026-03-01T10:00:00Z'),
  diaperTypePee: true,
  note,
})

/** Waits until both phones and the server hold the same, with these notes; null for a record that is gone. */
const agree = (notes: Record<string, string | null>) =>
  vi.waitFor(
    async () => {
      await observer.dao.sync()
      const onServer = await observer.recordz()
      expect(Object.fromEntries(Object.keys(notes).map((key) => [key, onServer[key]?.note ?? null]))).toEqual(notes)
      expect(await anna.recordz()).toEqual(onServer)
      expect(await ben.recordz()).toEqual(onServer)
    },
    { interval: 50 },
  )

test('what one saves the other sees, through a time offline, edits on both sides and a deletion', async () => {
  await anna.save('t1', diaper('by Anna'))
  expect((await anna.track('t1').get())?.note).toBe('by Anna')
  await agree({ t1: 'by Anna' })

  const pending = vi.fn()
  const watcher = new InstreamzWatcher(ben.device.database, ben.dao.userKey, ben.family.familyKey)
  await watcher.open()
  watcher.onPendingChange(pending)
  ben.device.database.goOffline()
  await ben.save('t1', diaper('by Ben, offline'))
  await ben.save('t2', diaper('new, offline'))
  expect((await ben.track('t2').get())?.note).toBe('new, offline')
  // the phones' ideas of the server's time differ by some milliseconds
  await wait(100)
  await anna.save('t1', diaper('by Anna, later'))
  await anna.save('t3', diaper('new, online'))
  ben.device.database.goOnline()
  await agree({ t1: 'by Anna, later', t2: 'new, offline', t3: 'new, online' })
  // the answer to the last entry may come after its record has
  await vi.waitFor(() => expect(pending.mock.calls.flat()).toEqual([false, true, false]))
  await watcher.close()

  await anna.track('t1').delete()
  expect(await anna.track('t1').get()).toBeNull()
  await agree({ t1: null, t2: 'new, offline', t3: 'new, online' })
})

test('quick edits in a row never show an older one again', async () => {
  const seen: string[] = []
  const off = anna.track('t4').onValue((track) => seen.push(track?.note ?? ''))
  for (const note of ['1', '2', '3', '4', '5']) await anna.save('t4', diaper(note))
  await agree({ t4: '5' })
  off()
  expect(seen).toEqual([...seen].sort())
})

test('an edit made in sight of a newer one counts as later, also on a phone whose clock is slow', async () => {
  await anna.save('t5', diaper('first'))
  await agree({ t5: 'first' })
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
  await ben.save('t5', diaper('second'))
  vi.useRealTimers()
  await agree({ t5: 'second' })
})

test('a full resync brings back what is missing on the device', async () => {
  await anna.save('t6', diaper('kept'))
  await agree({ t6: 'kept' })
  await ben.dao.q`delete from trackz`
  await ben.dao.resync(true)
  await agree({ t6: 'kept' })
})

test('what an app killed in the middle of a save had only stored is sent at its next start, once', async () => {
  const record = {
    type: 'DIAPER',
    beginDt: 1,
    childKey: anna.family.childKey,
    userKey: anna.dao.userKey,
    updateDt: Date.now(),
    etag: 'killed',
    note: 'almost lost',
  }
  await anna.dao.createUpdateDelete(record, 't6')
  expect((await anna.dao.unsent()).map(({ trackKey }) => trackKey)).toEqual(['t6'])
  await resendUnsent(anna.device.database, anna.dao)
  await agree({ t6: 'almost lost' })
  await vi.waitFor(async () => expect(await anna.dao.unsent()).toEqual([]))
})

test('what is saved in the moment in which the session ends is sent after the next sign-in', async () => {
  const tablet = new FamilyPhone(await backEnd.logIn('anna'), await openDatabase(), anna.family)
  await tablet.device.auth.signOut()
  await tablet.save('t9', diaper('in between'))
  await tablet.device.database.saved().catch(() => undefined)
  await tablet.dao.close()
  await tablet.device.auth.signInWithEmailAndPassword('anna@example.org', 'secret1')
  const next = new FamilyPhone(tablet.device, tablet.dao.conn, anna.family)
  await resendUnsent(next.device.database, next.dao)
  await agree({ t9: 'in between' })
  await next.dao.close()
})

/** What Anna saves while Ben is away for longer than his new stream looks back. */
async function missedByBen(trackKey: string, note: string) {
  ben.device.database.goOffline()
  await anna.save(trackKey, diaper(note))
  await vi.waitFor(async () => {
    await observer.dao.sync()
    expect(await observer.recordz()).toHaveProperty(trackKey)
  })
  // the server gathers changes for a moment before it sends them to whoever listens then
  await wait(300)
  backEnd.pass(5 * 60_000)
}

test('a phone that was away for longer than its new stream looks back fetches what it has missed', async () => {
  await missedByBen('t7', 'while Ben was away')
  ben.device.database.goOnline()
  await agree({ t7: 'while Ben was away' })
})

test('a catch-up that fails while the live connection holds is tried again', async () => {
  await missedByBen('t10', 'missed')
  const failing = async () => Promise.reject(Object.assign(new Error('no answer'), { code: 'unavailable' }))
  const callable = vi.spyOn(ben.device, 'callable').mockReturnValue(failing)
  ben.device.database.goOnline()
  // the one of the new connection, and the one that follows it a second later
  await vi.waitFor(() => expect(callable.mock.calls.length).toBeGreaterThan(1), 10_000)
  expect(await ben.recordz()).not.toHaveProperty('t10')
  callable.mockRestore()
  await vi.waitFor(async () => expect(await ben.recordz()).toHaveProperty('t10'), 20_000)
})

test('an older version that comes after a sync gives way to the newer one, though the connection dies in between', async () => {
  const { network, WebSocket } = holdingBack('streamz/')
  const tablet = new FamilyPhone(await backEnd.logIn('ben', undefined, { WebSocket }), await openDatabase(), ben.family)
  await tablet.dao.open()
  const note = async () => (await tablet.recordz()).t8?.note
  await anna.save('t8', diaper('first'))
  await vi.waitFor(async () => expect(await note()).toBe('first'))
  // the server also tells of what was taken from the stream
  await wait(300)

  network.holds = true
  for (const [i, text] of ['second', 'third'].entries()) {
    await anna.save('t8', diaper(text))
    await vi.waitFor(() => expect(network.waiting).toHaveLength(i + 1))
  }
  await tablet.dao.sync()
  expect(await note()).toBe('third')
  network.waiting[0]?.()
  await vi.waitFor(async () => expect(await note()).toBe('second'))

  network.holds = false
  network.cut()
  backEnd.pass(5 * 60_000)
  await vi.waitFor(async () => expect(await note()).toBe('third'))
  await tablet.dao.close()
})

test.each([
  ['while the sync waits for its answer', (isLetIn: Promise<void>) => isLetIn],
  ['after a sync has failed', () => Promise.reject(Object.assign(new Error('no answer'), { code: 'unavailable' }))],
])('a server that went back to a copy can’t take a newer version back, also not %s', async (_, answer) => {
  await anna.save('t11', diaper('in the copy'))
  await agree({ t11: 'in the copy' })
  const restore = await backEnd.copy()
  anna.device.database.goOffline()
  await ben.save('t11', diaper('since then'))
  await ben.device.database.ref(`userz/${ben.dao.userKey}/_/name`).set('Ben')

  const isLetIn = externallyResolveablePromise()
  const call = ben.device.callable('app')
  const callable = vi.spyOn(ben.device, 'callable').mockReturnValue(async (args) => {
    await answer(isLetIn)
    return call(args)
  })
  const batches = vi.spyOn(ben.dao, 'onSubscriptionUpdate')
  await restore()
  await vi.waitFor(() => expect(JSON.stringify(batches.mock.calls)).toContain('in the copy'), 10_000)
  await wait(300)
  expect((await ben.recordz()).t11?.note).toBe('since then')
  for (const spy of [callable, batches]) spy.mockRestore()
  isLetIn.resolve()
  anna.device.database.goOnline()
  await vi.waitFor(() => agree({ t11: 'since then' }), 20_000)
})
