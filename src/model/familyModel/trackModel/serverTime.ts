import type { Database } from '~/platform'
import { now } from '~/util/clock'

/** Server time minus device time, as last heard; it stays known while offline. */
const offsetz = new WeakMap<Database, { ms: number }>()

/**
 * The server's time now, or that of a given instant of a device's clock. Never waits: a save must not hang on the network.
 * Changes are ordered by this time, so two phones whose clocks differ still agree on which came last.
 */
export function getServerTime(database: Database, date: Date = now()): number {
  return date.getTime() + offsetOf(database).ms
}

function offsetOf(database: Database): { ms: number } {
  const known = offsetz.get(database)
  if (known) return known
  const offset = { ms: 0 }
  offsetz.set(database, offset)
  database.ref('.info/serverTimeOffset').on('value', (snapshot) => {
    const ms = snapshot.val()
    if (typeof ms === 'number') offset.ms = Math.round(ms)
  })
  return offset
}
