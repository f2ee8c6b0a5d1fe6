/** This device's SQLite database. It outlives sign-ins: a log-out deletes the rows of the user's families, not the file. */
import { platform, type SqliteService } from '~/platform'
import { createAsyncQueue } from '~/util/async'
import { Connection } from './Connection'

export { Connection, isSqlClosed, type Query, type SqlError, type SqlResult } from './Connection'
export { SqlFragment, type SqlParam } from './statement'
export type { TrackRow } from './TrackRow'

const NAME = 'kuvi'
/** The server has everything else. */
const ONLY_HERE = ['unsentTrackz']

/**
 * Opened by the signed-in user's model and, for one short task, by the handler of push messages. Both share one connection,
 * and it closes with the last of them: the end of a task must not close the database under the open app.
 */
export class Sqlite {
  private readonly service: () => SqliteService
  private readonly name: string
  private readonly queue = createAsyncQueue()
  private connection: Connection | undefined
  private userz = 0

  constructor(service: () => SqliteService, name: string) {
    this.service = service
    this.name = name
  }

  open(): Promise<Connection> {
    return this.queue.add(async () => {
      this.connection ??= new Connection(await this.service().open(this.name, ONLY_HERE))
      this.userz++
      return this.connection
    })
  }

  close(): Promise<void> {
    return this.queue.add(async () => {
      if (!this.connection || --this.userz > 0) return
      const connection = this.connection
      this.connection = undefined
      this.userz = 0
      await connection.close()
    })
  }
}

export const sqlite = new Sqlite(() => platform.sqlite, NAME)
