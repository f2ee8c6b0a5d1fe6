import { benchServer } from '../server/bench'
import type { Figure } from './figure'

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
