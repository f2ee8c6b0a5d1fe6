import { createHash, randomBytes } from 'node:crypto'
import { createId, normEmail } from '../../src/util/text'
import type { Backend, User } from '../backend'
import { LINK_HOURS } from '../mail'
import { isStorable } from '../store/sql'
import { isEmail } from './email'
import { hashPassword, isOutdated, isPassword, LONGEST } from './password'
import type { Signer } from './token'

export interface Account {
  uid: string
  email: string
  passwordHash: string | null
  displayName: string | null
  verified: boolean
  disabled: boolean
  createdDt: number
  lastLoginDt: number
  /** When the sessions were last ended. A token counts only while it names this moment. */
  validSinceDt: number
}

/** What an app gets when somebody signs in. */
export interface Tokens {
  idToken: string
  refreshToken: string
  expiresIn: string
}

/** A failure with the code that the accounts' wire protocol gives it. */
export class AccountError extends Error {}

export type MailCode = 'PASSWORD_RESET' | 'VERIFY_EMAIL'

const TOKEN_S = 3600
const COLUMNS = 'uid, email, passwordHash, displayName, verified, disabled, createdDt, lastLoginDt, validSinceDt'
type Row = [string, string, string | null, string | null, number, number, number, number, number]

/** People's accounts: passwords, tokens, and the codes in mails. */
export class Accounts {
  private readonly signer: Signer

  constructor(
    private readonly backend: Backend,
    /** What else ends with all sessions of a user, in the same atomic work. */
    private readonly sessionsEnd: (uid: string) => void,
  ) {
    const { sql } = backend
    sql.exec(`create table if not exists account (uid text primary key, email text not null, normEmail text unique, passwordHash text, displayName text,
      verified integer not null, disabled integer not null, createdDt integer not null, lastLoginDt integer not null, validSinceDt integer not null)`)
    sql.exec('create table if not exists refreshToken (hash text primary key, uid text not null) without rowid')
    sql.exec('create index if not exists refreshTokenByUid on refreshToken (uid)')
    sql.exec(
      'create table if not exists mailCode (hash text primary key, uid text not null, kind text not null, email text not null, endDt integer not null) without rowid',
    )
    this.signer = backend.signer
  }

  find(uid: string): Account | undefined {
    return toAccount(this.backend.sql.get<Row>(`select ${COLUMNS} from account where uid = ?`, uid))
  }

  findByEmail(email: string): Account | undefined {
    return toAccount(this.backend.sql.get<Row>(`select ${COLUMNS} from account where normEmail = ?`, normEmail(email)))
  }

  /** `remote` is the network address that asks, here and below: those take turns in having passwords hashed. */
  async register(email: string, password: string, remote?: string): Promise<Account> {
    requireEmail(email)
    const passwordHash = await hashPassword(requireStrong(password), remote)
    if (this.findByEmail(email)) throw new AccountError('EMAIL_EXISTS')
    return this.add(createId(this.backend.now()), email.trim(), passwordHash)
  }

  async logIn(email: string, password: string, remote?: string): Promise<Account> {
    requireEmail(email)
    const account = this.findByEmail(email)
    if (!account) throw new AccountError('EMAIL_NOT_FOUND')
    if (!(await isPassword(password, account.passwordHash, remote))) throw new AccountError('INVALID_PASSWORD')
    const renewed = isOutdated(account.passwordHash) ? await hashPassword(password, remote) : undefined
    const current = this.find(account.uid)
    // the password may have been changed while it was being checked
    if (current?.validSinceDt !== account.validSinceDt) throw new AccountError('INVALID_PASSWORD')
    if (renewed) this.backend.sql.run('update account set passwordHash = ? where uid = ?', renewed, account.uid)
    return current
  }

  /** A short-lived token with which a command on the server lets somebody into an account. */
  customToken(uid: string): string {
    const iat = Math.floor(this.backend.now() / 1000)
    return this.signer.sign('custom', { uid, iat, exp: iat + 300 })
  }

