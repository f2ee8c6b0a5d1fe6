/** Brings the user's stored data, here and at the back end, up to what the app reads. */
import type { Connection } from '~/model/sqlite/Sqlite'
import { type FirebaseOwner, firebaseSet } from './firebase'
import { type LocalOwner, localStorageSet } from './localStorage'
import * as sqliteSet from './sqlite'

export { NeedsMigrateError } from './sqlite'

interface Args {
  conn: Connection
  userModel: FirebaseOwner & LocalOwner
}

export async function checkNeedsMigrate(args: Args): Promise<boolean> {
  const checks = await Promise.all([
    sqliteSet.checkNeedsMigrate(args),
    localStorageSet.checkNeedsMigrate(args),
    firebaseSet.checkNeedsMigrate(args),
  ])
  return checks.some(Boolean)
}

/** For work without the tree database. */
export async function checkNeedsMigrate_background({
  conn,
  userKey,
}: {
  conn: Connection
  userKey: string
}): Promise<boolean> {
  const userModel: LocalOwner = { userKey, mapFamilyModelz: async () => [] }
  const checks = await Promise.all([
    sqliteSet.checkNeedsMigrate({ conn }),
    localStorageSet.checkNeedsMigrate({ userModel }),
  ])
  return checks.some(Boolean)
}

export async function migrate(args: Args): Promise<void> {
  // the other steps read and change records, which must not happen in the middle of a rebuild of their table
  await sqliteSet.migrate(args)
  const results = await Promise.allSettled([firebaseSet.migrate(args), localStorageSet.migrate(args)])
  const failed = results.find((result) => result.status === 'rejected')
  if (failed) throw failed.reason
}
