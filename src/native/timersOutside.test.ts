/*
 * Checks how running timers show up outside the app: as live activities on the lock screen and as
 * sessions in the app group store. The tests save or keep a record, then read the in-memory phone
 * that `beforeEach` installs. Several hold a promise open to fix the order in which overlapping
 * calls meet.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import { FamilyTrackzDao } from '~/model/familyModel/familyTrackzDao/FamilyTrackzDao'
import { onTrackSaved, TrackModel } from '~/model/familyModel/trackModel'
import { offlineDatabase, openDatabase } from '~/model/testKit'
import { installPlatform } from '~/platform'
import { type MemoryPlatform, memoryPlatform } from '~/platform/memory'
import { externallyResolveablePromise, wait } from '~/util/async'
import { syncTrackLiveActivityFromSave, toLiveActivityPatch } from './liveActivities'
import {
  breastfeedSession,
  clearAllSiriSessionsForChild,
  clearAllSiriSessionsForFamily,
  followSessionsOfFamily,
  pumpSession,
  sleepSession,
} from './runningSessions'

let phone: MemoryPlatform
// A new phone for each test, so that activities and sessions left by one can't satisfy or break
// the next.
beforeEach(() => {
  phone = memoryPlatform()
  installPlatform(phone)
})
const outside = () => phone.outside.state.get()
const at = { familyKey: 'home', childKey: 'mia', trackKey: 't' }

// `toStrictEqual` tells a missing key from an undefined one. A stored `endDt: null` must come
// through as null, while a record without `endDt` must give a patch without it. A missing
// `feedType` becomes null, the note stays private, and a bottle feed gives no patch at all.
test.each([
  [
    { type: 'SLEEP', endDt: null, note: 'private' },
    { type: 'SLEEP', feedType: null, endDt: null },
  ],
  [{ type: 'SLEEP' }, { type: 'SLEEP', feedType: null }],
  [{ type: 'FEED', feedType: 'BOTTLE' }, null],
])('the lock screen gets of %j: %j', (stored, patch) => expect(toLiveActivityPatch(stored)).toStrictEqual(patch))

test('a save tells the lock screen which side has stopped', async () => {
  const dao = new FamilyTrackzDao(await openDatabase(), offlineDatabase(), 'familyz/home/trackz', 'home', 'anna')
  const model = new TrackModel(dao.database, dao, { updateTrack: async () => undefined }, 't', 'mia', 'home', 'anna')
  // The real save listener is attached, so the patch has to travel from the model through
  // `onTrackSaved` to the phone.
  const off = onTrackSaved(syncTrackLiveActivityFromSave)
  await model.update(
    { trackTypeKey: 'FEED.BREAST', beginDt: new Date(1), breastRightBeginDt: new Date(2) },
    { isNew: true },
  )
  // Only the right side runs, since 2 ms after the epoch. The left must be sent as an explicit
  // null: leaving it out wouldn't tell the lock screen that it has stopped.
  const patch = { breastLeftBeginDt: null, breastRightBeginDt: 2, updateDt: expect.any(Number) }
  // Polls, because the test doesn't count on `update` waiting for its listeners.
  await vi.waitFor(() => expect(outside().activities).toMatchObject([{ patch }]))
  off()
})

test('the end of an activity waits for its start, also for one that fails', async () => {
  // Stays pending until it is rejected below, which keeps the start under way while the end is
  // asked for.
  const started = externallyResolveablePromise()
  vi.spyOn(phone.outside.liveActivity, 'startTrackLiveActivity').mockReturnValue(started)
  const end = vi.spyOn(phone.outside.liveActivity, 'endTrackLiveActivity')
  void syncTrackLiveActivityFromSave({ ...at, track: { type: 'SLEEP' } })
  const ended = syncTrackLiveActivityFromSave({ ...at, track: { type: 'SLEEP', endDt: 5 }, endIfStopped: true })
  // Lets work that is already queued run; without this pause the next check would pass even if the
  // end were merely a moment late.
  await wait(0)
  expect(end).not.toHaveBeenCalled()
  // A failed start must release the waiting end too, and must not make it reject.
  started.reject(new Error('not foreground'))
  await ended
  expect(end).toHaveBeenCalledOnce()
})

test('bringing an activity up to date does not bring back one that was just ended', async () => {
  const track = { type: 'SLEEP', endDt: 5 }
  // All three calls overlap on the same track. The last one may update only what is shown, so
  // after the end in the middle it must find nothing and create nothing.
  await Promise.all([
    syncTrackLiveActivityFromSave({ ...at, track }),
    syncTrackLiveActivityFromSave({ ...at, track, endIfStopped: true }),
    syncTrackLiveActivityFromSave({ ...at, track, onlyIfShown: true }),
  ])
  expect(outside().activities).toEqual([])
})

// The three values are the same moment, 5 seconds after the epoch, and all must be stored as 5000.
// The side is RIGHT because only the right one has a begin time.
test.each([[new Date(5000)], [5000], ['1970-01-01T00:00:05Z']])('a session takes %j for a time', async (dt) => {
  const form = { beginDt: dt, breastRightBeginDt: dt, breastLeftBeginDt: null } as unknown as TrackForm
  await breastfeedSession.syncSessionToAppGroups({ ...at, form })
  expect(await breastfeedSession.getSessionFromAppGroups('mia')).toMatchObject({
    beginDt: 5000,
    breastRightBeginDt: 5000,
    breastLeftBeginDt: null,
    currentSide: 'RIGHT',
  })
})

test('sessions go with their own profile or family, and with no other', async () => {
  const form = { beginDt: new Date() }
  await pumpSession.syncSessionToAppGroups({ ...at, form })
  await sleepSession.syncSessionToAppGroups({ ...at, childKey: 'leo', form })
  await breastfeedSession.syncSessionToAppGroups({ ...at, childKey: 'ada', form })
  await sleepSession.syncSessionToAppGroups({ familyKey: 'other', childKey: 'zoe', form })
  // The part after the underscore names the owner, as in `activeSleepSession_zoe`. The pump
  // session shows up as `home`, since it is kept by family, and the others by child.
  const left = () => Object.keys(outside().appGroup).map((key) => key.split('_')[1])
  await clearAllSiriSessionsForChild('home', 'leo')
  expect(left()).toEqual(['home', 'ada', 'zoe'])
  // The pump session is stored under the family but was started with `mia`, so clearing that child
  // removes it, whereas clearing `leo` left it alone.
  await clearAllSiriSessionsForChild('home', 'mia')
  expect(left()).toEqual(['ada', 'zoe'])
  await clearAllSiriSessionsForFamily('home')
  expect(left()).toEqual(['zoe'])
})

test('a session follows its record: to the other side, and away when that has stopped or is gone', async () => {
  const [beginDt, later] = [new Date(1000), new Date(2000)]
  const form = { beginDt, breastLeftBeginDt: beginDt }
  await breastfeedSession.keep({ ...at, trackKey: 'switched', userKey: 'anna', form })
  await pumpSession.keep({ ...at, trackKey: 'deleted', form })
  await sleepSession.keep({ ...at, trackKey: 'stopped', form })
  // Its record is unknown to the reader below as well; it survives only because it belongs to
  // another family.
  await sleepSession.keep({ familyKey: 'other', childKey: 'zoe', trackKey: 'unknown', form })
  // `deleted` is left out on purpose: the reader then answers null, which stands for a record that
  // is gone.
  const records = new Map<string, TrackForm>([
    ['switched', { trackTypeKey: 'FEED.BREAST', beginDt, breastLeftDuration: 1000, breastRightBeginDt: later }],
    ['stopped', { trackTypeKey: 'SLEEP', beginDt, endDt: later }],
  ])
  await followSessionsOfFamily('home', async (trackKey) => records.get(trackKey) ?? null)
  expect(Object.keys(outside().appGroup).sort()).toEqual(['activeBreastfeedSession_mia', 'activeSleepSession_zoe'])
  // The session began on the left at 1000. Its record has the right side running since 2000 and
  // 1000 ms on the left, so the side changes, while `userKey`, absent from the record, is carried
  // over.
  expect(await breastfeedSession.getSessionFromAppGroups('mia')).toMatchObject({
    trackKey: 'switched',
    userKey: 'anna',
    currentSide: 'RIGHT',
    breastLeftDuration: 1000,
  })
})

test('a timer that is resumed while its stopped record is still being read keeps its session', async () => {
  const form = { trackTypeKey: 'SLEEP', beginDt: new Date(1000) } as const
  await sleepSession.keep({ ...at, form })
  const read = externallyResolveablePromise<TrackForm>()
  // The follow starts first and hangs on its read, then the timer is kept again. The read finally
  // answers with `endDt` 2000, which is out of date by then and must not remove the renewed
  // session.
  const done = [followSessionsOfFamily('home', () => read), sleepSession.keep({ ...at, form })]
  await wait(0)
  read.resolve({ ...form, endDt: new Date(2000) })
  await Promise.all(done)
  expect(await sleepSession.getSessionFromAppGroups('mia')).toMatchObject({ trackKey: 't' })
})
