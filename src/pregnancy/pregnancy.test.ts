import { afterEach, describe, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import type { EditorForm } from '~/kit/editor'
import { getCurrentPregnancyWeek } from '~/model/familyModel/read/pregnancyWeek'
import { Decimal } from '~/util/decimal'
import { inSegment } from './appointment/segments'
import { PregnancyEditorSupport } from './editors/PregnancyEditorSupport'
import { PregnancyHealthSupport } from './editors/PregnancyHealthSupport'
import { readFilter, toStoredFilter } from './entries/allEntriesFilter'
import { toClockTime, toDayLabel, toLines } from './shared/texts'
import { toSavedDt } from './shared/useSavedBeginDt'
import { toTrimester } from './week/trimester'

afterEach(() => vi.unstubAllEnvs())
const at = (localTime: string) => new Date(localTime)

// the pregnancy begins in winter and ends in summer time, or the other way round
describe.each(['UTC', 'America/New_York', 'Australia/Sydney'])('in %s', (zone) => {
  test('weeks change at local midnight', () => {
    vi.stubEnv('TZ', zone)
    const weeks = {
      '2025-01-02T23:59': -1,
      '2025-01-03T00:00': 0,
      '2025-10-09T23:59': 39,
      '2025-10-10T00:00': 40,
      '2025-10-31T00:00': 43,
    }
    for (const [time, week] of Object.entries(weeks))
      expect(getCurrentPregnancyWeek(at('2025-10-10T15:00'), at(time)), time).toBe(week)
  })

  test.each([
    ['2024-12-27T00:00', '2025-10-10T15:00', undefined],
    ['2024-12-26T23:59', '2025-10-10T15:00', 'pregnancyEarly'],
    ['2020-01-01T00:00', undefined, undefined],
    ['2025-06-02T00:00', '2025-10-10T15:00', 'future'],
    ['2025-06-02T00:00', '2026-10-10T15:00', 'pregnancyEarly'],
  ])('an entry of %s, due %s: %s', (begin, due, code) => {
    vi.stubEnv('TZ', zone)
    const form = { trackTypeKey: 'PREGNANCY_MOOD', beginDt: at(begin) } as TrackForm
    const extra = { dueDate: due ? at(due) : undefined }
    expect(new PregnancyEditorSupport().formError(form, at('2025-06-01T12:00'), undefined, extra)?.beginDt).toBe(code)
  })
})

test('trimesters', () => {
  expect([-1, 13, 14, 27, 28, 43].map((week) => toTrimester(week).split(' ')[0]).join(' ')).toBe(
    'First First Second Second Third Third',
  )
})

describe('vitals', () => {
  const support = new PregnancyHealthSupport()
  test.each([
    [{}, undefined, undefined],
    [{}, 'C', 'C'],
    [{ PREGNANCY_HEALTH_temperatureUnit: 'F' }, 'C', 'F'],
  ])('with %j remembered and the entry before in %s, a new one starts in %s', (config, before, unit) => {
    const prevTrack = { key: 'a', trackGroupKey: 'PREGNANCY_HEALTH', trackTypeKey: 'PREGNANCY_HEALTH' } as const
    const extra = { prevTrack: { ...prevTrack, beginDt: new Date(), temperatureUnitKey: before } }
    expect(support.applyLocalActivityConfig({}, config, extra).temperatureUnitKey).toBe(unit)
  })

  test.each<[EditorForm, boolean]>([
    [{ glucoseUnitKey: 'MGDL' }, false],
    [{ systolicUnitKey: 'MMHG' }, false],
    [{ weightUnitKey: 'KG' }, true],
    [{ diastolic: Decimal(80) }, true],
  ])('%j is worth a question before closing: %s', (patch, isChanged) => {
    const stored = { weight: Decimal(150), weightUnitKey: 'LB' }
    expect(support.hasChanges({ ...stored, ...patch }, stored)).toBe(isChanged)
  })
})

test('the time of a saved entry is read from a date or its text, and from nothing else', () => {
  const dt = new Date('2025-03-05T09:05:00.000Z')
  expect([dt, dt.toISOString()].map(toSavedDt)).toEqual([dt, dt])
  expect(['week 12', '2025-13-45T00:00', '', 5, new Date(Number.NaN), null].filter(toSavedDt)).toEqual([])
})

test('appointments are upcoming until their day is over, and the nearest stands first', () => {
  const times = ['2025-04-01T10:00', '2025-03-05T00:00', '2025-02-01T10:00', '2025-03-04T23:59']
  const all = times.map((time, key) => ({ beginDt: at(time), key }))
  const keyz = (segment: 'upcoming' | 'past') => inSegment(all, segment, at('2025-03-05T20:00')).map(({ key }) => key)
  expect({ upcoming: keyz('upcoming'), past: keyz('past') }).toEqual({ upcoming: [1, 0], past: [3, 2] })
})

test('the filter keeps the groups of the log, and is removed when empty', () => {
  const stored = toStoredFilter(new Set(['PREGNANCY_MOOD', 'PREGNANCY_APPOINTMENT', 'PREGNANCY_HEALTH']))
  expect(stored).toMatchObject({ trackGroup: { PREGNANCY_MOOD: true } })
  expect(readFilter(stored)).toEqual(['PREGNANCY_HEALTH', 'PREGNANCY_MOOD'])
  expect([undefined, 'nonsense', { trackGroup: 1 }].flatMap(readFilter)).toEqual([])
  expect(toStoredFilter(new Set())).toBeNull()
})

test('the texts of a row and its heading', () => {
  const dt = at('2024-03-05T09:05')
  expect([toClockTime(dt), toDayLabel(dt, at('2025-03-05T09:05'))]).toEqual(['9:05am', 'Tue, Mar 5'])
  const detailItemz = [{ label: 'Iron', body: '1 tab' }, { label: 'With juice' }]
  expect(toLines({ detailItemz, note: 'With juice' })).toBe('Iron: 1 tab\nWith juice')
})
