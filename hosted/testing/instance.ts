import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { cloudEvent, http } from '@google-cloud/functions-framework'
import { getTestServer } from '@google-cloud/functions-framework/testing'
import { deleteApp } from 'firebase-admin/app'
import type { Logger } from '../../server/log'
import { createFunctions } from '../functions'
import { connect } from '../services'

let count = 0

/** One machine that runs the functions, each behind an address of its own, as the functions framework serves them. */
export class Instance {
  private constructor(
    private readonly servers: ReadonlyMap<string, Server>,
    private readonly disconnect: () => Promise<void>,
  ) {}

  static async start(port: number, clock: () => number, log: Logger): Promise<Instance> {
    const id = ++count
    const project = { projectId: 'kuvi', databaseURL: `http://localhost:${port}?ns=kuvi` }
    const services = connect(log, clock, project, `instance${id}`)
    const servers = new Map<string, Server>()
    for (const [name, run] of Object.entries(createFunctions(services))) {
      if (name === 'app') http(`${name}${id}`, run as Parameters<typeof http>[1])
      else cloudEvent(`${name}${id}`, run as Parameters<typeof cloudEvent>[1])
      const server = getTestServer(`${name}${id}`)
      await new Promise<void>((done) => server.listen(0, done))
      servers.set(name, server)
    }
    return new Instance(servers, async () => {
      services.database.goOffline()
      await deleteApp(services.database.app)
    })
  }

  call(name: string, body: string, headers: Record<string, string>): Promise<Response> {
    const { port } = (this.servers.get(name) as Server).address() as AddressInfo
    return fetch(`http://localhost:${port}/`, { method: 'POST', headers, body })
  }

  async close(): Promise<void> {
    for (const server of this.servers.values()) {
      server.closeAllConnections()
      await new Promise((done) => server.close(done))
    }
    await this.disconnect()
  }
}
