/** So much work in a row goes unnoticed by the others. */
const BURST_MS = 300

/** Shares the one thread: whoever keeps it busy then waits as long again, and the others are served meanwhile. */
export class Pace {
  /** When each has made up for their work, least recently served first. */
  private readonly evenAt = new Map<string, number>()

  /** Zero or less when it is their turn. */
  waitMs(who: string): number {
    return (this.evenAt.get(who) ?? 0) - performance.now() - BURST_MS
  }

  run<T>(who: string, work: () => T): T {
    const begin = performance.now()
    try {
      return work()
    } finally {
      this.count(who, begin)
    }
  }

  /** Notes work that began then and has just ended. */
  count(who: string, begin: number): void {
    const evenAt = Math.max(this.evenAt.get(who) ?? 0, begin) + 2 * (performance.now() - begin)
    this.evenAt.delete(who)
    for (const [other, at] of this.evenAt) {
      if (at > begin) break
      this.evenAt.delete(other)
    }
    this.evenAt.set(who, evenAt)
  }

  async inTurn<T>(who: string, work: () => T): Promise<T> {
    while (this.waitMs(who) > 0) await new Promise((resolve) => setTimeout(resolve, this.waitMs(who)))
    return this.run(who, work)
  }
}
