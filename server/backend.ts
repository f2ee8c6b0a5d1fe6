import { Signer } from './account/token'
import { guard } from './guard'
import { type Logger, nullLogger } from './log'
import { addServerRun, isLostRun } from './serverRuns'
import { Records } from './store/records'
import { Sql } from './store/sql'
import { type Change, SqlTree, type Tree } from './store/tree'

/** Who asks, as their token says. */
export interface User {
  uid: string
  /** As typed at registration; '' for an account without one. */
  email: string
}

/** The store and the clock that everything on the server shares. */
export class Backend {
  readonly sql: Sql
  readonly records: Records
  readonly signer: Signer
  /** The id of this run of the server, from its start to its end. */
  readonly serverRun: string
  private readonly sqlTree: SqlTree
  private readonly watchers: ((changes: Change[]) => void)[] = []
  private afterCommit: (() => void)[] = []
  private running = false

  constructor(
    file: string,
    readonly now: () => number = Date.now,
    readonly log: Logger = nullLogger,
  ) {
    this.sql = new Sql(file)
    this.sqlTree = new SqlTree(this.sql)
    this.records = new Records(this.sql, now)
    this.signer = Signer.open(this.sql)
    this.serverRun = addServerRun(this.sql, this.signer)
  }

  /** True for a run that this server had after the copy to which its database was put back. */
  isLostRun(id: unknown): id is string {
    return isLostRun(this.sql, this.signer, id)
  }

  get tree(): Tree {
    return this.sqlTree
  }

  /** Hears of every change of the tree, once it is on the disk. */
  watch(watcher: (changes: Change[]) => void): void {
    this.watchers.push(guard(this.log, 'watcher', watcher))
  }

  /**
   * Does all of the work or none of it, and tells others only after the commit: they never hear of a change that is lost when the
   * process is killed. A power cut may still undo it, so wait for `durable` before you confirm the work to anybody.
   */
  atomic<T>(work: () => T): T {
    if (this.running) return work()
    this.running = true
    let result: T
    try {
      result = this.sql.atomic(work)
    } catch (error) {
      this.sqlTree.take()
      this.afterCommit = []
      throw error
    } finally {
      this.running = false
    }
    const changes = this.sqlTree.take()
    const after = this.afterCommit
    this.afterCommit = []
    if (changes.length) for (const watcher of this.watchers) watcher(changes)
    for (const step of after) step()
    return result
  }

  /** Runs the step once the atomic work around it is committed, and never if that fails. If the step fails, this is only logged. */
  after(step: () => void): void {
    if (this.running) this.afterCommit.push(guard(this.log, 'step after a commit', step))
    else step()
  }

  /** Settles once all that was done before the call also outlives a power cut; null when it does already. */
  durable(): Promise<void> | null {
    return this.sql.durable()
  }

  /** Takes the last traces of what was deleted from the database's log. */
  emptyLog(): void {
    this.sql.emptyLog()
  }

  async close(): Promise<void> {
    await this.sql.close()
  }
}
