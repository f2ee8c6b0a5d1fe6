/** The user's families, live: a key under the user's `familyKeyz` is an open family model here. */
import { FamilyModel, type FamilyModelOptions } from '~/model/familyModel/FamilyModel'
import type { Connection } from '~/model/sqlite/Sqlite'
import { ModelKeyzModel, ModelzModel } from '~/model/util'
import type { Auth, Database, Messaging } from '~/platform'
import { safeKey } from '~/util/dbKey'

export class FamilyModelzKeyzModel extends ModelzModel.ModelzKeyzModel {
  constructor(database: Database, userKey: string) {
    super(database.ref(`userz/${safeKey(userKey)}/familyKeyz`))
    // without it the app can't start offline
    this.dbQuery.keepSynced(true)
    // a server that went back to a copy hears from this device which ones the user has left since
    database.ref(`userz/${safeKey(userKey)}/leftDtz`).keepSynced(true)
  }
}

export class FamilyModelzItemModel extends ModelzModel.ModelzItemModel<FamilyModel> {
  private readonly open: () => Promise<FamilyModel>

  constructor(
    auth: Auth,
    conn: Connection,
    database: Database,
    familyKey: string,
    messaging: Messaging,
    userKey: string,
    opts?: FamilyModelOptions,
  ) {
    super()
    safeKey(familyKey, userKey)
    this.open = () => FamilyModel.open(auth, conn, database, familyKey, messaging, userKey, opts)
  }

  protected override openModel(): Promise<FamilyModel> {
    return this.open()
  }
}

export class FamilyModelzModel extends ModelzModel<FamilyModel> {
  readonly auth: Auth
  readonly conn: Connection
  readonly database: Database
  readonly messaging: Messaging
  readonly userKey: string
  readonly opts: FamilyModelOptions | undefined

  constructor(
    auth: Auth,
    conn: Connection,
    database: Database,
    messaging: Messaging,
    userKey: string,
    opts?: FamilyModelOptions,
  ) {
    super(new FamilyModelzKeyzModel(database, safeKey(userKey)))
    this.auth = auth
    this.conn = conn
    this.database = database
    this.messaging = messaging
    this.userKey = userKey
    this.opts = opts
  }

  protected override modelzItemModel(familyKey: string): FamilyModelzItemModel {
    const { auth, conn, database, messaging, opts, userKey } = this
    return new FamilyModelzItemModel(auth, conn, database, familyKey, messaging, userKey, opts)
  }
}

/** The keys of those families, for everything that is merged over them. */
export class FamilyKeyzModel extends ModelKeyzModel<FamilyModel> {
  readonly database: Database
  readonly familyModelzModel: FamilyModelzModel
  readonly userKey: string

  constructor(familyModelzModel: FamilyModelzModel) {
    super(familyModelzModel)
    this.database = familyModelzModel.database
    this.familyModelzModel = familyModelzModel
    this.userKey = familyModelzModel.userKey
  }
}
