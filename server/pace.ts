/** The others don't notice when somebody keeps the thread busy for so long. */
const BURST_MS = 300

/** Shares the one thread: whoever keeps it busy then waits as long again, and the others are served meanwhile. */
export class Pace {
  /** For each person, the moment at which they have waited as long as they were served. The one served last stands last. */
  private readonly evenAt = new Map<string, number>()

  /** How long this person still has to wait; zero or less when it is their turn. */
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
