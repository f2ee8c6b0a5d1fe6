import type { IncomingMessage, ServerResponse } from 'node:http'
import { safetyHeaders } from '../server/http/headers'
import type { Route } from '../server/http/respond'
import { serve } from '../server/http/serve'
import type { Logger } from '../server/log'

/** Has the server's own routes answer the requests of a function. */
export function serveRoutes(
  log: Logger,
  routes: Route[],
): (request: IncomingMessage, response: ServerResponse) => void {
  // the front end adds the last address to "X-Forwarded-For"
  const server = serve({
    routes,
    sockets: {},
    headers: safetyHeaders(process.env.PUBLIC_URL),
    trustProxy: 1,
    durable: () => null,
    log,
  })
  return (request, response) => void server.emit('request', request, response)
}
