/** Counts attempts within the last minute, by whoever makes them. */
export class Limit {
  private readonly attempts = new Map<string, { count: number; beginDt: number }>()

  constructor(
    private readonly perMinute: number,
    private readonly now: () => number,
  ) {}

  isReached(who: string): boolean {
    const found = this.attempts.get(who)
    return found !== undefined && this.now() - found.beginDt < 60_000 && found.count >= this.perMinute
  }

  count(who: string): void {
    const now = this.now()
    const found = this.attempts.get(who)
    if (found && now - found.beginDt < 60_000) found.count++
    else {
      // forgotten ones would otherwise pile up for as long as the server runs
      if (this.attempts.size > 10_000)
        for (const [key, { beginDt }] of this.attempts) if (now - beginDt >= 60_000) this.attempts.delete(key)
      this.attempts.set(who, { count: 1, beginDt: now })
    }
  }

  /** It was no attempt to count after all. */
  takeBack(who: string): void {
    const found = this.attempts.get(who)
    if (found) found.count--
  }
}
