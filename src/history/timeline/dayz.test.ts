import { afterEach, describe, expect, test, vi } from 'vitest'
import type { Track } from '~/commons/types'
import { toDaySections } from '~/kit/detail/DaySummary'
import { TrackHistoryChunkModel } from '~/model/familyModel/read/history'
import { diaper, KEYZ, openStore, sleepUntil } from '~/model/familyModel/read/testStore'
import { uiConfig } from '~/ui/uiConfig'
import { addDays, toDayIndex } from '~/util/date'
import { toComparison } from '../compare/comparison'
import { toCardTexts } from './cardTexts'
import { toDayz, toHistorySpan, toPeriod } from './dayz'
import { LoadedDayz } from './LoadedDayz'

const nowDt = new Date('2025-03-05T12:00')
const today = toDayIndex(nowDt)
afterEach(() => vi.unstubAllEnvs())

test.each([
  [undefined, 7],
  [0, 7],
  [20, 21],
  [-3, 7],
])('an oldest record of %s days ago gives %i days', (ago, count) => {
  const dayz = toDayz(toHistorySpan(ago === undefined ? undefined : addDays(nowDt, -ago), nowDt))
  expect([dayz.length, dayz[0]?.key, dayz.at(-1)?.dayIndex]).toEqual([count, '20152', today - count + 1])
})

test('a night counts on each of its days by the hours that lie there', () => {
  const night = { trackTypeKey: 'SLEEP', beginDt: new Date('2025-03-04T22:00'), endDt: new Date('2025-03-05T06:00') }
  const slept = (dayIndex: number) => {
    const period = toPeriod({ key: '', dayIndex, trackInfoz: null }, () => true)
    return toDaySections({ ...period, nowDt, trackTypeKeyz: ['SLEEP'], trackz: [night as Track] }, uiConfig())[0]?.itemz
  }
  expect([slept(today - 1), slept(today)]).toMatchObject([[{ value: '2h\u00a00m' }], [{ value: '6h\u00a00m' }]])
})

describe('days that come into view', () => {
  // a chunk begins on February 27
  const edge = toDayIndex(new Date('2025-02-27T00:00'))
  async function open() {
    const { store, save } = await openStore()
    const asked: number[] = []
    const loaded = new LoadedDayz({
      trackHistoryChunk(chunk) {
        asked.push(chunk)
        return new TrackHistoryChunkModel(store, chunk, ...KEYZ)
      },
    })
    const leave = loaded.subscribe(() => undefined)
    const dayAt = (dayIndex: number) => loaded.getState().dayz.get(dayIndex)
    const keyzAt = (dayIndex: number) => dayAt(dayIndex)?.trackInfoz?.map(({ track }) => track.key)
    return { asked, dayAt, keyzAt, leave, loaded, save }
  }

  test('are read once, with the chunk before them and no other', async () => {
    const { asked, keyzAt, leave, loaded } = await open()
    loaded.show({ oldest: edge, newest: today })
    expect(asked).toEqual([edge, edge - 14])
    loaded.show({ oldest: edge - 1, newest: edge + 5 }, { isMoving: true })
    expect(asked).toEqual([edge, edge - 14])
    loaded.show({ oldest: edge - 1, newest: edge + 5 })
    loaded.show({ oldest: edge, newest: today })
    expect(asked).toEqual([edge, edge - 14, edge - 28])
    await vi.waitFor(() => expect([keyzAt(edge - 28), keyzAt(edge - 29)]).toEqual([[], undefined]))
    leave()
  })

  test('come first when the list opens, and the chunk before them follows by itself', async () => {
    const { asked, keyzAt, leave, loaded } = await open()
    loaded.show({ oldest: edge, newest: today }, { isMoving: true })
    expect(asked).toEqual([edge])
    await vi.waitFor(() => expect([keyzAt(today), keyzAt(edge - 14)]).toEqual([[], []]))
    leave()
  })

  test('hold a night’s sleep on both its days, also across the edge of a chunk, and follow changes', async () => {
    const { dayAt, keyzAt, leave, loaded, save } = await open()
    await save('edge', '2025-02-26T22:00', sleepUntil('2025-02-27T06:00'))
    await save('night', '2025-03-04T22:00', sleepUntil('2025-03-05T06:00'))
    // midnight belongs to the next day, this sleep doesn't
    await save('evening', '2025-03-03T22:00', sleepUntil('2025-03-04T00:00'))
    await save('b', '03:00', diaper)
    loaded.show({ oldest: edge, newest: today })
    await vi.waitFor(() =>
      expect([edge - 1, edge, edge + 1, today - 2, today - 1, today].map(keyzAt)).toEqual([
        ['edge'],
        ['edge'],
        [],
        ['evening'],
        ['night'],
        ['night', 'b'],
      ]),
    )
    const yesterday = dayAt(today - 1)
    await save('a', '03:00', diaper)
    await vi.waitFor(() => expect(keyzAt(today)).toEqual(['night', 'a', 'b']))
    expect(dayAt(today - 1)).toBe(yesterday)
    leave()
  })
})

