import { expect, test } from 'vitest'
import { MAX_REPORT_LENGTH } from '~/commons/report'
import { fmtAt, fmtServerOffset, fmtZoneOffset, toLogText } from './logText'
import { furtherAttributes, toMetricSections } from './metricSections'
import { toReportLines } from './uploadDiagnosticData'

const nowDt = new Date(2025, 2, 5, 12)
const circular: { self?: object } = {}
circular.self = circular

test.each([
  [fmtAt(new Date(2025, 2, 5, 0, 4, 5, 6), nowDt), '00:04:05.006'],
  [fmtAt(new Date(2025, 2, 4, 23, 59), nowDt), '2025-03-04\u00a023:59:00.000'],
  [fmtAt(undefined, nowDt), undefined],
  [fmtServerOffset(1234.9), '1.234 sec'],
  [fmtServerOffset(-0.5), '0 sec'],
  [fmtServerOffset(null), '0 sec'],
  [fmtZoneOffset({ getTimezoneOffset: () => 300 }), '-300'],
  [fmtZoneOffset({ getTimezoneOffset: () => 0 }), '+0'],
  [toLogText(['a', null, { b: 1 }, new Error('c'), circular]), 'a null {"b":1} Error: c [object Object]'],
])('%s', (text, expected) => expect(text).toBe(expected))

test('events are grouped by stays on a screen', () => {
  const eventz = [undefined, 'A', 'A', undefined, 'B', 'A'].map((screen) => ({ at: 0, event: 'click', screen }))
  const sections = toMetricSections(eventz).map(({ data, screen }) => `${screen} ${data.length}`)
  expect(sections).toEqual(['none 1', 'A 3', 'B 1', 'A 1'])
  expect(furtherAttributes({ at: 0, event: 'click', screen: 'A', target: 'b', user: 'c', d: 1 })).toEqual({ d: 1 })
})

test('a full log is cut to what the back end takes, and keeps its newest lines', () => {
  const itemz = Array.from({ length: 10_000 }, (_, index) => ({ dt: nowDt, body: ['"€"'.repeat(20), index] }))
  const lines = toReportLines('device', [...itemz, { dt: nowDt, body: ['x'.repeat(MAX_REPORT_LENGTH)] }])
  expect(JSON.stringify(lines).length).toBeLessThanOrEqual(MAX_REPORT_LENGTH)
  expect([lines[0], lines.at(-2)]).toEqual(['device', expect.stringMatching(/ 9999$/)])
})
