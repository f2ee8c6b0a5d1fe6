import { beforeAll, describe, expect, test } from 'vitest'
import type { TrackTypeKey } from '~/commons/types'
import { openDatabase } from '~/model/testKit'
import type { Database } from '~/platform'
import { addDuration, MINUTE } from '~/util/date'
import { FamilyTrackzDao } from '../familyTrackzDao/FamilyTrackzDao'
import { getServerTime, getSimilarTrackType, NextPrevTrackModel, OverlapTrackModel } from './index'

const at = (time: string) => new Date(`2026-03-01T${time}:00Z`)
let dao: FamilyTrackzDao

beforeAll(async () => {
  dao = new FamilyTrackzDao(await openDatabase(), {} as Database, 'p', 'f', 'u')
  const add = (key: string, type: string, begin: string, fields: object = {}) =>
    dao.createUpdateDelete({ type, beginDt: at(begin).getTime(), childKey: 'c', ...fields }, key)
  await add('b', 'DIAPER', '10:00')
  await add('a', 'DIAPER', '10:00')
  await add('c', 'DIAPER', '10:00')
  await add('d', 'DIAPER', '12:00', { childKey: 'sister' })
  await add('breast', 'FEED', '09:00', { feedType: 'BREAST' })
  await add('combo', 'FEED', '11:00', { feedType: 'COMBO' })
  await add('pump', 'PUMP', '11:00', { childKey: null })
  await add('nap', 'SLEEP', '10:30', { endDt: at('12:00').getTime() + 15_000 })
  await add('forgotten', 'SLEEP', '20:00')
})

describe('neighbours in time', () => {
  const check = (type: TrackTypeKey, trackKey: string | null, prev: string | null, next: string | null) =>
    test(`of ${type} ${trackKey}`, async () => {
      const model = new NextPrevTrackModel(dao, type, trackKey, 'c', 'f', 'u', getSimilarTrackType(type))
      const { prevTrack, nextTrack } = await model.get()
      expect([prevTrack?.key ?? null, nextTrack?.key ?? null]).toEqual([prev, next])
    })
  check('DIAPER', 'b', 'a', 'c') // begun together: the key decides
  check('DIAPER', 'c', 'b', null)
  check('DIAPER', 'new', 'c', null)
  check('DIAPER', null, 'c', null)
  check('FEED.BREAST', 'breast', null, 'combo')
  check('PUMP', null, 'pump', null)
  check('ALBUM', null, null, null)
})

describe('an overlapping sleep', () => {
  const check = (begin: string, end: string, found: string | null, trackKey: string | null = null) =>
    test(`from ${begin} to ${end}`, async () => {
      const track = await new OverlapTrackModel(dao, at(begin), at(end), 'SLEEP', trackKey, 'c', 'f', 'u').get()
      expect(track?.key ?? null).toBe(found)
    })
  check('10:00', '11:00', 'nap')
  check('12:00', '13:00', null) // touching isn't overlapping
  check('10:00', '11:00', null, 'nap')
  check('11:59', '13:00', 'nap')
  check('21:00', '22:00', 'forgotten')
})

test('both lookups step through an index, whatever the length of the history', async () => {
  const { rows } = await dao.q<{ detail: string }>`explain query plan select * from trackz
    where familyKey = 'f' and ifnull(childKey, '') = 'c' and trackTypeKey = 'DIAPER' and beginDt <= 1 and (beginDt, key) < (1, 'a')
    order by beginDt desc, key desc limit 1`
  expect(rows[0]?.detail).toContain('trackz__familyKey_childKey_trackTypeKey_beginDt')
})

test('a time given by a watch is shifted by as much as this phone is behind the server', () => {
  const database = {
    ref: () => ({ on: (_: string, handler: (snapshot: object) => void) => handler({ val: () => 3000 }) }),
  } as Database
  expect(getServerTime(database, at('10:00'))).toBe(addDuration(at('10:00'), 0.05 * MINUTE).getTime())
})
