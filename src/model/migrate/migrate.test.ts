/*
 * Runs the whole migration on a test database, the platform's stored settings and a hand-made user
 * whose mocks record what is asked and saved. Two versions are at play: the one in the user's
 * back-end data, which ends at 146 here, and the one for this device's settings, which ends at
 * 157. The tests check that old data are converted, that a second run saves nothing, and that
 * records are judged by their state after the sync.
 */
import { expect, test, vi } from 'vitest'
import type { Track } from '~/commons/types'
import { openDatabase } from '~/model/testKit'
import { platform } from '~/platform'
import { checkNeedsMigrate_background, migrate } from '.'

/**
 * Takes in all keys, so that a comparison with the whole object also fails on an old key that was
 * left behind.
 */
const stored = async () =>
  Object.fromEntries(
    await Promise.all((await platform.prefs.keys()).map(async (key) => [key, await platform.prefs.get(key)])),
  )

/** A user of one family with these records, what the back end knows of their version, and what this device does. */
function user(
  trackz: Record<string, object>,
  migrateVersion: number | null = null,
  keptVersion = migrateVersion,
  sync = async () => {},
) {
  const ask = vi.fn(async () => ({ val: () => migrateVersion }))
  const update = vi.fn(async (values: object) => void values)
  const save = vi.fn(async (track: object) => void track)
  const ref = {
    // A child is the same ref again, so whatever path the code asks for ends at these mocks.
    child: () => ref,
    keepSynced: () => undefined,
    // The handler is called in a microtask, after `on` has returned, and gets the version kept on
    // this device, which may differ from what `once` answers.
    on: (_: string, handler: (snapshot: object) => void) => queueMicrotask(() => handler({ val: () => keptVersion })),
    off: () => undefined,
    once: ask,
    save: update,
  }
  // Reads trackz at the time of the query, not when the user is made, so a test can change a
  // record halfway through a run.
  const editor = (key: string) => ({
    dbSync: { q: async () => ({ rows: trackz[key] ? [{ json: JSON.stringify(trackz[key]) }] : [], changes: 0 }) },
    update: save,
  })
  const child = {
    trackHistoryByType: () => ({ get: async () => Object.keys(trackz).map((key) => ({ key }) as Track) }),
    track: editor,
  }
  const family = {
    familyKey: 'f1',
    sync,
    mapChildModelz: async <R>(fn: (each: typeof child) => Promise<R>) => [await fn(child)],
  }
  const userModel = {
    userKey: 'anna',
    database: { ref: () => ref },
    mapFamilyModelz: async <R>(fn: (each: typeof family) => Promise<R>) => [await fn(family)],
  }
  return { userModel: userModel as unknown as Parameters<typeof migrate>[0]['userModel'], ask, update, save }
}

test('old settings and records become what the app reads, once', async () => {
  const conn = await openDatabase()
  const avatar = (uri: string) => ({ uri })
  await platform.prefs.set('auth.notification', '{"prompted":true}')
  await platform.prefs.set('anna.localHistoryConfig', '{"historyTrackGroup":"FEED","trendTimePeriodKey":"WEEK"}')
  await platform.prefs.set(
    'anna.f1.childAvatar',
    JSON.stringify({ mia: avatar('/tmp/mia.jpg'), leo: avatar('kuvi.photo.avatar:leo.jpg') }),
  )
  expect(await checkNeedsMigrate_background({ conn, userKey: 'anna' })).toBe(true)

  const routinez = [{ key: 'Bath' }]
  // Only a needs saving: it takes the name of its routine, Bath. b has a name of its own, and c
  // has no routine to take one from.
  const { userModel, update, save } = user({ a: { routinez }, b: { routinez, routineName: 'Own' }, c: {} })
  await migrate({ conn, userModel })
  // Gone are the old prompted key, historyTrackGroup and mia's plain path; their neighbours in the
  // same values stay.
  expect(await stored()).toEqual({
    'native.notification.prompted': 'true',
    'anna.localHistoryConfig': '{"trendTimePeriodKey":"WEEK"}',
    'anna.f1.childAvatar': '{"leo":{"uri":"kuvi.photo.avatar:leo.jpg"}}',
    'anna.migrate': '157',
  })
  expect(save.mock.calls).toEqual([[{ key: 'a', routineName: 'Bath' }, { byItself: true }]])
  expect(update).toHaveBeenCalledWith({ migrateVersion: 146 })
  expect(await checkNeedsMigrate_background({ conn, userKey: 'anna' })).toBe(false)

  // The back end now has version 146, and the device kept the same by default. Record a still
  // lacks a name, so a repeated step would show up as a save.
  const again = user({ a: { routinez } }, 146)
  await migrate({ conn, userModel: again.userModel })
  expect([again.save, again.update].some((fn) => fn.mock.calls.length > 0)).toBe(false)
})

test.each([
  { kept: 146, asks: 0 },
  { kept: 48, asks: 1 },
])(
  'a device that has kept version $kept asks the back end $asks times, and repeats no step',
  async ({ kept, asks }) => {
    // The back end stands at 146 in both rows. A kept 146 is enough by itself, while a kept 48
    // looks too old and has to be checked with one question.
    const { userModel, ask, save } = user({ a: { routinez: [{ key: 'Bath' }] } }, 146, kept)
    await migrate({ conn: await openDatabase(), userModel })
    expect([ask.mock.calls.length, save.mock.calls]).toEqual([asks, []])
  },
)

test('a record that others have changed while this device was away is not saved in its old form', async () => {
  const routinez = [{ key: 'Bath' }]
  const trackz: Record<string, object> = { a: { routinez }, b: { routinez } }
  // The sync brings in the name Swim for a. A run that read the records before syncing would still
  // see a without a name and save Bath over it.
  const { userModel, save } = user(trackz, null, null, async () => {
    trackz.a = { routinez, routineName: 'Swim' }
  })
  await migrate({ conn: await openDatabase(), userModel })
  expect(save.mock.calls).toEqual([[{ key: 'b', routineName: 'Bath' }, { byItself: true }]])
})
