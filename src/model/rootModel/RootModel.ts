/** The way into the signed-in user's data: one at a time, so that two users never share the database or a listener. */
import { dlog, named } from '~/client/log'
import type { Connection } from '~/model/sqlite/Sqlite'
import { UserModel, type UserModelOptions } from '~/model/userModel/UserModel'
import type { Auth, Database, Messaging, ServiceError } from '~/platform'
import { assert } from '~/util/assert'
import { OpenCloseQueue } from './OpenCloseQueue'

export { clearLeftBehind } from '~/model/userModel/leftBehind'
export { OpenCloseQueue } from './OpenCloseQueue'

const log = named('model/rootModel')
const diagnostics = dlog('model/rootModel')

const queue = new OpenCloseQueue()
let alreadyOpen: RootModel | null = null
const OPEN = Symbol('open')

export interface SqliteOpener {
  open(): Promise<Connection>
  close(): Promise<void>
}

export class RootModel {
  readonly auth: Auth
  readonly sqlite: SqliteOpener
  private readonly userModel: UserModel
  private closing = false
  private loggingOut = false

  constructor(auth: Auth, sqlite: SqliteOpener, user: UserModel, marker: symbol) {
    if (marker !== OPEN) throw new Error('call open()')
    this.auth = auth
    this.sqlite = sqlite
    this.userModel = user
  }

  /** Whether the coming close must wipe the user's data from this device: after a log-out, and once the account is deleted. */
  get clearOnClose(): boolean {
    return this.loggingOut || this.userModel.deleted
  }

  /** Both the user's data and the database are closed, whatever fails, and the next user may open. */
  async close(clear?: boolean): Promise<void> {
    // the database may be the next user's by now
    assert(!this.closing, 'invalid close: not open')
    this.closing = true
    trace('close')
    const errors: unknown[] = []
    const keep = (error: unknown) => void errors.push(error)
    await this.userModel.close(clear).catch(keep)
    await this.sqlite.close().catch(keep)
    if (alreadyOpen === this) alreadyOpen = null
    await queue.close(this)
    if (errors.length > 0) throw errors[0]
  }

  /** Signs out. Whoever watches the sign-in then closes this model and clears it. */
  async logOut(): Promise<void> {
    trace('logOut')
    this.loggingOut = true
    try {
      await this.auth.signOut()
    } catch (error) {
      const { code, message } = error as ServiceError
      log.error('firebase.auth.signOut()', code, message, error)
      this.loggingOut = false
    }
  }

  /** For support: signs in as the user of the token, which only the server's own command line issues. */
  async impersonate(token: string): Promise<void> {
    await this.auth.signInWithCustomToken(token)
  }

  user(): UserModel {
    return this.userModel
  }

  static getAlreadyOpen(): RootModel | null {
    return alreadyOpen
  }

  static async open(
    auth: Auth,
    database: Database,
    messaging: Messaging,
    sqlite: SqliteOpener,
    opts?: UserModelOptions,
  ): Promise<RootModel> {
    trace('open')
    const rootModel = await queue.open(async () => {
      try {
        const conn = await sqlite.open()
        return new RootModel(auth, sqlite, await UserModel.open(auth, conn, database, messaging, opts), OPEN)
      } catch (error) {
        await tryCloseSqlite(sqlite)
        throw error
      }
    })
    alreadyOpen = rootModel
    return rootModel
  }
}

function trace(text: string) {
  log.debug(text)
  diagnostics.debug(text)
}

async function tryCloseSqlite(sqlite: SqliteOpener) {
  try {
    await sqlite.close()
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error)
    if (!message.includes('Database not found')) log.warn(`tryCloseSqlite ${message}`, error)
  }
}
