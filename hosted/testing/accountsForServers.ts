import type { Account, Accounts } from '../../server/account/accounts'
import type { Backend } from '../../server/backend'
import { json, type Route, readBody } from '../../server/http/respond'

/** The accounts as the official SDK for servers asks for them. */
export const accountsForServers =
  (accounts: Accounts, backend: Backend): Route =>
  async ({ http, path }) => {
    const operation = /\/v1\/projects\/[^/]+\/accounts:(\w+)$/.exec(path)?.[1]
    if (operation === undefined) return undefined
    const body = JSON.parse((await readBody(http, 1e6)).toString())
    if (operation === 'batchCreate') {
      for (const user of body.users) add(backend, user, body)
      return json({})
    }
    const { localId, email } = body as { localId?: string | string[]; email?: string[] }
    const [uid = ''] = [localId].flat()
    if (operation === 'delete') accounts.remove(uid)
    const found = email ? accounts.findByEmail(email[0] as string) : accounts.find(uid)
    return json(operation === 'lookup' && found ? { users: [describe(found)] } : {})
  }

const describe = ({ uid, email, disabled }: Account) => ({ localId: uid, email, disabled })

/** With the password's hash as it was made elsewhere. */
function add({ sql }: Backend, user: Record<string, string>, hash: Record<string, string>): void {
  if (hash.hashAlgorithm !== 'STANDARD_SCRYPT' || Number(hash.dkLen) !== 32) throw new Error('another kind of hash')
  const [salt, key] = [user.salt, user.passwordHash].map((text = '') =>
    Buffer.from(text, 'base64url').toString('base64'),
  )
  const cost = [hash.cpuMemCost, hash.blockSize, hash.parallelization].join()
  sql.run(
    `insert or replace into account (uid, email, normEmail, passwordHash, verified, disabled, createdDt, lastLoginDt, validSinceDt)
      values (?, ?, lower(?), ?, 0, 0, ?, ?, 0)`,
    ...([user.localId, user.email, user.email] as [string, string, string]),
    ['scrypt', salt, key, cost].join('$'),
    ...[user.createdAt, user.lastLoginAt].map(Number),
  )
}
