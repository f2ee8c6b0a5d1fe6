import type { Account, Accounts } from '../../server/account/accounts'
import { json, type Route, readBody } from '../../server/http/respond'

/** The accounts as the official SDK for servers asks for them. */
export const accountsForServers =
  (accounts: Accounts): Route =>
  async ({ http, path }) => {
    const operation = /\/v1\/projects\/[^/]+\/accounts:(\w+)$/.exec(path)?.[1]
    if (operation === undefined) return undefined
    const { localId, email } = JSON.parse((await readBody(http, 1e6)).toString()) as {
      localId?: string | string[]
      email?: string[]
    }
    const [uid = ''] = [localId].flat()
    if (operation === 'delete') accounts.remove(uid)
    const found = email ? accounts.findByEmail(email[0] as string) : accounts.find(uid)
    return json(operation === 'lookup' && found ? { users: [describe(found)] } : {})
  }

const describe = ({ uid, email, disabled }: Account) => ({ localId: uid, email, disabled })
