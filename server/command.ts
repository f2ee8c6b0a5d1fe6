import { isValidKey } from '../src/util/dbKey'
import { isObject } from '../src/util/value'
import type { Accounts } from './account/accounts'
import type { Family } from './family/context'
import { bearer, json, type Route, readBody } from './http/respond'
import type { Reports } from './reports'

type Server = Family & { accounts: Accounts; reports: Reports }
type Command = (family: Server, args: string[]) => unknown

/** What whoever runs the server may ask of it while it runs; see `admin.ts`. */
const commands: Record<string, { usage: string; run: Command }> = {
  token: {
    usage: 'token <email>: a token, good for 5 minutes, that signs in as this person',
    run: (family, [email]) => ({ token: family.accounts.customToken(uidOf(family, email)) }),
  },
  reports: {
    usage: 'reports [email]: who has sent a diagnostic report, or the reports of this person',
    run: (family, [email]) => (email ? family.reports.of(uidOf(family, email)) : family.reports.senders()),
  },
  block: {
    usage: 'block <email>: ends all sessions of the account and lets nobody in',
    run: (family, [email]) => setBlocked(family, uidOf(family, email), true),
  },
  unblock: { usage: 'unblock <email>', run: (family, [email]) => setBlocked(family, uidOf(family, email), false) },
  'require-version': {
    usage:
      'require-version <ios|android> <version code, or 0 for any> [title] [text]: asks people with an older app to upgrade',
    run(
      { backend },
      [
        platform,
        code,
        title = 'Upgrade Required',
        body = 'This version of the Kuvi Baby app is out of date. Please upgrade.',
      ],
    ) {
      if (!isValidKey(platform) || !/^\d+$/.test(code ?? ''))
        throw new CommandError('name a platform and a version code')
      const minVersionCode = Number(code)
      backend.atomic(() =>
        backend.tree.update({ [`versionBlock/${platform}`]: minVersionCode ? { minVersionCode, title, body } : null }),
      )
      return { done: true }
    },
  },
}
export const usage = Object.values(commands).map((command) => command.usage)

class CommandError extends Error {}

export function commandRoute(family: Server, status: () => object): Route {
  return async ({ http, method, path }) => {
    if (method !== 'POST' || path !== '/command') return undefined
    if (!family.accounts.isCommandToken(bearer(http) ?? '')) return json({ error: 'not allowed' }, 403)
    try {
      const request: unknown = JSON.parse((await readBody(http, 10_000)).toString())
      const [name, ...args] = isObject(request) && Array.isArray(request.args) ? request.args.map(String) : []
      if (name === 'status') return json({ ...status(), memory: process.memoryUsage().rss })
      const command = name !== undefined && Object.hasOwn(commands, name) ? commands[name] : undefined
      if (!command) throw new CommandError('unknown command')
      return json(command.run(family, args) ?? {})
    } catch (error) {
      if (error instanceof CommandError || error instanceof SyntaxError) return json({ error: error.message }, 400)
      throw error
    }
  }
}

function uidOf({ accounts }: Server, email = ''): string {
  const account = accounts.findByEmail(email)
  if (!account) throw new CommandError(`no account has the address ${email}`)
  return account.uid
}

function setBlocked({ backend, accounts, signOut }: Server, uid: string, blocked: boolean) {
  backend.atomic(() => {
    accounts.setDisabled(uid, blocked)
    backend.tree.update({ [`blockedUserKeyz/${uid}`]: blocked ? true : null })
    if (blocked) backend.after(() => signOut(uid))
  })
  return { done: true }
}
