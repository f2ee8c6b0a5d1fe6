import { MAX_REPORT_LENGTH } from '../src/commons/report'
import type { Backend } from './backend'
import { DAY_MS, Limit } from './http/limit'

/** Of each person, and of everybody; the oldest give way. */
export const KEPT_REPORTS = 3
const MAX_REPORTS = 500
export const REPORTS_A_DAY = 10

/** The diagnostic reports that people send from the app, for whoever runs the server (`admin.ts reports`). */
export class Reports {
  private readonly sent: Limit

  constructor(private readonly backend: Backend) {
    backend.sql.exec(
      'create table if not exists report (id integer primary key, uid text not null, sentDt integer not null, json text not null)',
    )
    this.sent = new Limit(REPORTS_A_DAY, backend.now, DAY_MS)
  }

  /** False when this person has sent too many today. */
  add(uid: string, lines: readonly string[]): boolean {
    if (!this.sent.allows(uid)) return false
    const json = JSON.stringify(lines)
    const { sql } = this.backend
    this.backend.atomic(() => {
      sql.run('insert into report (uid, sentDt, json) values (?, ?, ?)', uid, this.backend.now(), json)
      sql.run(
        'delete from report where id in (select id from report where uid = ? order by id desc limit -1 offset ?)',
        uid,
        KEPT_REPORTS,
      )
      sql.run('delete from report where id in (select id from report order by id desc limit -1 offset ?)', MAX_REPORTS)
    })
    this.backend.log('diagnostic report received', { userKey: uid })
    return true
  }

  /** Newest first. */
  senders(): { email: string; sentAt: string }[] {
    return this.backend.sql
      .all<[string, number]>('select email, sentDt from report join account using (uid) order by id desc')
      .map(([email, sentDt]) => ({ email, sentAt: new Date(sentDt).toISOString() }))
  }

  /** Newest first. */
  of(uid: string): { sentAt: string; lines: string[] }[] {
    return this.backend.sql
      .all<[number, string]>('select sentDt, json from report where uid = ? order by id desc', uid)
      .map(([sentDt, json]) => ({ sentAt: new Date(sentDt).toISOString(), lines: JSON.parse(json) as string[] }))
  }

  removeUser(uid: string): void {
    this.backend.sql.run('delete from report where uid = ?', uid)
  }
}

export const isReport = (lines: unknown): lines is string[] =>
  Array.isArray(lines) &&
  lines.every((line) => typeof line === 'string') &&
  JSON.stringify(lines).length <= MAX_REPORT_LENGTH
