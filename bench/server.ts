import { benchServer } from '../server/bench'
import { benchAttacks } from '../server/benchAttacks'
import type { Figure } from './figure'

/** The back end with nearly as many phones as one server takes, of which few save at a time. With more, a limit of 20,000 open files is in the way. */
export async function phoneFigures(): Promise<Figure[]> {
  const measure = (phones: number) =>
    benchServer({ families: phones / 2, devicesPerFamily: 2, recordsPerFamily: 20, savesPerSecond: 20, seconds: 10 })
  const few = await measure(20)
  const many = await measure(19_000)
  return [
    {
      what: "a save to the family's other phone, 19,000 phones",
      measured: { median: many.medianMs, p95: many.p95Ms },
      unit: 'ms',
      beside: { what: 'with 20 phones', value: few.medianMs },
    },
    {
      what: 'memory of the server, 19,000 phones',
      measured: { median: many.memoryMb },
      unit: 'MB',
      beside: { what: 'with 20 phones', value: few.memoryMb },
    },
  ]
}

/** Somebody else's saves while others want as much as they may have. */
export async function attackFigures(): Promise<Figure[]> {
  const figures = await benchAttacks()
  return [
    ...figures.map(
      ({ attack, slowestMs }): Figure => ({
        what: `a stranger's slowest save while ${attack}`,
        measured: { median: slowestMs },
        unit: 'ms',
        atMost: attack.startsWith('20 accounts') ? 500 : 200,
      }),
    ),
    {
      what: 'the longest of all that others ask for',
      measured: { median: Math.max(...figures.map(({ longestMs }) => longestMs)) },
      unit: 'ms',
      atMost: 1000,
    },
  ]
}

/** The back end with many families, each saving once a second. */
export async function serverFigures(): Promise<Figure[]> {
  const few = await benchServer({ families: 20 })
  const many = await benchServer({ families: 200 })
  return [
    ...[few, many].map(
      ({ families, medianMs, p95Ms, relayMedianMs }): Figure => ({
        what: `a save to the family's 5th device, ${families} families`,
        measured: { median: medianMs, p95: p95Ms },
        unit: 'ms',
        beside: { what: 'a bare WebSocket relay', value: relayMedianMs },
        atMost: 6,
      }),
    ),
    {
      what: 'memory of the server, 200 families',
      measured: { median: many.memoryMb },
      unit: 'MB',
      beside: { what: 'with 20 families', value: few.memoryMb },
    },
  ]
}
