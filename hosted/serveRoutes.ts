import type { IncomingMessage, ServerResponse } from 'node:http'
import { safetyHeaders } from '../server/http/headers'
import type { Route } from '../server/http/respond'
import { serve } from '../server/http/serve'
import type { Logger } from '../server/log'
import { readSettings } from '../server/settings'

/** How many proxies add an address to "X-Forwarded-For", the last of them the front end of the functions. */
const trustProxy = (): number => readSettings({ TRUST_PROXY: '1', ...process.env }).trustProxy

/** Has the server's own routes answer the requests of a function. */
export function serveRoutes(
  log: Logger,
  routes: Route[],
): (request: IncomingMessage, response: ServerResponse) => void {
  const server = serve({
    routes,
    sockets: {},
    headers: safetyHeaders(process.env.PUBLIC_URL),
    trustProxy: trustProxy(),
    // only the accounts' service knows whose a token is
    accountOf: ({ remote }) => remote,
    durable: () => null,
    log,
  })
  return (request, response) => void server.emit('request', request, response)
}
