import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { callJson } from './http'

const answer = { note: '睡得很好' }
/** Sends so many bytes of the answer, one after the other, and then nothing more. */
const server = createServer(async ({ url = '' }, response) => {
  const bytes = Buffer.from(JSON.stringify(answer))
  const count = url === '/whole' ? bytes.length : Number(url.slice(1))
  for (const byte of bytes.subarray(0, count)) {
    response.write(Buffer.of(byte))
    await pause(100)
  }
  if (count === bytes.length) response.end()
})
beforeAll(() => new Promise<void>((resolve) => server.listen(0, resolve)))
afterAll(() => {
  server.closeAllConnections()
  server.close()
})

test.concurrent.each([
  ['a slow line brings all of an answer', 'whole', { status: 200, body: answer }],
  ['a service that says nothing is given up', 0, undefined],
  ['so is one that falls silent half way', 5, undefined],
])('%s', async (_, path, outcome) => {
  const { port } = server.address() as AddressInfo
  expect(await callJson(`http://localhost:${port}/${path}`, {}, 1500)).toEqual(outcome)
})