  logInWithCustomToken(token: string): Account {
    const claims = this.signer.read('custom', token)
    if (!claims || typeof claims.uid !== 'string') throw new AccountError('INVALID_CUSTOM_TOKEN')
    if (Number(claims.exp) * 1000 < this.backend.now())
      throw new AccountError('INVALID_CUSTOM_TOKEN : The custom token has expired.')
    return this.find(claims.uid) ?? this.add(claims.uid, '', null)
  }

  /** Signs the account in: a new refresh token, and the first ID token of it. */
  open(account: Account, provider: string): Tokens {
    if (account.disabled) throw new AccountError('USER_DISABLED')
    const refreshToken = randomBytes(32).toString('base64url')
    this.backend.atomic(() => {
      this.backend.sql.run('insert into refreshToken (hash, uid) values (?, ?)', hashOf(refreshToken), account.uid)
      this.backend.sql.run('update account set lastLoginDt = ? where uid = ?', this.backend.now(), account.uid)
    })
    return { refreshToken, idToken: this.idToken(account, provider), expiresIn: String(TOKEN_S) }
  }

  /** The codes are those at which the official client ends the session of an account that is gone. */
  refresh(refreshToken: string): { account: Account; idToken: string; expiresIn: string } {
    const uid = this.backend.sql.get<[string]>('select uid from refreshToken where hash = ?', hashOf(refreshToken))?.[0]
    const account = uid === undefined ? undefined : this.find(uid)
    if (!account) throw new AccountError(uid === undefined ? 'TOKEN_EXPIRED' : 'USER_NOT_FOUND')
    if (account.disabled) throw new AccountError('USER_DISABLED')
    return { account, idToken: this.idToken(account, 'password'), expiresIn: String(TOKEN_S) }
  }

  /** Who an ID token speaks for; throws unless it still counts. */
  check(idToken: string): { account: Account; user: User; expiresDt: number } {
    const claims = this.signer.read('id', idToken)
    if (!claims || typeof claims.sub !== 'string') throw new AccountError('INVALID_ID_TOKEN')
    const expiresDt = Number(claims.exp) * 1000
    if (!(expiresDt > this.backend.now())) throw new AccountError('TOKEN_EXPIRED')
    const account = this.find(claims.sub)
    if (!account) throw new AccountError('USER_NOT_FOUND')
    if (account.disabled) throw new AccountError('USER_DISABLED')
    if ((claims.since ?? 0) !== account.validSinceDt) throw new AccountError('TOKEN_EXPIRED')
    return { account, user: { uid: account.uid, email: account.email }, expiresDt }
  }

  /** Nothing without a token that is good now. */
  uidOf(idToken: string | undefined): string | undefined {
    try {
      return idToken === undefined ? undefined : this.check(idToken).account.uid
    } catch {
      return undefined
    }
  }

  async setPassword(account: Account, password: string, remote?: string): Promise<void> {
    const passwordHash = await hashPassword(requireStrong(password), remote)
    // of two who change it at once, the second has just lost the right to
    if (this.find(account.uid)?.validSinceDt !== account.validSinceDt) throw new AccountError('TOKEN_EXPIRED')
    this.backend.atomic(() => {
      this.backend.sql.run('update account set passwordHash = ? where uid = ?', passwordHash, account.uid)
      this.backend.sql.run("delete from mailCode where uid = ? and kind = 'PASSWORD_RESET'", account.uid)
      this.endSessions(account.uid)
    })
  }

  setDisplayName(account: Account, name: string | null): void {
    if (!isStorable(name)) throw new AccountError('INVALID_DISPLAY_NAME')
    this.backend.sql.run('update account set displayName = ? where uid = ?', name, account.uid)
  }

  /** The sessions of a disabled account are told so when they ask for a new token; they stay ended when it is enabled again. */
  setDisabled(uid: string, disabled: boolean): void {
    this.backend.atomic(() => {
      this.backend.sql.run('update account set disabled = ? where uid = ?', disabled ? 1 : 0, uid)
      if (!disabled) this.endSessions(uid)
    })
  }

  remove(uid: string): void {
    for (const table of ['refreshToken', 'mailCode', 'account'])
      this.backend.sql.run(`delete from ${table} where uid = ?`, uid)
  }

