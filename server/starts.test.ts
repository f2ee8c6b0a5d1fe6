import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Backend } from './backend'

const dir = mkdtempSync(join(tmpdir(), 'kuvi-starts-'))
afterAll(() => rmSync(dir, { recursive: true, force: true }))

test('only what was started after the copy that was put back is lost', async () => {
  const file = join(dir, 'kuvi.db')
  const start = async () => {
    const backend = new Backend(file)
    await backend.close()
    return backend.start
  }
  const before = [await start(), await start()]
  copyFileSync(file, `${file}.copy`)
  const after = [await start(), await start()]
  copyFileSync(`${file}.copy`, file)
  const backend = new Backend(file)
  expect([...before, backend.start].map((id) => backend.isLostStart(id))).toEqual([false, false, false])
  expect(after.map((id) => backend.isLostStart(id))).toEqual([true, true])
  // what anybody may say, and what another server has signed
  expect([undefined, '', 'made up', new Backend(':memory:').start].some((id) => backend.isLostStart(id))).toBe(false)
  await backend.close()
})
