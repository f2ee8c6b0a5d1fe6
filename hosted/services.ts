import { type AppOptions, initializeApp } from 'firebase-admin/app'
import { type Auth, getAuth } from 'firebase-admin/auth'
import { type Database, getDatabase } from 'firebase-admin/database'
import type { Logger } from '../server/log'
import { FUNCTIONS } from './rules'

/** What an instance of the functions works with. */
export interface Services {
  database: Database
  auth: Auth
  log: Logger
  /** This machine's clock, in epoch ms. */
  clock(): number
}

/** Signs in as somebody for whom the access rules hold: with all rights, as by default, a commit would never be refused. */
export function connect(log: Logger, clock = Date.now, options: AppOptions = {}, name?: string): Services {
  const app = initializeApp({ ...options, databaseAuthVariableOverride: { uid: FUNCTIONS } }, name)
  return { database: getDatabase(app), auth: getAuth(app), log, clock }
}
