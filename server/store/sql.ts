import Database from 'libsql'

type Param = string | number | null
type Row = (string | number | null)[]

/**
 * The embedded database file, the only place that knows which package opens it. A commit is on the disk when it returns:
 * whatever was acknowledged survives a kill or a power cut.
 */
export class Sql {
  private readonly db: Database.Database
  private readonly statements = new Map<string, Database.Statement>()
  private depth = 0

  constructor(file: string) {
    this.db = new Database(file)
    this.db.exec('pragma journal_mode = wal')
    this.db.exec('pragma synchronous = full')
    this.db.exec('pragma temp_store = memory')
    this.db.exec('pragma busy_timeout = 5000')
    this.db.exec('pragma cache_size = -65536')
  }

  exec(sql: string): void {
    this.db.exec(sql)
  }

  all<T extends Row>(sql: string, ...params: Param[]): T[] {
    return this.statement(sql, true).all(...params) as T[]
  }

  get<T extends Row>(sql: string, ...params: Param[]): T | undefined {
    return this.statement(sql, true).get(...params) as T | undefined
  }

  /** Gives the number of rows changed. */
  run(sql: string, ...params: Param[]): number {
    return this.statement(sql, false).run(...params).changes
  }

  /** All of it or nothing. Inside another one it joins that. */
  atomic<T>(work: () => T): T {
    if (this.depth) return work()
    this.db.exec('begin')
    this.depth++
    try {
      const result = work()
      this.db.exec('commit')
      return result
    } catch (error) {
      // a full disk may have rolled back already, and that must not hide the first error
      if (this.db.inTransaction) this.db.exec('rollback')
      throw error
    } finally {
      this.depth--
    }
  }

  close(): void {
    this.statements.clear()
    this.db.close()
  }

  private statement(sql: string, reads: boolean): Database.Statement {
    let statement = this.statements.get(sql)
    if (!statement) {
      statement = this.db.prepare(sql)
      if (reads) statement.raw()
      this.statements.set(sql, statement)
    }
    return statement
  }
}

/** True for failures of the disk or the file, which a later attempt may not meet. */
export const isStorageFailure = (error: unknown): boolean =>
  error instanceof Error && 'code' in error && /^SQLITE_(FULL|IOERR|BUSY|LOCKED|CANTOPEN|READONLY)/.test(String(error.code))
