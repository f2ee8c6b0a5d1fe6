const systemNow = () => Date.now()
let current: () => number = systemNow

/** The current instant. Everything that depends on the time asks here, so that a test can turn the clock. */
export const now = (): Date => new Date(current())

/** Nanoseconds on a clock that never goes back; only differences mean anything. */
export const nanoTime = (): number => performance.now() * 1_000_000

/** The device's time zone, e.g. "Europe/Zurich". */
export const timeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC'

/** For tests: a fixed instant, a function, or nothing for the real clock. */
export function setClock(clock?: Date | number | (() => number)): void {
  current = clock === undefined ? systemNow : typeof clock === 'function' ? clock : () => Number(clock)
}
