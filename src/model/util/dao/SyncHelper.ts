import type { Connection, SqlFragment } from '~/model/sqlite/Sqlite'

/** How far a path has been synced: the key that the last full sync ended with. */
export class SyncHelper {
  private readonly _conn: Connection
  private readonly _path: string

  constructor(conn: Connection, path: string) {
    this._conn = conn
    this._path = path
  }

  async clear(): Promise<void> {
    await this._conn.q`delete from syncz where path = ${this._path}`
  }

  async get(): Promise<{ syncKey: string | null }> {
    const { rows } = await this._conn.q<{ syncKey: string | null }>`select path, syncKey from syncz where path = ${this._path}`
    return { syncKey: rows[0]?.syncKey ?? null }
  }

  /** Keys sort by time. An older one never replaces a newer one, or what lies between would not be fetched again. */
  stmtUpdate(syncKey: string | null | undefined): SqlFragment {
    return this._conn.stmt`insert or replace into syncz (path, syncKey)
      select ${this._path}, ${syncKey}
      where ${syncKey} is not null and not exists (select 1 from syncz where path = ${this._path} and syncKey >= ${syncKey})`
  }
}
