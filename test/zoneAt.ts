/**
 * The zone whose clocks show that hour now. Tests that live in real time run at noon there: they would otherwise meet midnight,
 * or another hour that a seeded day wasn't made for, whenever somebody happens to start them.
 */
export function zoneAt(hour: number, nowDt = new Date()): string {
  const difference = hour - nowDt.getUTCHours()
  const ahead = difference > 12 ? difference - 24 : difference
  // these names count westwards
  return `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`
}
