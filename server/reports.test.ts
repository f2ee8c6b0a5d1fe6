import { afterAll, beforeAll, expect, test } from 'vitest'
import { MAX_REPORT_LENGTH } from '../src/commons/report'
import { outcome, type Phone, startTestServer, type TestServer } from './testing/kit'

let kit: TestServer
beforeAll(async () => {
  kit = await startTestServer()
})
afterAll(() => kit.stop())

const send = (phone: Phone, lines: unknown) => outcome(phone.call('/user/report', { lines }))
async function command(...args: string[]): Promise<unknown> {
  const headers = { Authorization: `Bearer ${kit.server.accounts.commandToken()}` }
  return (await fetch(`${kit.server.url}/command`, { method: 'POST', headers, body: JSON.stringify({ args }) })).json()
}

test('a report needs a signed-in user, lines of text, and a bound', async () => {
  const anna = await kit.join('anna')
  expect(await send(kit.phone(), ['line'])).toBe('functions/unauthenticated')
  for (const lines of ['line', [1], ['x'.repeat(MAX_REPORT_LENGTH)]])
    expect(await send(anna, lines)).toBe('functions/invalid-argument')
  expect(await command('reports')).toEqual([])
  expect(await send(anna, ['€'.repeat(MAX_REPORT_LENGTH - 20), '\0\ud800'])).toBe('ok')
})

test('ten a day are taken, and the last three kept', async () => {
  const ben = await kit.join('ben')
  for (let count = 1; count <= 10; count++) expect(await send(ben, [`${count}`])).toBe('ok')
  expect(await send(ben, ['11'])).toBe('functions/resource-exhausted')
  expect(await command('reports', 'ben@example.org')).toMatchObject(['10', '9', '8'].map((line) => ({ lines: [line] })))
  expect(await command('reports')).toContainEqual({ email: 'ben@example.org', sentAt: expect.any(String) })
})
