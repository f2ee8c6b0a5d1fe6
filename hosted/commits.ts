import type { Family } from '../server/family/context'
import { erase } from '../server/family/erase'
import { messageOf } from '../server/log'
import { wait } from '../src/util/async'
import { createFamily } from './family'
import { notePeople } from './people'
import type { Services } from './services'
import { Missing, Snapshot } from './snapshot'

/** Whoever is refused so often in a row meets more than others who were quicker. */
const MAX_ATTEMPTS = 50

/** The SDK doesn't even send it, however often it is tried: a path is too long, say. */
export class Unwritable extends Error {}

type Work<T> = (family: Family, snapshot: Snapshot) => T
interface Prepared<T> {
  snapshot: Snapshot
  changes: Record<string, unknown>
  end(): T
}

/** Does work on families as one server would: one after the other, each whole or not at all. */
export class Commits {
  private offset: Promise<() => number> | undefined

  constructor(readonly services: Services) {}

  /** By the database's clock, which the phones go by as well: what was written a moment ago must not lie in the future. */
  async now(): Promise<number> {
    this.offset ??= serverOffset(this.services)
    return Math.round(this.services.clock() + (await this.offset)())
  }

  /** The work may run several times, and counts once. */
  async run<T>(work: Work<T>): Promise<T> {
    for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt++) {
      const { snapshot, changes, end } = await this.prepare(work)
      if (await this.commit(changes)) {
        for (const effect of snapshot.effects) await effect()
        return end()
      }
      await wait(Math.random() * 20 * attempt)
    }
    throw new Error('the database refuses a commit')
  }

  /** Does what is noted to be erased of a family, a part with each commit: all of it may be more than the database takes in one. */
  async erase(familyKey: string): Promise<void> {
    while (await this.run((family) => !erase(family, familyKey).next().done));
  }

  private async prepare<T>(work: Work<T>): Promise<Prepared<T>> {
    const known = new Map<string, unknown>()
    const nowMs = await this.now()
    for (;;) {
      const snapshot = new Snapshot(this.services.database, known, nowMs)
      try {
        const { family, finish } = createFamily(snapshot, this.services, (familyKey) => this.erase(familyKey))
        const result = work(family, snapshot)
        finish()
        notePeople(snapshot)
        return { snapshot, changes: snapshot.changes(), end: () => result }
      } catch (error) {
        if (error instanceof Missing)
          await Promise.all([...error.fetches].map(async ([what, fetch]) => known.set(what, await fetch())))
        else return refused(snapshot, error)
      }
    }
  }

  /** False when somebody else was quicker. */
  private async commit(changes: Record<string, unknown>): Promise<boolean> {
    if (!Object.keys(changes).length) return true
    try {
      await this.send(changes)
      return true
    } catch (error) {
      if (/permission.denied/i.test(String(error))) return false
      throw error
    }
  }

  private send(changes: Record<string, unknown>): Promise<void> {
    try {
      // the SDK fails at objects without prototype
      return this.services.database.ref().update(JSON.parse(JSON.stringify(changes)))
    } catch (error) {
      throw new Unwritable(messageOf(error))
    }
  }
}

/** Nothing is done but to count the attempt. */
function refused(snapshot: Snapshot, error: unknown): Prepared<never> {
  snapshot.effects.splice(0)
  const attempts = snapshot.writes.all().filter(([path]) => path.startsWith('limitz/'))
  return {
    snapshot,
    changes: snapshot.changes(attempts),
    end() {
      throw error
    },
  }
}

async function serverOffset({ clock, database }: Services): Promise<() => number> {
  let offset = 0
  database.ref('.info/serverTimeOffset').on('value', (snapshot) => {
    offset = Date.now() + (snapshot.val() as number) - clock()
  })
  // until then it is only a guess
  await new Promise<void>((resolve) =>
    database.ref('.info/connected').on('value', (snapshot) => snapshot.val() === true && resolve()),
  )
  return () => offset
}
