/** The databases in this browser's private files, for the worker that has them open. */
import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { wait } from '~/util/async'
import { MINUTE } from '~/util/date'
import type { SqlValue } from '../stores'

/** Where the databases lie. */
interface Home {
  open(name: string): Database
  delete(name: string): void
  has(name: string): boolean
  names(): string[]
  persistent: boolean
  /** Gives the files up. */
  close(): void
}
export interface Opened {
  db: Database
  statements: Map<string, PreparedStatement>
}

/** The log grows to about 4 MB before it is taken over into the database. */
const LOG_BYTES = 1024 * 1024
const TOUCH_MS = 3 * MINUTE
/** Some tenths of a second on a slow phone. */
const STEPS_BETWEEN_SIGNS = 5_000_000

export class SqliteFiles {
  private readonly opened = new Map<string, Opened>()

  private constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly home: Home,
    private readonly onBusy: () => void,
  ) {}

  /** `onBusy` is called again and again while a long statement gets on. */
  static async open(sqlite: Sqlite3Static, directory: string, hadFiles: boolean, onBusy: () => void) {
    return new SqliteFiles(sqlite, await openHome(sqlite, directory, hadFiles), onBusy)
  }

  get persistent(): boolean {
    return this.home.persistent
  }

  open(name: string, { isNew = false } = {}): Opened {
    const found = this.opened.get(name)
    if (found) return found
    // private windows delete their files after ten idle minutes: an empty database would look like a phone without records
    if (!isNew && !this.home.has(name)) throw new Error(`the database '${name}' is gone`)
    const db = this.home.open(name)
    try {
      // the log in shared memory needs the exclusive lock here, and writes three times as fast as a rollback journal
      db.exec('pragma locking_mode = exclusive; pragma journal_mode = wal; pragma synchronous = full')
      // or a log that once was long, as after a first sync, would keep its size, which can be that of the database
      db.exec(`pragma journal_size_limit = ${LOG_BYTES}`)
      // or the records of somebody who has logged out would lie in the file until their place is needed
      db.exec('pragma secure_delete = on')
      if (this.home.has(toAside(name))) this.takeBack(db, toAside(name))
    } catch (error) {
      // left open, it would lock the next one out
      db.close()
      throw error
    }
    const tell = () => {
      this.onBusy()
      return 0
    }
    this.sqlite.capi.sqlite3_progress_handler(db, STEPS_BETWEEN_SIGNS, tell, 0)
    const opened = { db, statements: new Map<string, PreparedStatement>() }
    this.opened.set(name, opened)
    return opened
  }

  /** Opens what is there before anybody asks for it. What can't be opened fails again when somebody does, who then mends it. */
  openAhead(): void {
    for (const name of this.home.names())
      try {
        this.open(name)
      } catch (error) {
        console.warn(`'${name}' can’t be opened ahead`, error)
      }
  }

  delete(name: string): void {
    this.closeDatabase(name)
    this.home.delete(name)
    this.home.delete(toAside(name))
  }

  /** Ask a new worker: one that had the files open answers out of its memory. */
  isSound(name: string): boolean {
    return this.home.has(name) && this.open(name).db.selectValue('pragma quick_check(1)') === 'ok'
  }

  /**
   * Makes room for a new database. What these tables hold is nowhere else: it moves into a file of its own before the old one
   * goes, and into the new one when that is first opened, whatever ends the app in between.
   */
  startAfresh(name: string, tables: readonly string[]): void {
    const rescued = this.rescue(name, tables)
    if (rescued.length) {
      const aside = this.home.open(toAside(name))
      try {
        write(aside, rescued)
      } finally {
        aside.close()
      }
    }
    this.closeDatabase(name)
    this.home.delete(name)
  }

  close(): void {
    for (const name of [...this.opened.keys()]) this.closeDatabase(name)
    this.home.close()
  }

  private rescue(name: string, tables: readonly string[]): Table[] {
    if (!this.home.has(name)) return []
    try {
      return read(this.open(name).db, tables).filter(({ rows }) => rows.length > 0)
    } catch (error) {
      console.warn(`nothing of the database '${name}' can be read`, error)
      return []
    }
  }

  private takeBack(db: Database, aside: string): void {
    const source = this.home.open(aside)
    try {
      write(db, read(source))
    } finally {
      source.close()
    }
    this.home.delete(aside)
  }

  private closeDatabase(name: string): void {
    const opened = this.opened.get(name)
    if (!opened) return
    this.opened.delete(name)
    for (const statement of opened.statements.values()) statement.finalize()
    opened.db.close()
  }
}

