import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { Backend } from './backend'
import { Sql } from './store/sql'
import { startTestServer, type TestServer, until } from './testing/kit'
import { startServerProcess } from './testing/serverProcess'
import { upgradeTo, wireFamily } from './testing/wire'

/** Failures stay where they happen. One that escapes fails this file, as it would end a server. */
let servers: TestServer
const logged: string[] = []
beforeAll(async () => {
  servers = await startTestServer({ log: (event) => logged.push(event) })
})
afterEach(() => vi.restoreAllMocks())
afterAll(() => servers.stop())

test.each(['/push?token=x', '/.ws?v=5', '/nothing'])('a malformed frame to %s ends that socket', async (path) => {
  const socket = connect(servers.server.port, 'localhost').resume()
  socket.on('error', () => {})
  socket.write(upgradeTo(path))
  await once(socket, 'data')
  socket.write(Buffer.from([0xff, 0]))
  await until(() => socket.closed)
})

test('a disk that fails under push messages costs those, and no save', async () => {
  const { url, port } = servers.server
  const { idToken, save } = await wireFamily(port, 'anna')
  const { token } = (await (await fetch(`${url}/push/token`, { method: 'POST' })).json()) as { token: string }
  const headers = { Authorization: `Bearer ${idToken}` }
  await fetch(`${url}/push/topic/family.anna?token=${token}`, { method: 'PUT', headers })
  const { run } = Sql.prototype
  vi.spyOn(Sql.prototype, 'run').mockImplementation(function (this: Sql, sql, ...params) {
    if (sql.includes('push')) throw Object.assign(new Error('disk is full'), { code: 'SQLITE_FULL' })
    return run.call(this, sql, ...params)
  })
  await once(new WebSocket(`ws://localhost:${port}/push?token=${token}`), 'close')
  // the second message waits for a timer
  expect(await Promise.all([save('t1', { type: 'FEED' }), save('t2', { type: 'FEED' })])).toEqual(['ok', 'ok'])
  await until(() => logged.filter((event) => event === 'push message failed').length === 2)
})

test('a watcher or a step that fails after the commit skips no other, and the work stands', async () => {
  const backend = new Backend(':memory:')
  const ran: string[] = []
  const fail = () => {
    throw new Error('broken')
  }
  backend.watch(fail)
  backend.watch(() => ran.push('watcher'))
  backend.atomic(() => {
    backend.tree.update({ a: 1 })
    backend.after(fail)
    backend.after(() => ran.push('step'))
  })
  expect([...ran, backend.tree.get('a')]).toEqual(['watcher', 'step', 1])
  await backend.close()
})

test('the process outlives what nobody guarded', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-guard-'))
  const fault = "process.on('SIGUSR2', () => { Promise.reject(new Error('promised')); throw new Error('thrown') })"
  const server = await startServerProcess({ DATA_DIR: dataDir }, '--import', `data:text/javascript,${fault}`)
  try {
    server.child.kill('SIGUSR2')
    await until(() => /thrown/.test(server.output()))
    expect((await fetch(`http://localhost:${server.port}/push/token`, { method: 'POST' })).status).toBe(200)
    expect(server.output()).toContain('promised')
  } finally {
    await server.stop()
    rmSync(dataDir, { recursive: true, force: true })
  }
})
