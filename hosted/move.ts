import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { UserImportRecord } from 'firebase-admin/auth'
import { partsOf } from '../server/account/password'
import { MB } from '../server/budget'
import { Records } from '../server/store/records'
import { Sql } from '../server/store/sql'
import { SqlTree } from '../server/store/tree'
import { unique } from '../src/util/list'
import type { MaybeValue } from '../src/util/treeValue'
import { Commits } from './commits'
import { nameOf } from './photoUse'
import { earlyPath, editPaths, placed } from './records'
import type { Services } from './services'

/** What comes from the server's tree, or is made of it. All else there is the project's own. */
const ROOTS = ['blockedUserKeyz', 'commitz', 'familyInvitez', 'familyz', 'knownz', 'recordz', 'userz']

/** In one write; the database takes 16 MB. */
const MOST_RECORDS = 500
const MOST_BYTES = 4 * MB
const FAMILIES_AT_ONCE = 20
const ACCOUNTS_AT_ONCE = 100

type RecordRow = [string, number, string, string | null, number, string, string, number]
type AccountRow = [string, string, string | null, string | null, number, number, number, number]

/**
 * Brings the data of a server to an empty project, from a folder that `server/admin.ts backup` has made. After a broken attempt it
 * begins anew, since that one may have had an older copy. Accounts come last, so nobody signs in to half of their data. Gives the
 * accounts that the project refused, with its reason.
 */
export async function moveIn(folder: string, services: Services): Promise<string[]> {
  const { auth, bucket, database } = services
  const [moving, someone] = await Promise.all([
    database.ref('moving').get(),
    database.ref('userz').orderByKey().limitToFirst(1).get(),
  ])
  if (someone.exists() && !moving.exists())
    throw new Error('This project has data already, which the move would replace. It needs an empty one.')
  // the SDK fails at objects without prototype
  const write = (changes: object) => database.ref().update(JSON.parse(JSON.stringify(changes)))
  await write({ ...Object.fromEntries(ROOTS.map((root) => [root, null])), moving: true })

  const sql = new Sql(join(folder, 'kuvi.db'))
  const tree = new SqlTree(sql)
  // adds what the copy of an older server lacks
  new Records(sql, services.clock)
  const commits = new Commits(services)

  async function moveFamily(familyKey: string): Promise<void> {
    await movePhotos(familyKey)
    const stamp = await moveRecords(familyKey)
    const early = sql.all<[string, string, number]>(
      'select key, id, arrivedDt from earlyChange where family = ?',
      familyKey,
    )
    const edits = sql.all<[string, number]>('select id, changedDt from edit where family = ?', familyKey)
    await write({
      ...Object.fromEntries(edits.flatMap((edit) => editPaths(familyKey, ...edit)).map((path) => [path, true])),
      ...Object.fromEntries(early.map(([key, id, arrivedDt]) => [earlyPath(familyKey, key, id), arrivedDt])),
      // the stamps go on from here, also where the server's clock was ahead
      [`commitz/${familyKey}`]: { before: 0, stamp },
    })
    const family = tree.get(`familyz/${familyKey}`)
    const invitez = tree.keys(`familyz/${familyKey}/familyInvitez`).map((emailKey) => {
      const path = `familyInvitez/${emailKey}/${familyKey}`
      return [path, tree.get(path)] as const
    })
    await commits.run(({ backend }) =>
      backend.tree.update({ [`familyz/${familyKey}`]: family, ...Object.fromEntries(invitez) }),
    )
  }

  /** They never change, so those that are there already stay. */
  async function movePhotos(familyKey: string): Promise<void> {
    const photos = join(folder, 'photo', familyKey)
    if (!existsSync(photos)) return
    const [files] = await bucket().getFiles({ prefix: `photo/${familyKey}/` })
    const known = new Set(files.map((file) => file.name))
    for (const name of readdirSync(photos)) {
      const destination = nameOf({ familyKey, name })
      if (!known.has(destination)) await bucket().upload(join(photos, name), { destination, resumable: false })
    }
  }

  /** Each keeps its stamp, by which a phone asks for what it hasn't got yet. Gives the last one. */
  async function moveRecords(familyKey: string): Promise<number> {
    for (let last = 0; ; ) {
      const rows = sql.all<RecordRow>(
        `select key, stamp, json, child, changedDt, etag, createUserKey, deleted from record
          where family = ? and stamp > ? order by stamp limit ${MOST_RECORDS}`,
        familyKey,
        last,
      )
      if (!rows.length) return last
      let bytes = 0
      const batch: Record<string, MaybeValue> = {}
      for (const [key, stamp, json, child, changedDt, etag, createUserKey, deleted] of rows) {
        bytes += json.length
        if (bytes > MOST_BYTES && Object.keys(batch).length) break
        const record = { key, json, changedDt, etag, createUserKey, deleted: deleted === 1 }
        Object.assign(batch, placed(familyKey, key, child === null ? record : { ...record, child }, stamp))
        last = stamp
      }
      await write(batch)
    }
  }

  async function moveAccounts(): Promise<string[]> {
    const refused: string[] = []
    for (let last = ''; ; ) {
      const rows = sql.all<AccountRow>(
        `select uid, email, passwordHash, displayName, verified, disabled, createdDt, lastLoginDt from account
          where uid > ? order by uid limit ${ACCOUNTS_AT_ONCE}`,
        last,
      )
      if (!rows.length) return refused
      const nodes = rows.flatMap(([uid]) => [`userz/${uid}`, `blockedUserKeyz/${uid}`])
      await write(Object.fromEntries(nodes.map((path) => [path, tree.get(path)])))
      for (const cost of unique(rows.map(costOf))) {
        const users = rows.filter((row) => costOf(row) === cost).map(toUser)
        const [memoryCost, blockSize, parallelization] = cost.split(',').map(Number)
        const hash = {
          algorithm: 'STANDARD_SCRYPT',
          memoryCost,
          blockSize,
          parallelization,
          derivedKeyLength: 32,
        } as const
        const { errors } = await auth.importUsers(users, { hash })
        refused.push(...errors.map(({ index, error }) => `${users[index]?.email}: ${error.message}`))
      }
      last = rows.at(-1)?.[0] as string
    }
  }

  const familyKeyz = tree.keys('familyz')
  while (familyKeyz.length) await Promise.all(familyKeyz.splice(0, FAMILIES_AT_ONCE).map(moveFamily))
  const refused = await moveAccounts()
  await database.ref('moving').remove()
  await sql.close()
  return refused
}

const costOf = ([, , passwordHash]: AccountRow): string => partsOf(passwordHash).cost

function toUser(row: AccountRow): UserImportRecord {
  const [uid, email, passwordHash, displayName, verified, disabled, createdDt, lastLoginDt] = row
  const { salt, key } = partsOf(passwordHash)
  return {
    uid,
    ...(email ? { email } : {}),
    ...(displayName ? { displayName } : {}),
    ...(passwordHash ? { passwordHash: key, passwordSalt: salt } : {}),
    emailVerified: verified === 1,
    disabled: disabled === 1,
    metadata: {
      creationTime: new Date(createdDt).toUTCString(),
      lastSignInTime: new Date(lastLoginDt).toUTCString(),
    },
  }
}