const toAside = (name: string) => `${name}.aside`

interface Table {
  name: string
  create: string
  rows: SqlValue[][]
}

/** All tables, or those named, as far as they can be read: before a damaged page there may be sound ones. */
function read(db: Database, names?: readonly string[]): Table[] {
  const tables = db
    .selectArrays("select name, sql from sqlite_master where type = 'table'")
    .map(([name, create]): Table => ({ name: String(name), create: String(create), rows: [] }))
    .filter(({ name }) => !names || names.includes(name))
  for (const { name, rows } of tables) {
    try {
      db.exec({
        sql: `select * from "${name}"`,
        rowMode: 'array',
        callback: (row) => void rows.push(row as SqlValue[]),
      })
    } catch (error) {
      console.warn(`only ${rows.length} rows of '${name}' can be read`, error)
    }
  }
  return tables
}

function write(db: Database, tables: readonly Table[]): void {
  db.transaction(() => {
    for (const { name, create, rows } of tables) {
      if (!db.selectValue('select 1 from sqlite_master where name = ?', name)) db.exec(create)
      for (const row of rows)
        db.exec({ sql: `insert or ignore into "${name}" values (${row.map(() => '?').join(', ')})`, bind: row })
    }
  })
}

async function openHome(sqlite: Sqlite3Static, directory: string, hadFiles: boolean): Promise<Home> {
  const pool = hadFiles || !(await isPrivateWindow()) ? await openPool(sqlite, directory) : undefined
  if (!pool)
    return {
      open: () => new sqlite.oo1.DB(':memory:'),
      delete: () => undefined,
      has: () => false,
      names: () => [],
      persistent: false,
      close: () => undefined,
    }
  setInterval(() => touch(directory), TOUCH_MS)
  return {
    open: (name) => new pool.OpfsSAHPoolDb(`/${name}`),
    delete: (name) => ['', '-wal', '-journal'].forEach((end) => void pool.unlink(`/${name}${end}`)),
    has: (name) => pool.getFileNames().includes(`/${name}`),
    names: () => pool.getFileNames().flatMap((path) => (/\.aside$|-(wal|journal)$/.test(path) ? [] : path.slice(1))),
    persistent: true,
    close: () => void pool.pauseVfs(),
  }
}

/** In a private window, Chromium deletes open files, too, once nobody has asked for their folder for ten minutes. */
async function touch(directory: string): Promise<void> {
  try {
    await (await navigator.storage.getDirectory()).getDirectoryHandle(directory)
  } catch (error) {
    console.warn('the next statement will find the files gone', error)
  }
}

/** Safari refuses the files in a private window with an error that calls itself transient; one that really is doesn't last. */
async function isPrivateWindow(): Promise<boolean> {
  for (let attempt = 0; attempt < 3; attempt++) {
    try {
      await navigator.storage.getDirectory()
      return false
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'UnknownError')) return false
      await wait(100)
    }
  }
  return true
}

/** The files of this device, or nothing where the browser has no private files for us. */
async function openPool(sqlite3: Sqlite3Static, directory: string) {
  const options = {
    name: 'kuvi',
    directory,
    initialCapacity: 9,
    forceReinitIfPreviouslyFailed: true,
    // otherwise a failed start deletes every database, e.g. while a closing tab still holds the files
    preserveOnInitFailure: true,
  }
  for (let attempt = 0; ; attempt++) {
    try {
      return await sqlite3.installOpfsSAHPoolVfs(options)
    } catch (error) {
      if (isRefused(error)) return undefined
      // whoever had the files until now needs a moment to let go of them, and several seconds when it hangs
      if (attempt >= 100 || !isInUse(error)) throw error
      await wait(100)
    }
  }
}

export const isInUse = (error: unknown) => error instanceof DOMException && error.name === 'NoModificationAllowedError'
// WebKit on Linux can have all the functions, and say only when one is called that nothing stands behind it
const isRefused = (error: unknown) =>
  error instanceof DOMException
    ? error.name === 'SecurityError' || error.name === 'NotSupportedError'
    : error instanceof Error && error.message.includes('Missing required OPFS')
