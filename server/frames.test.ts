import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { startTestServer, type TestServer, until } from './testing/kit'

/** What a broken or hostile client may send. The server answers or hangs up, and goes on for everybody else. */
let servers: TestServer
let cred: string | undefined
beforeAll(async () => {
  servers = await startTestServer({ appDir: 'not-built' })
  cred = await (await servers.join('anna')).auth.currentUser?.getIdToken()
})
afterAll(() => servers.stop())

async function talk(frames: (string | Buffer)[]): Promise<{ answers: unknown[]; closed: number | null }> {
  const socket = new WebSocket(`ws://localhost:${servers.server.port}/.ws?v=5`)
  const answers: unknown[] = []
  let closed: number | null = null
  socket.on('message', (data) => {
    const { t, d } = JSON.parse(data.toString()) as { t: string; d: { b?: { s: string }; t?: string } }
    answers.push(t === 'd' ? (d.b?.s ?? d) : d.t)
  })
  socket.on('close', (code) => {
    closed = code
  })
  socket.on('error', () => {})
  await until(() => answers.length)
  socket.send(request('auth', { cred }))
  for (const frame of frames) socket.send(frame)
  if (socket.readyState === socket.OPEN) socket.send(JSON.stringify({ t: 'c', d: { t: 'p', d: {} } }))
  await until(() => closed !== null || answers.at(-1) === 'o')
  socket.terminate()
  return { answers: answers.slice(2).filter((answer) => answer !== 'o'), closed }
}

const request = (a: string, b: unknown, r: unknown = 1) => JSON.stringify({ t: 'd', d: { r, a, b } })
const deep = (depth: number): unknown => (depth ? { a: deep(depth - 1) } : 1)
const cases: [what: string, frames: (string | Buffer)[], answers: unknown[], closes?: boolean][] = [
  ['no JSON', ['{"t":'], [], true],
  ['a list, a text, null', ['[]', '"x"', 'null'], []],
  ['an unknown layer', ['{"t":"z","d":{}}', '{"t":"d"}', '{"t":"d","d":7}'], []],
  ['no request number', [request('q', { p: '/x' }, 'x')], []],
  ['an unknown action', [request('zz', {})], ['invalid_request']],
  [
    'no body',
    [request('p', null), request('m', { p: '/a', d: 5 }), request('q', {})],
    ['invalid_data', 'invalid_data', 'invalid_data'],
  ],
  [
    'bad keys and paths',
    [
      request('p', { p: '/a/b.c', d: 1 }),
      request('p', { p: '/a', d: { x$: 1 } }),
      request('q', { p: `/${'x'.repeat(1000)}` }),
    ],
    ['invalid_data', 'invalid_data', 'invalid_data'],
  ],
  ['the root', [request('p', { p: '/', d: 1 }), request('q', { p: '/' })], ['permission_denied', 'permission_denied']],
  ['a value nested too deeply', [request('p', { p: '/a', d: deep(40) })], ['invalid_data']],
  [
    'a value nested 100,000 deep',
    [`{"t":"d","d":{"r":1,"a":"p","b":{"p":"/a","d":${'{"a":'.repeat(100_000)}1${'}'.repeat(100_000)}}}}`],
    ['too_big'],
  ],
  [
    'a leaf wrapped 100,000 times',
    [request('p', { p: '/a', d: 0 }).replace('"d":0', `"d":${'{".value":'.repeat(100_000)}1${'}'.repeat(100_000)}`)],
    ['too_big'],
  ],
  ['200,000 values', [request('p', { p: '/a', d: Array(200_000).fill(1) })], ['too_big']],
  [
    'a note of 10,000 commas and brackets',
    [request('p', { p: '/a', d: '\\",[{'.repeat(10_000) })],
    ['permission_denied'],
  ],
  ['an endless number', ['{"t":"d","d":{"r":1,"a":"p","b":{"p":"/a","d":1e999}}}'], ['invalid_data']],
  ['a value of 5 MB', [request('p', { p: '/a', d: 'x'.repeat(5_000_000) })], ['too_big']],
  ['a message of 17 MB', [request('p', { p: '/a', d: 'x'.repeat(17_000_000) })], [], true],
  ['a message of 17 MB in parts', ['1100', ...Array.from({ length: 1100 }, () => 'x'.repeat(16_384))], [], true],
  ['paths within each other', [request('m', { p: '/a', d: { b: 1, 'b-': 1, 'b/c': 2 } })], ['invalid_data']],
  [
    'wrong tokens',
    [request('auth', { cred: 'a.b.c' }), request('auth', {}), request('auth', { cred: null })],
    ['invalid_token', 'invalid_token', 'invalid_token'],
  ],
  [
    'a query that is none',
    [
      request('q', { p: '/versionBlock', q: { i: 'name', l: 1 }, t: 1 }),
      request('q', { p: '/versionBlock', q: { l: -1 }, t: 1 }),
    ],
    ['invalid_data', 'invalid_data'],
  ],
]
for (const [what, frames, answers, closes = false] of cases)
  test(what, async () => {
    const result = await talk(frames)
    expect(result.answers).toEqual(answers)
    expect(result.closed !== null).toBe(closes)
    expect((await fetch(`${servers.server.url}/v1/accounts:lookup`, { method: 'POST', body: '{}' })).status).toBe(400)
  })

const requests: [method: string, path: string, body: string | undefined, status: number][] = [
  ['POST', '/v1/accounts:signUp', '{', 400],
  ['POST', '/v1/accounts:signUp', '{"email":{},"password":[]}', 400],
  ['POST', '/v1/accounts:constructor', '{}', 400],
  ['POST', '/v1/token', 'refresh_token=x', 400],
  ['POST', '/kuvi/region/app', '[]', 400],
  ['POST', '/kuvi/region/app', `{"data":{"x":"${'x'.repeat(1_100_000)}"}}`, 413],
  ['GET', '/v0/b/kuvi/o/photo%2FF%2F..%2F..%2Fkuvi.db?alt=media', undefined, 400],
  ['GET', '/%2e%2e/%2e%2e/etc/passwd.txt', undefined, 404],
  ['GET', '/%', undefined, 503],
  ['POST', '/command', '{"args":["status"]}', 403],
  ['DELETE', '/', undefined, 404],
]
for (const [method, path, body, status] of requests)
  test(`${method} ${path} ${body?.slice(0, 40) ?? ''} gives ${status}`, async () => {
    expect((await fetch(servers.server.url + path, { method, body })).status).toBe(status)
  })
