import { mkdirSync } from 'node:fs'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join, resolve } from 'node:path'
import { Accounts } from './account/accounts'
import { accountPage } from './account/page'
import { accountRoutes } from './account/routes'
import { Backend } from './backend'
import { commandRoute } from './command'
import { actionRoute } from './family/actions'
import type { RecordChange } from './family/consume'
import type { Family } from './family/context'
import { deleteUser } from './family/members'
import { Signals } from './family/signals'
import { Streams } from './family/streams'
import { guard } from './guard'
import { appRoute } from './http/app'
import { BodyTooLarge, json, type Reply, type Request, type Route, send } from './http/respond'
import { type Logger, messageOf, nullLogger } from './log'
import { createMailer } from './mail'
import { Photos, photoRoute } from './photos'
import { Push } from './push'
import { Listeners } from './realtime/listeners'
import { RealtimeServer } from './realtime/server'
import { createRules } from './rules'
import type { Settings } from './settings'
import { write } from './write'

export interface ServerOptions extends Partial<Settings> {
  port: number
  dataDir: string
  /** The server's clock, in epoch ms. */
  now?: () => number
  log?: Logger
}

export interface RunningServer {
  url: string
  port: number
  accounts: Accounts
  close(): Promise<void>
}

/** Starts the whole back end on one port. */
export async function startServer({
  port,
  dataDir,
  appDir = 'dist',
  publicUrl,
  smtpUrl,
  mailFrom = 'kuvi@localhost',
  now,
  log = nullLogger,
}: ServerOptions): Promise<RunningServer> {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const backend = new Backend(join(dataDir, 'kuvi.db'), now, log)
  const accounts = new Accounts(backend)
  const rules = createRules(backend.tree)
  const push = new Push(backend, accounts)
  const streams = new Streams(backend)
  const signals = new Signals(guard(log, 'push message', (familyKey, data) => push.sendToFamily(familyKey, data)))
  const photos = new Photos(join(dataDir, 'photo'))
  let url = ''
  const mailer = createMailer({
    outbox: join(dataDir, 'outbox'),
    publicUrl: () => publicUrl ?? url,
    smtpUrl,
    from: mailFrom,
    now: backend.now,
  })
  const announce = (changes: RecordChange[]) => {
    streams.send(changes)
    signals.send(changes)
  }
  const realtime = new RealtimeServer({
    backend,
    rules,
    listeners: new Listeners(),
    write: (user, changes) => write(backend, rules, user, changes, announce),
    signIn: (token) => accounts.check(token),
  })
  const signOut = (uid: string) => realtime.signOut(uid)
  const family: Family = { backend, accounts, mailer, photos, push, send: announce, signOut }

  const routes: Route[] = [
    accountRoutes({ backend, accounts, mailer, signOut, deleteUser: (uid) => void deleteUser(family, uid) }),
    actionRoute(family),
    photoRoute(photos, accounts, backend),
    push.route,
    accountPage(accounts, signOut),
    commandRoute(family, () => ({ connections: realtime.connections })),
    appRoute(resolve(appDir)),
  ]

  const server = createServer((request, response) => {
    answer(routes, request, log)
      .then(async (reply) => {
        await backend.durable()
        await send(request, response, reply)
      })
      .catch((error: unknown) => {
        log('answer not sent', { message: messageOf(error) })
        response.destroy()
      })
  })
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy())
    const upgrade = () => {
      const { pathname, searchParams } = addressOf(request)
      if (pathname === '/.ws') realtime.upgrade(request, socket, head)
      else if (pathname === '/push') push.upgrade(request, socket, head, searchParams.get('token') ?? '')
      else socket.end('HTTP/1.1 404 Not Found\r\n\r\n', () => socket.destroy())
    }
    guard(log, 'upgrade', upgrade, () => socket.destroy())()
  })
  await new Promise<void>((done, fail) => server.once('error', fail).listen(port, done))
  server.on('error', (error) => log('connection not accepted', { message: error.message }))
  const { port: actualPort } = server.address() as AddressInfo
  url = `http://localhost:${actualPort}`
  return {
    url,
    port: actualPort,
    accounts,
    async close() {
      streams.close()
      signals.close()
      push.close()
      realtime.close()
      server.closeAllConnections()
      await new Promise((done) => server.close(done))
      await backend.close()
    },
  }
}

async function answer(routes: Route[], http: IncomingMessage, log: Logger): Promise<Reply> {
  const { pathname, searchParams } = addressOf(http)
  const request: Request = {
    http,
    method: http.method ?? 'GET',
    path: pathname,
    query: searchParams,
    remote: http.socket.remoteAddress ?? '',
  }
  if (request.method === 'OPTIONS') return { status: 204 }
  try {
    for (const route of routes) {
      const reply = await route(request)
      if (reply) return reply
    }
    return json({ error: { code: 404, message: 'Not found' } }, 404)
  } catch (error) {
    if (error instanceof BodyTooLarge)
      return { ...json({ error: { code: 413, message: 'Request too large' } }, 413), headers: { Connection: 'close' } }
    log('request failed', { method: request.method, path: request.path, message: messageOf(error) })
    return json({ error: { code: 500, status: 'INTERNAL', message: 'Internal error' } }, 500)
  }
}

function addressOf(request: IncomingMessage): URL {
  const address = `http://localhost${request.url?.startsWith('/') ? request.url : '/'}`
  return URL.canParse(address) ? new URL(address) : new URL('http://localhost/')
}
