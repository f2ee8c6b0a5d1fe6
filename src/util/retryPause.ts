/** How long to wait until what has failed is tried again: each pause is twice as long as the one before it, up to the last. */
export const retryPause = (earlierFailures: number, first: number, last = Number.POSITIVE_INFINITY): number =>
  Math.min(first * 2 ** earlierFailures, last)

/** For a server that all devices lose at the same moment: they don't come back together. */
export const scattered = (ms: number): number => ms * (0.5 + Math.random() / 2)
