/**
 * The zone in which it is between noon and one o'clock now. Tests that live in real time would otherwise meet midnight, or
 * another hour that a seeded day wasn't made for, whenever somebody happens to run them.
 */
export function noonZone(nowDt = new Date()): string {
  const ahead = 12 - nowDt.getUTCHours()
  // these names count westwards
  return `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`
}
