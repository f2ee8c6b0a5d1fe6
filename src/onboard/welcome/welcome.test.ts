/*
 * Checks two things behind the welcome carousel: how scroll offsets become page changes and
 * counted events, and how sample records become preview cards. The paging tests feed offsets to a
 * real `Paging`, then move the fake clock on, since a page is counted only after a pause. The card
 * test needs no clock: it measures each time from `sampleNow`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { tagEvent } from '~/client/tag'
import { uiConfig } from '~/ui/uiConfig'
import { Paging } from './Paging'
import { hrMins, mins, sampleNow, toTrackPreviewz } from './samples'

// Only `tagEvent` is replaced. Vitest lifts this call above the imports, so `Paging` gets the mock
// too.
vi.mock('~/client/tag', async (original) => ({ ...(await original<object>()), tagEvent: vi.fn() }))
vi.useFakeTimers()
beforeEach(() => void vi.mocked(tagEvent).mockClear())

/**
 * The calls add up within a test, so an unchanged length after a second call means that nothing
 * new was counted.
 */
const events = () => {
  vi.advanceTimersByTime(350)
  return vi.mocked(tagEvent).mock.calls
}

test('a swipe is counted once, when the page has stopped', () => {
  const shown: number[] = []
  const paging = new Paging(5, (index) => shown.push(index))
  // With pages 390 wide, the middle lies at 195: 190 still belongs to page 0, 200 to page 1.
  for (const offset of [0, 100, 190, 200, 300, 390]) paging.scrolled(offset, 390)
  vi.advanceTimersByTime(349)
  expect(tagEvent).not.toHaveBeenCalled()
  expect(events()).toEqual([['carousel_onboard', { value: 1 }]])
  expect(shown).toEqual([1])
})

test('a press on the last dot runs through all pages and counts the last; coming back from another screen counts nothing', () => {
  const paging = new Paging(5, () => {})
  // 1600 lies beyond the start of the last page, 4 × 390 = 1560, and must still count as page 4.
  for (let offset = 0; offset <= 1600; offset += 50) paging.scrolled(offset, 390)
  expect(events()).toEqual([['carousel_onboard', { value: 4 }]])
  paging.jump(0)
  paging.scrolled(0, 390)
  expect(events()).toHaveLength(1)
})

test('samples are shown as the home screen shows entries; one that nobody can read is left out', () => {
  const before = (millis: number) => sampleNow.getTime() - millis
  const records = [
    { type: 'SLEEP', beginDt: before(hrMins(4, 40)), endDt: before(hrMins(1, 20)) },
    { type: 'GONE', beginDt: before(0) },
    {
      type: 'FEED',
      feedType: 'BREAST',
      breastEndSide: 'LEFT',
      breastLeftDuration: mins(7),
      beginDt: before(hrMins(4, 50)),
    },
    { type: 'DIAPER', diaperTypePee: true, beginDt: before(hrMins(1, 15)) },
    { type: 'MEDICAL.MEDICINE', beginDt: before(hrMins(9, 45)) },
  ]
  // Sleep is dated from its end, hence 1h 20m and not 4h 40m.
  const cards = toTrackPreviewz(records, sampleNow, uiConfig.std)
  expect(
    cards.map(({ trailing, last, lastTotal, lastTotalLabel }) => [
      trailing,
      last?.replace(/\s/g, ' '),
      lastTotal,
      lastTotalLabel,
    ]),
  ).toEqual([
    ['Woke up', '1h 20m ago', undefined, undefined],
    ['Last feeding', '4h 50m ago', 'left', 'last side'],
    ['Last change', '1h 15m ago', 'wet', undefined],
    ['Medical', 'Today 2:15 AM', undefined, undefined],
  ])
})