  /** A code for a link in a mail. Only its hash is kept. */
  createMailCode(kind: MailCode, account: Account): string {
    const code = randomBytes(24).toString('base64url')
    this.backend.atomic(() => {
      this.backend.sql.run(
        'delete from mailCode where endDt < ? or (uid = ? and kind = ?)',
        this.backend.now(),
        account.uid,
        kind,
      )
      this.backend.sql.run(
        'insert into mailCode (hash, uid, kind, email, endDt) values (?, ?, ?, ?, ?)',
        hashOf(code),
        account.uid,
        kind,
        account.email,
        this.backend.now() + LINK_HOURS * 3600_000,
      )
    })
    return code
  }

  /** The account that a mailed code belongs to; `use` also makes it worthless for a second time. */
  mailCode(code: string, kind: MailCode | null, use: boolean): { account: Account; kind: MailCode } {
    const row = this.backend.sql.get<[string, MailCode, string, number]>(
      'select uid, kind, email, endDt from mailCode where hash = ?',
      hashOf(code),
    )
    const account = row && this.find(row[0])
    if (!row || !account || (kind && row[1] !== kind) || row[2] !== account.email)
      throw new AccountError('INVALID_OOB_CODE')
    if (row[3] < this.backend.now()) throw new AccountError('EXPIRED_OOB_CODE')
    if (use) this.backend.sql.run('delete from mailCode where hash = ?', hashOf(code))
    return { account, kind: row[1] }
  }

  setVerified(uid: string): void {
    this.backend.sql.run('update account set verified = 1 where uid = ?', uid)
  }

  commandToken(): string {
    return this.signer.commandToken(this.backend.now())
  }

  isCommandToken(token: string): boolean {
    return Number(this.signer.read('command', token)?.exp) > this.backend.now()
  }

  private endSessions(uid: string): void {
    this.backend.sql.run('delete from refreshToken where uid = ?', uid)
    this.backend.sql.run(
      'update account set validSinceDt = max(?, validSinceDt + 1) where uid = ?',
      this.backend.now(),
      uid,
    )
    this.sessionsEnd(uid)
  }

  private add(uid: string, email: string, passwordHash: string | null): Account {
    const now = this.backend.now()
    this.backend.sql.run(
      `insert into account (${COLUMNS}, normEmail) values (?, ?, ?, null, 0, 0, ?, ?, 0, ?)`,
      uid,
      email,
      passwordHash,
      now,
      now,
      email ? normEmail(email) : null,
    )
    return this.find(uid) as Account
  }

  private idToken(account: Account, provider: string): string {
    const iat = Math.floor(this.backend.now() / 1000)
    return this.signer.sign('id', {
      iss: 'kuvi',
      aud: 'kuvi',
      sub: account.uid,
      user_id: account.uid,
      auth_time: iat,
      since: account.validSinceDt,
      // the official client takes new tokens only when the ID token differs from the one it has
      jti: randomBytes(9).toString('base64url'),
      iat,
      exp: iat + TOKEN_S,
      ...(account.email ? { email: account.email, email_verified: account.verified } : {}),
      firebase: { identities: account.email ? { email: [account.email] } : {}, sign_in_provider: provider },
    })
  }
}

function toAccount(row: Row | undefined): Account | undefined {
  if (!row) return undefined
  const [uid, email, passwordHash, displayName, verified, disabled, createdDt, lastLoginDt, validSinceDt] = row
  return {
    uid,
    email,
    passwordHash,
    displayName,
    verified: verified === 1,
    disabled: disabled === 1,
    createdDt,
    lastLoginDt,
    validSinceDt,
  }
}

const hashOf = (secret: string) => createHash('sha256').update(secret).digest('base64url')

function requireEmail(email: string): void {
  if (!isEmail(email)) throw new AccountError('INVALID_EMAIL')
}

function requireStrong(password: string): string {
  if (password.length < 6) throw new AccountError('WEAK_PASSWORD : Password should be at least 6 characters')
  if (password.length > LONGEST) throw new AccountError('PASSWORD_DOES_NOT_MEET_REQUIREMENTS')
  return password
}
