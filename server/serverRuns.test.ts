import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Backend } from './backend'

const dir = mkdtempSync(join(tmpdir(), 'kuvi-runs-'))
afterAll(() => rmSync(dir, { recursive: true, force: true }))

test('only what ran after the copy that was put back is lost', async () => {
  const file = join(dir, 'kuvi.db')
  const run = async () => {
    const backend = new Backend(file)
    await backend.close()
    return backend.serverRun
  }
  const before = [await run(), await run()]
  copyFileSync(file, `${file}.copy`)
  const after = [await run(), await run()]
  copyFileSync(`${file}.copy`, file)
  const backend = new Backend(file)
  expect([...before, backend.serverRun].map((id) => backend.isLostRun(id))).toEqual([false, false, false])
  expect(after.map((id) => backend.isLostRun(id))).toEqual([true, true])
  // what anybody may say, and what another server has signed
  expect([undefined, '', 'made up', new Backend(':memory:').serverRun].some((id) => backend.isLostRun(id))).toBe(false)
  await backend.close()
})
