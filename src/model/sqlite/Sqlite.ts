/** This device's SQLite database. It outlives sign-ins: a log-out deletes the rows of the user's families, not the file. */
import { platform, type SqliteService } from '~/platform'
import { createAsyncQueue } from '~/util/async'
import { Connection } from './Connection'

export { Connection, isSqlClosed, type Query, type SqlError, type SqlResult } from './Connection'
export { SqlFragment, type SqlParam } from './statement'
export type { TrackRow } from './TrackRow'

const NAME = 'kuvi'

/**
 * Opened by the signed-in user's model and, for one short task, by the handler of push messages. Both share one connection,
 * and it closes with the last of them: the end of a task must not close the database under the open app.
 */
export class Sqlite {
  private readonly _service: () => SqliteService
  private readonly _name: string
  private readonly _queue = createAsyncQueue()
  private _connection: Connection | undefined
  private _userz = 0

  constructor(service: () => SqliteService, name: string) {
    this._service = service
    this._name = name
  }

  open(): Promise<Connection> {
    return this._queue.add(async () => {
      this._connection ??= new Connection(await this._service().open(this._name))
      this._userz++
      return this._connection
    })
  }

  close(): Promise<void> {
    return this._queue.add(async () => {
      if (!this._connection || --this._userz > 0) return
      const connection = this._connection
      this._connection = undefined
      this._userz = 0
      await connection.close()
    })
  }
}

export const sqlite = new Sqlite(() => platform.sqlite, NAME)
