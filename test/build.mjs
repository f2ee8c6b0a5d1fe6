// Builds what the browser tests open, once for all of them.
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildApp, buildServer, buildTestPages, findChromium } from '../scripts/tool.mjs'

export default async function setup() {
  const folder = mkdtempSync(join(tmpdir(), 'kuvi-built-'))
  // a copy, since somebody may build the next version while the tests run
  const keep = (built, name) => {
    cpSync(built, join(folder, name), { recursive: true })
    return join(folder, name)
  }
  process.env.CHROMIUM = findChromium()
  process.env.APP_DIR ??= keep(buildApp(), 'app')
  process.env.TEST_PAGES_DIR = keep(buildTestPages(), 'pages')
  process.env.SERVER_FILE = await buildServer()
  return () => rmSync(folder, { recursive: true, force: true })
}
