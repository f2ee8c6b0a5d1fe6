import { MB } from '../server/budget'
import type { Family } from '../server/family/context'
import { erase } from '../server/family/erase'
import { messageOf } from '../server/log'
import { Places } from '../server/reminder/Places'
import { wait } from '../src/util/async'
import { createFamily } from './family'
import { notePeople } from './people'
import { Reader, TooMuch } from './Reader'
import type { Services } from './services'
import { Missing, Snapshot } from './snapshot'

/** Whoever is refused so often in a row meets more than others who were quicker. */
const MAX_ATTEMPTS = 50

/** Bytes that a piece of work may read beside any number of others. */
const LITTLE = 2 * MB
/** What a phone gets of its family when it begins: some 100,000 records. Only few such pieces of work have room in the memory. */
const MUCH = 64 * MB
const FEW = 3
/** Fetches that go out together, each of which may bring a long record. */
const AT_ONCE = 50
/** Of one update. */
const MAX_UPDATE = 16 * MB

/** However often it were tried, the database wouldn't take it, or the SDK not even send it: a path is too long, say. */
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
  private readonly long = new Places(FEW)

  constructor(readonly services: Services) {}

  /** By the database's clock, which the phones go by as well: what was written a moment ago must not lie in the future. */
  async now(): Promise<number> {
    this.offset ??= serverOffset(this.services)
    return Math.round(this.services.clock() + (await this.offset)())
  }

  /** The work may run several times, and counts once. Throws `TooMuch` if it has to read more bytes than `most`. */
  async run<T>(work: Work<T>, most = MUCH): Promise<T> {
    for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt++) {
      const { snapshot, changes, end } = await this.prepare(work, LITTLE).catch((error: unknown) => {
        if (!(error instanceof TooMuch)) throw error
        return this.long.within('', () => this.prepare(work, most))
      })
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

  private async prepare<T>(work: Work<T>, most: number): Promise<Prepared<T>> {
    const reader = new Reader(this.services, most)
    const known = new Map<string, unknown>()
    const nowMs = await this.now()
    for (;;) {
      const snapshot = new Snapshot(reader, known, nowMs)
      try {
        const { family, finish } = createFamily(snapshot, this.services, (familyKey) => this.erase(familyKey))
        const result = work(family, snapshot)
        finish()
        notePeople(snapshot)
        return { snapshot, changes: snapshot.changes(), end: () => result }
      } catch (error) {
        if (!(error instanceof Missing)) return refused(snapshot, error)
        for (const fetches = [...error.fetches]; fetches.length; )
          await Promise.all(fetches.splice(0, AT_ONCE).map(async ([what, fetch]) => known.set(what, await fetch())))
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
    const json = JSON.stringify(changes)
    if (Buffer.byteLength(json) > MAX_UPDATE) throw new Unwritable('too long an update')
    try {
      // the SDK fails at objects without prototype
      return this.services.database.ref().update(JSON.parse(json))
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
