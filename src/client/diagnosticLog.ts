import { now } from '~/util/clock'

export interface DiagnosticItem {
  readonly dt: Date
  readonly body: readonly unknown[]
}

/** What the developer page "Logs" shows, oldest first. It fills from the first line of the start on. */
export const itemz: DiagnosticItem[] = []

export function log(...body: unknown[]): void {
  itemz.push({ dt: now(), body })
  if (itemz.length > 10_000) itemz.shift()
}

export function clearDiagnosticLog(): void {
  itemz.length = 0
}
