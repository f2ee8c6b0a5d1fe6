/**
 * Brings this device's database to the layout that the app reads, from any earlier one. Each step and its version are
 * stored in one transaction, so that a run that was killed goes on where it stopped.
 */
import { named } from '~/client/log'
import type { Connection } from '~/model/sqlite/Sqlite'
import { indexByType, tableOfUnsent } from './layout'
import { type Step, stepz } from './stepz'

const log = named('model/migrate/sqlite')

/** Thrown when work without screens meets a database that only the open app may change. */
export class NeedsMigrateError extends Error {
  constructor(message = 'needs migrate') {
    super(message)
    this.name = 'NeedsMigrateError'
  }
}

export async function migrationzToRun(conn: Connection): Promise<Step[]> {
  // one after the other in the database, which needn't wait for us in between
  const [, { rows }] = await Promise.all([
    conn.execAll([
      conn.stmt`create table if not exists migrate (migrateVersion integer)`,
      conn.stmt`insert into migrate (migrateVersion) select null where not exists (select 1 from migrate)`,
    ]),
    conn.q<{ migrateVersion: number | null }>`select migrateVersion from migrate limit 1`,
  ])
  const version = rows[0]?.migrateVersion ?? 0
  return stepz.filter((step) => step.version > version).sort((a, b) => a.version - b.version)
}

export async function checkNeedsMigrate({ conn }: { conn: Connection }): Promise<boolean> {
  return (await migrationzToRun(conn)).length > 0
}

export async function migrate({ conn }: { conn: Connection }): Promise<void> {
  for (const { version, up } of await migrationzToRun(conn)) {
    log.info(`up ${version}`)
    await conn.execAll([...(await up(conn)), conn.stmt`update migrate set migrateVersion = ${version}`])
    log.info(`up ${version}...done`)
  }
  await conn.execAll([tableOfUnsent(conn), ...indexByType(conn)])
}
