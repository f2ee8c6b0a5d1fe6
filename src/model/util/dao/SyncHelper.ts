import type { Connection, SqlFragment } from '~/model/sqlite/Sqlite'

export interface SyncState {
  /** A first sync has ended. It leaves no key where there isn't a single record. */
  isFilled: boolean
  /** What the last sync ended with. */
  syncKey: string | null
  /** The run of the server that answered it. */
  serverRun: string | null
}

/** How far a path has been synced. */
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

  /** Everything is to be fetched again. */
  stmtForget(): SqlFragment {
    return this.conn.stmt`update syncz set syncKey = null where path = ${this.path}`
  }

  async get(): Promise<SyncState> {
    const { rows } = await this.conn.q<
      Omit<SyncState, 'isFilled'>
    >`select syncKey, start as serverRun from syncz where path = ${this.path}`
    return { isFilled: rows.length > 0, syncKey: rows[0]?.syncKey ?? null, serverRun: rows[0]?.serverRun ?? null }
  }

  /** Keys sort by time. An older one never replaces a newer one, or what lies between would not be fetched again. */
  stmtUpdate({ syncKey, serverRun }: Omit<SyncState, 'isFilled'>): SqlFragment {
    return this.conn.stmt`insert into syncz (path, syncKey, start) values (${this.path}, ${syncKey}, ${serverRun})
      on conflict (path) do update set
        syncKey = case when syncKey > excluded.syncKey then syncKey else ifnull(excluded.syncKey, syncKey) end,
        start = ifnull(excluded.start, start)`
  }
}
