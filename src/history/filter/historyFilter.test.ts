import { expect, test } from 'vitest'
import type { Track } from '~/commons/types'
import { applyFilter, readFilter, toStoredFilter } from './historyFilter'

const trackz = [
  { key: 'sleep', trackTypeKey: 'SLEEP' },
  { key: 'noted', trackTypeKey: 'SLEEP', note: 'Restless' },
  { key: 'pictured', trackTypeKey: 'DIAPER', photo: { uri: 'a' } },
  { key: 'off', trackTypeKey: 'PUMP', note: 'Not recorded for this baby' },
] as Track[]
const enabled = { trackGroupKeyz: ['SLEEP', 'DIAPER'], trackTypeKeyz: ['SLEEP', 'DIAPER'] } as const

test.each([
  [undefined, 'sleep noted pictured', 0],
  [{ trackGroup: { SLEEP: true, DIAPER: false } }, 'sleep noted', 1],
  [{ trackGroup: { PUMP: true } }, 'sleep noted pictured', 0],
  [{ trackSpecial: { note: true, photo: true } }, 'noted pictured', 2],
  [{ trackSpecial: { note: true }, trackGroup: { DIAPER: true } }, '', 2],
  [{ trackSpecial: 'note', trackGroup: { constructor: true } }, 'sleep noted pictured', 0],
  ['nonsense', 'sleep noted pictured', 0],
])('%j shows "%s" and counts %i', (stored, shown, count) => {
  const { filterCount, matchTrackInfo } = applyFilter(readFilter(stored), enabled)
  const keyz = trackz.filter((track) => matchTrackInfo({ track })).map(({ key }) => key)
  expect([keyz.join(' '), filterCount]).toEqual([shown, count])
})

test('only what is chosen is stored', () => {
  expect(toStoredFilter(readFilter({ trackSpecial: {}, trackGroup: { PUMP: true } }))).toEqual({
    trackGroup: { PUMP: true },
  })
  expect(toStoredFilter(readFilter({ trackSpecial: { note: false } }))).toBeNull()
})
