type RawHandler = (raw: string | null) => void

/** One entry of the device's key-value store. Every entry object of a key sees the changes made through any other. */
export interface PrefEntry {
  get(): Promise<string | null>
  set(raw: string): Promise<void>
  clear(): Promise<void>
  /** Reads and writes as one step, so that two overlapping changes both last. Null clears. */
  update(fn: (raw: string | null) => string | null): Promise<void>
  /** Called with the current text soon after it is added, and after every change. */
  onValue(handler: RawHandler, context?: unknown): () => void
  offValue(handler: RawHandler, context?: unknown): void
}

/** The device's key-value store. Writes of one key take effect in the order in which they were asked for. */
export interface Prefs {
  get(key: string): Promise<string | null>
  set(key: string, text: string): Promise<void>
  clear(key: string): Promise<void>
  entry(key: string): PrefEntry
  keys(): Promise<string[]>
}

export type SqlValue = string | number | null | Uint8Array
export type SqlRow = Record<string, SqlValue>

/** One statement ready to run: all values are bound, never part of the text. */
export interface SqlStatement {
  readonly sql: string
  readonly params: readonly SqlValue[]
}

/** A raw connection. The tagged templates of the data layer stand on it. */
export interface SqliteDriver {
  /** Runs one statement. */
  run(statement: SqlStatement): Promise<{ rows: SqlRow[]; changes: number }>
  /** Runs all in one transaction; on a failure nothing is kept and the error carries the index of the statement as `index`. */
  runAll(statements: readonly SqlStatement[]): Promise<void>
  close(): Promise<void>
}

export interface SqliteService {
  /** Starts ahead of the first call, which takes a while. */
  prepare(): void
  /**
   * The database of that name on this device; made when it doesn't exist. Errors say plainly what is wrong ("disk full" …). One that
   * is beyond repair is replaced by an empty one, and the app starts again; the rows of these tables are then kept as far as possible.
   */
  open(name: string, irreplaceable?: readonly string[]): Promise<SqliteDriver>
  delete(name: string): Promise<void>
  /** False in a private window or without storage: everything works, and nothing is kept on this device. */
  readonly persistent: boolean
}
