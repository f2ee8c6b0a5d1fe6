import { setTimeout } from 'node:timers/promises'
import { SECOND } from '../src/util/date'
import type { Pace } from './pace'
import { goOn, type Steps } from './steps'

/** The next start goes on with what takes longer. */
const PATIENCE_MS = 10 * SECOND

/** Does what may take long beside the work of others. A stop waits for it, so that what was erased is gone from the disk by then. */
export class LongWork {
  private readonly working = new Set<Promise<void>>()
  private closed = false

  constructor(private readonly pace: Pace) {}

  async do(who: string, steps: Steps): Promise<void> {
    const work = this.goThrough(who, steps)
    this.working.add(work)
    await work.finally(() => this.working.delete(work))
  }

  async close(): Promise<void> {
    const late = new AbortController()
    if (this.working.size)
      await Promise.race([
        Promise.allSettled(this.working),
        setTimeout(PATIENCE_MS, undefined, { signal: late.signal }).catch(() => undefined),
      ])
    late.abort()
    this.closed = true
  }

  private async goThrough(who: string, steps: Steps): Promise<void> {
    while (!(await this.pace.inTurn(who, () => this.closed || goOn(steps))));
  }
}
