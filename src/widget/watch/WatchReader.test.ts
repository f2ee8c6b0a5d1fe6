import { beforeEach, expect, test, vi } from 'vitest'
import { FamilyTrackzDao } from '~/model/familyModel/familyTrackzDao/FamilyTrackzDao'
import type { VersionInfo } from '~/model/familyModel/read/lastTrack'
import { TrackModel } from '~/model/familyModel/trackModel'
import { offlineDatabase, openDatabase } from '~/model/testKit'
import { HOUR } from '~/util/date'
import { toReceived } from './received'
import { WatchReader } from './WatchReader'

const mia = { key: 'mia', familyKey: 'home' }
const beginDt = Date.now() - HOUR
const wet = { trackTypeKey: 'DIAPER', beginDt, diaperTypePee: true }
const entry = (version: number, track?: unknown, more = {}) => ({
  childKey: 'mia',
  familyKey: 'home',
  version,
  ...(track ? { track, updateDt: Date.now() } : { deleteDt: Date.now() }),
  ...more,
})

let dao: FamilyTrackzDao
let reader: WatchReader
const model = (trackKey: string, { key, familyKey } = mia) =>
  new TrackModel(dao.database, dao, { updateTrack: async () => undefined }, trackKey, key, familyKey, 'anna')
const startApp = () => {
  reader = new WatchReader(async (profile, trackKey) => model(trackKey, profile))
}
beforeEach(async () => {
  dao = new FamilyTrackzDao(await openDatabase(), offlineDatabase(), 'familyz/home/trackz', 'home', 'anna', {
    background: true,
  })
  await dao.open()
  startApp()
  return () => dao.close()
})

const applied = async () => (await dao.q<VersionInfo & object>`select deviceKey, version from versionz`).rows[0] ?? null
const keyz = async () => (await dao.q<{ key: string }>`select key from trackz order by key`).rows.map(({ key }) => key)
const receive = async (context: object, id = 'w') =>
  reader.save(toReceived({ device: { id }, ...context }), [mia], await applied())

test('what was applied is skipped, also after a restart; another watch has its own count', async () => {
  await receive({ updatedTrackz: { a: entry(7, wet) } })
  await model('a').delete()
  startApp()
  await receive({ updatedTrackz: { a: entry(7, wet), b: entry(8, wet) } })
  expect([await keyz(), await applied()]).toEqual([['b'], { deviceKey: 'w', version: 8 }])
  await receive({ updatedTrackz: { c: entry(1, wet), d: entry(2, wet) } }, 'other')
  expect([await keyz(), await applied()]).toEqual([['b', 'c', 'd'], { deviceKey: 'other', version: 2 }])
})

test('a context that comes again while it is being stored is stored once', async () => {
  const write = vi.spyOn(dao, 'createUpdateDelete')
  const context = { updatedTrackz: { a: entry(1, wet), b: entry(2, wet) } }
  await Promise.all([receive(context), receive(context)])
  expect(write).toHaveBeenCalledTimes(2)
})

test.each([
  ['the next pass', () => undefined],
  ['the next start', startApp],
])('a change that the disk refuses holds up the later ones, and %s stores them all', async (_, between) => {
  await model('old').update({ trackTypeKey: 'DIAPER', beginDt: new Date(beginDt) })
  const context = {
    updatedTrackz: { c: entry(4, wet), b: entry(3, wet), a: entry(1, wet) },
    deletedTrackz: { old: entry(2) },
  }
  const write = dao.createUpdateDelete.bind(dao)
  const disk = vi
    .spyOn(dao, 'createUpdateDelete')
    .mockImplementation((value, key, opts) =>
      key === 'b' ? Promise.reject(new Error('full')) : write(value, key, opts),
    )
  await receive(context)
  expect([await keyz(), await applied()]).toMatchObject([['a'], { version: 2 }])
  disk.mockRestore()
  between()
  await receive(context)
  expect([await keyz(), await applied()]).toMatchObject([['a', 'b', 'c'], { version: 4 }])
})

test.each([
  ['an unknown kind', { x: entry(1, { ...wet, trackTypeKey: 'constructor' }) }],
  ['a kind that the watch lacks', { x: entry(1, { ...wet, trackTypeKey: 'GROW' }) }],
  ['no begin', { x: entry(1, { ...wet, beginDt: undefined }) }],
  ['a profile that is gone', { x: entry(1, wet, { childKey: 'gone' }) }],
  ['a key that is a path', { '../x': entry(1, wet) }],
  ['no version', { x: entry(1, wet, { version: 'one' }) }],
  ['nothing in it', { x: null }],
])('an entry with %s is skipped, and holds up nothing', async (_, bad) => {
  await receive({ updatedTrackz: { ...bad, good: entry(2, wet) } })
  expect(await keyz()).toEqual(['good'])
})

test('a record that an editor would refuse is stored all the same, in the family of its profile', async () => {
  const trackOf = vi.fn(async (profile: typeof mia, trackKey: string) => model(trackKey, profile))
  reader = new WatchReader(trackOf)
  const future = { trackTypeKey: 'SLEEP', beginDt: Date.now() + HOUR }
  await receive({ updatedTrackz: { a: entry(1, future, { familyKey: 'neighbours' }) } })
  expect(trackOf).toHaveBeenCalledWith(mia, 'a')
  expect(await model('a').get()).toMatchObject({ trackTypeKey: 'SLEEP', childKey: 'mia', createUserKey: 'anna' })
})

test('an edit keeps what the watch did not send, and stops the timer that it left out', async () => {
  const kept = { note: 'Hungry', photo: { uri: 'kuvi.photo.track:home/p.jpg' }, createUserKey: 'ben', tz: 'UTC' }
  const begun = { beginDt: new Date(beginDt), ...kept }
  await model('feed').update({ trackTypeKey: 'FEED.BREAST', breastLeftBeginDt: new Date(beginDt), ...begun })
  await model('diaper').update({
    trackTypeKey: 'DIAPER',
    diaperTypePoop: true,
    poopColorKeyz: new Set(['GREEN']),
    ...begun,
  })
  await receive({
    updatedTrackz: {
      feed: entry(1, { trackTypeKey: 'FEED.BREAST', beginDt, breastLeftDuration: 60_000 }),
      diaper: entry(2, { ...wet, diaperTypePoop: true }),
    },
  })
  const feed = await model('feed').get()
  expect(feed).toMatchObject({ ...kept, breastLeftDuration: 60_000 })
  expect(feed?.breastLeftBeginDt).toBeFalsy()
  expect(await model('diaper').get()).toMatchObject({ ...kept, diaperTypePee: true, poopColorKeyz: new Set(['GREEN']) })
})
