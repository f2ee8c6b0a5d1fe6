import { randomBytes } from 'node:crypto'
import type { Signer } from './account/token'
import type { Sql } from './store/sql'

/**
 * Each run of the server adds an id to a list in its database, and phones keep the newest one that they hear of. An id that is
 * genuine but not in the list shows that the database was put back to an older copy. So a copy that is made while the server runs
 * leaves out the newest id: the phones that know it go on to see more than the copy holds.
 */
export function addServerRun(sql: Sql, signer: Signer): string {
  sql.exec('create table if not exists start (number integer primary key, id text not null unique)')
  const id = signer.sign('start', { id: randomBytes(12).toString('base64url'), signsMakers: true })
  sql.run('insert into start (id) values (?)', id)
  return id
}

/** True when whoever heard of this run has seen what the database no longer knows. */
export const isLostRun = (sql: Sql, signer: Signer, id: unknown): id is string =>
  typeof id === 'string' &&
  signer.read('start', id) !== undefined &&
  sql.get('select 1 from start where id = ?', id) === undefined

/** False for the run of an earlier version of the server: a phone that has heard of no later one can't show that it made its families. */
export const signsMakers = (signer: Pick<Signer, 'read'>, serverRun: string): boolean =>
  signer.read('start', serverRun)?.signsMakers === true
