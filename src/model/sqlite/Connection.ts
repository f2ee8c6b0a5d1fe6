import type { SqliteDriver, SqlRow, SqlStatement } from '~/platform'
import { codeOf } from '~/util/toError'
import { type SqlFragment, type SqlParam, stmt, valuesNonEmpty } from './statement'

export interface SqlResult<R> {
  /** One object per row, by column name or alias. */
  rows: R[]
  changes: number
}

/** Runs one statement at once. The type argument says what the columns of the statement hold. */
export type Query = <R extends object = SqlRow>(
  strings: TemplateStringsArray,
  ...values: readonly SqlParam[]
) => Promise<SqlResult<R>>

/** `code` is "SQL_CLOSED" after the connection was closed; `stmt` is the statement that failed. */
export interface SqlError extends Error {
  code?: string
  stmt?: SqlStatement
}

export const isSqlClosed = (error: unknown): boolean => codeOf(error) === 'SQL_CLOSED'

/** The one connection to this device's database, shared by everything that a signed-in user opens. */
export class Connection {
  readonly stmt = stmt
  readonly valuesNonEmpty = valuesNonEmpty
  private readonly driver: SqliteDriver
  private closed = false

  constructor(driver: SqliteDriver) {
    this.driver = driver
  }

  readonly q: Query = async <R extends object>(strings: TemplateStringsArray, ...values: readonly SqlParam[]) => {
    const statement = stmt(strings, ...values)
    this.checkOpen(statement)
    try {
      const { rows, changes } = await this.driver.run(statement)
      return { rows: rows as R[], changes }
    } catch (error) {
      throw this.toError(error, statement)
    }
  }

  /** All in one transaction, so that a crash or a failure in between leaves nothing half done. */
  async execAll(statements: readonly SqlFragment[]): Promise<void> {
    this.checkOpen(statements[0])
    if (statements.length === 0) return
    try {
      await this.driver.runAll(statements)
    } catch (error) {
      const index = (error as { index?: number } | null)?.index
      throw this.toError(error, index === undefined ? undefined : statements[index])
    }
  }

  async close(): Promise<void> {
    if (this.closed) return
    this.closed = true
    await this.driver.close()
  }

  private checkOpen(statement: SqlStatement | undefined): void {
    if (this.closed) throw Object.assign(new Error('the database is closed'), { code: 'SQL_CLOSED', stmt: statement })
  }

  /** The database's own message stays as it is: callers match on it, and people are shown why ("disk full"). */
  private toError(error: unknown, statement: SqlStatement | undefined): SqlError {
    const sqlError: SqlError = error instanceof Error ? error : new Error(String(error))
    if (this.closed) sqlError.code = 'SQL_CLOSED'
    sqlError.code ??= 'SQL_ERROR'
    if (statement) sqlError.stmt = statement
    return sqlError
  }
}