describe('two babies', () => {
  const baby = (key: string, age: number) => ({ key, childTypeKey: 'CHILD' as const, birthDate: addDays(nowDt, -age) })

  test.each([
    { a: 100, b: 70, columns: 101, openAt: 30, endsIn: 30 },
    { a: 70, b: 100, columns: 71, openAt: 0, endsIn: -30 },
    { a: 0, b: 0, columns: 1, openAt: 0, endsIn: 0 },
    { a: 10, b: -5, columns: 11, openAt: 0, endsIn: 15 },
  ])('of $a and $b days have $columns columns and open at $openAt', ({ a, b, columns, endsIn, openAt }) => {
    const comparison = toComparison(baby('a', a), baby('b', b), nowDt)
    expect(comparison).toMatchObject({
      span: { oldest: today - columns + 1, newest: today },
      compareSpan: { oldest: today - b, newest: today + endsIn },
      openAt,
    })
  })

  test.each([
    ['itself', baby('a', 9), baby('a', 9)],
    ['one that is gone', baby('a', 9), undefined],
    ['a parent', { ...baby('a', 9), childTypeKey: 'PARENT' as const }, baby('b', 9)],
    ['no birth date', baby('a', 9), { ...baby('b', 9), birthDate: undefined }],
    ['not born yet', baby('a', -2), baby('b', 9)],
  ])('no comparison with %s', (_, a, b) =>
    expect(toComparison<NonNullable<typeof b> | typeof a>(a, b, nowDt)).toBeNull(),
  )

  test.each([
    ['2025-03-01T00:00', '2025-03-11T00:30'],
    ['2025-10-28T00:00', '2025-11-07T23:30'],
  ])('born %s, the columns end today at %s, across a change of the clock', (birth, time) => {
    vi.stubEnv('TZ', 'America/New_York')
    const [birthDate, dt] = [new Date(birth), new Date(time)]
    expect(birthDate.getTimezoneOffset()).not.toBe(dt.getTimezoneOffset())
    const { span } = toComparison({ ...baby('a', 0), birthDate }, baby('b', 0), dt) ?? {}
    expect(span).toEqual({ oldest: toDayIndex(dt) - 10, newest: toDayIndex(dt) })
  })

  test('on a card, an age that isn’t known is left out', () => {
    const days = toDayz({ oldest: today - 2, newest: today })
    expect(toCardTexts([{ name: 'Mia', birthDate: addDays(nowDt, -2) }, { name: 'Noah' }], days, nowDt)).toEqual({
      label: 'Mia’s - Noah’s Activity',
      headline: 'Mar 3\u00a0– Mar 5, 2025',
      info: 'Age 2 days',
    })
  })
})
