import { afterEach, expect, test, vi } from 'vitest'
import type { Track, TrackForm } from '~/commons/types'
import { platform } from '~/platform'
import type { MemoryPlatform } from '~/platform/memory'
import { setClock } from '~/util/clock'
import { EventEmitter } from '~/util/emitter'
import { UnstoppedTimerzModel } from './UnstoppedTimerzModel'

const at = (time: string) => new Date(`2026-03-01T${time}:00`)
const feed: TrackForm = {
  trackTypeKey: 'FEED.BREAST',
  beginDt: at('09:50'),
  childKey: 'mia',
  breastLeftBeginDt: at('10:00'),
  breastLeftDuration: 300_000,
}

/** The family's records, of which another caregiver may change one. */
const changes = new EventEmitter<{ change: [] }>()
const records = new Map<string, TrackForm>()
const store = {
  on: (listener: () => void) => changes.on('change', listener),
  off: (listener: () => void) => changes.off('change', listener),
  q: async () => ({
    rows: [...records].map(([key, track]) => ({
      key,
      etag: null,
      json: JSON.stringify(track.note ?? null),
    })) as never[],
    changes: 0,
  }),
  rowToTrack: ({ key }: { key: string } = { key: '' }) => (records.get(key) as Track) ?? null,
} as ConstructorParameters<typeof UnstoppedTimerzModel>[0]
const model = new UnstoppedTimerzModel(store, 'f1', 'anna')

const save = (key: string, track: TrackForm) => {
  records.set(key, track)
  return model.updateTrack(track as Track, key)
}
const noticez = async () =>
  (await platform.notifications.pending()).map(({ notification, trigger }) => [
    notification.id,
    new Date(trigger.timestamp).toTimeString().slice(0, 5),
  ])

afterEach(async () => {
  setClock()
  await model.close(true)
})

test('a timer that was left running gives one notice, until somebody stops it', async () => {
  setClock(at('10:10'))
  await model.open()
  await save('t1', feed)
  expect((await model.get()).t1).toMatchObject({ beginDt: at('09:55'), endDt: at('10:40') })
  const [first] = await noticez()
  expect(first?.[1]).toBe('10:40')

  await save('t1', { ...feed, note: 'changed' })
  expect(await noticez()).toEqual([first])
  await save('t2', { trackTypeKey: 'DIAPER', beginDt: at('10:00') })
  await save('t3', { ...feed, breastLeftBeginDt: at('09:00') })
  expect(Object.keys(await model.get())).toEqual(['t1'])

  records.set('t1', { trackTypeKey: 'FEED.BREAST', beginDt: at('09:50'), breastLeftDuration: 900_000 })
  changes.emit('change')
  await vi.waitFor(async () => expect(await noticez()).toEqual([]))
  expect(await platform.prefs.keys()).toEqual([])
})

test('the notice stands while the timer runs, whatever else is recorded, and goes when it stops', async () => {
  const shown = async () => (await platform.notifications.displayed()).map(({ body }) => body)
  const phone = platform as MemoryPlatform
  phone.turnClock(at('10:10'))
  await model.open()
  await save('t1', feed)
  phone.turnClock(at('10:40'))
  const standing = await shown()
  expect(standing).toEqual([expect.stringMatching(/^⌛ Breastfeed timer running \(since 9:55/)])
  await save('t1', { ...feed, note: 'changed' })
  await save('t2', { ...feed, breastLeftBeginDt: at('10:40') })
  changes.emit('change')
  await save('t2', { trackTypeKey: 'FEED.BREAST', beginDt: at('10:40') })
  expect(await shown()).toEqual(standing)
  await save('t1', { ...feed, breastLeftBeginDt: undefined })
  expect(await shown()).toEqual([])
})

test('one that was stopped elsewhere while the app was closed goes with the push message', async () => {
  setClock(at('10:10'))
  await save('t1', feed)
  await UnstoppedTimerzModel.background_clearTrack('f1', 't1', 'anna')
  expect(await noticez()).toEqual([])
})
