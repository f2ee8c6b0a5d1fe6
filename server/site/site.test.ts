import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import * as constants from '../../src/client/constants'
import { startTestServer, type TestServer } from '../testing/kit'

let kit: TestServer
beforeAll(async () => {
  kit = await startTestServer()
})
afterAll(() => kit.stop())

const { siteUrl } = constants
const links = Object.values(constants).flatMap((value) =>
  typeof value === 'string' && value.startsWith(`${siteUrl}/`) ? [value.slice(siteUrl.length)] : [],
)
const read = async (link: string) => (await fetch(kit.server.url + link)).text()

test.each(links)('%s is a page of its own, with the anchor that is asked for', async (link) => {
  const page = await read(link)
  const anchor = link.split('#')[1]
  expect(page).toMatch(/<main><h1>.+<\/h1>\s*<(p|h2)/)
  if (anchor) expect(page).toContain(`id="${anchor}"`)
})

test('a file of whoever runs the server takes the place of a page, and nothing else is read from there', async () => {
  const folder = join(kit.dataDir, 'site')
  mkdirSync(folder)
  for (const name of ['terms', 'draft']) writeFileSync(join(folder, `${name}.html`), 'our own')
  expect(await read('/terms')).toBe('our own')
  expect(await read('/draft')).not.toBe('our own')
})
