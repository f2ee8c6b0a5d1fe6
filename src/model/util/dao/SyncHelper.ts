import type { Connection, SqlFragment } from '~/model/sqlite/Sqlite'

/** How far a path has been synced: the key that the last full sync ended with. */
export class SyncHelper {
  private readonly conn: Connection
  private readonly path: string

  constructor(conn: Connection, path: string) {
    this.conn = conn
    this.path = path
  }

  async clear(): Promise<void> {
    await this.conn.q`delete from syncz where path = ${this.path}`
  }

  /** A path without a single record has been synced and has no key. */
  async get(): Promise<{ hasSynced: boolean; syncKey: string | null }> {
    const { rows } = await this.conn.q<{
      syncKey: string | null
    }>`select path, syncKey from syncz where path = ${this.path}`
    return { hasSynced: rows.length > 0, syncKey: rows[0]?.syncKey ?? null }
  }

  /** Keys sort by time. An older one never replaces a newer one, or what lies between would not be fetched again. */
  stmtUpdate(syncKey: string | null | undefined): SqlFragment {
    return this.conn.stmt`insert or replace into syncz (path, syncKey)
      select ${this.path}, ${syncKey}
      where not exists (select 1 from syncz where path = ${this.path} and (${syncKey} is null or syncKey >= ${syncKey}))`
  }
}
