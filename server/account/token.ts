import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { isObject } from '../../src/util/value'
import { peek, type Sql } from '../store/sql'

type Claims = Record<string, unknown>

const READ_KEY = "select value from secret where name = 'signingKey'"

/** Signs and checks tokens with a key that this server made at its first start. */
export class Signer {
  private readonly key: Buffer

  private constructor(row: [string] | undefined) {
    if (!row) throw new Error('the database has no signing key')
    this.key = Buffer.from(row[0], 'hex')
  }

  static open(sql: Sql): Signer {
    sql.exec('create table if not exists secret (name text primary key, value text not null)')
    sql.run('insert or ignore into secret (name, value) values (?, ?)', 'signingKey', randomBytes(32).toString('hex'))
    return new Signer(sql.get(READ_KEY))
  }

  /** That of a running server, for whoever can read its database. */
  static peek(file: string): Signer {
    return new Signer(peek(file, READ_KEY))
  }

  /** For commands that are given to the running server. */
  commandToken(now: number): string {
    return this.sign('command', { exp: now + 60_000 })
  }

  /** `use` keeps a token that was made for one thing from serving for another. */
  sign(use: string, claims: Claims): string {
    const content = `${encode({ alg: 'HS256', typ: 'JWT', use })}.${encode(claims)}`
    return `${content}.${this.seal(content)}`
  }

  /** The claims of a genuine token of this use, or undefined. Whether it has ended is for the caller to see. */
  read(use: string, token: string): Claims | undefined {
    const [head, body, seal] = token.split('.')
    if (!head || !body || !seal) return undefined
    const expected = Buffer.from(this.seal(`${head}.${body}`))
    const given = Buffer.from(seal)
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined
    const claims = decode(body)
    const header = decode(head)
    return isObject(header) && header.use === use && isObject(claims) ? claims : undefined
  }

  private seal(content: string): string {
    return createHmac('sha256', this.key).update(content).digest('base64url')
  }
}

export const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')

export function decode(part: string): unknown {
  try {
    return JSON.parse(Buffer.from(part, 'base64url').toString())
  } catch {
    return undefined
  }
}
