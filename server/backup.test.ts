import { execFile } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { afterAll, expect, test } from 'vitest'
import { Backend } from './backend'
import { type ServerProcess, startServerProcess } from './testing/serverProcess'
import { wireFamily } from './testing/wire'

const folder = mkdtempSync(join(tmpdir(), 'kuvi-backup-'))
const [DATA_DIR, copy] = [join(folder, 'data'), join(folder, 'copies', 'monday')]
let running: ServerProcess | undefined
afterAll(async () => {
  await running?.stop()
  rmSync(folder, { recursive: true, force: true })
})

const backUp = () =>
  promisify(execFile)(process.execPath, ['--import', 'tsx', 'server/admin.ts', 'backup', copy], {
    env: { ...process.env, DATA_DIR },
  })

test('a copy made under a stream of saves holds all that was confirmed before, and tells that it is older', async () => {
  running = await startServerProcess({ DATA_DIR })
  const { idToken, save } = await wireFamily(running.port, 'anna')
  const photo = await fetch(`http://localhost:${running.port}/v0/b/b/o?name=photo%2Fanna%2Fsmile`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${idToken}` },
    body: 'a picture',
  })
  expect(photo.ok).toBe(true)
  const before = Array.from({ length: 50 }, (_, i) => save(`before${i}`))
  expect(new Set(await Promise.all(before))).toEqual(new Set(['ok']))
  const meanwhile: Promise<string>[] = []
  const timer = setInterval(() => meanwhile.push(save(`meanwhile${meanwhile.length}`)), 2)
  await backUp().finally(() => clearInterval(timer))
  expect(new Set(await Promise.all(meanwhile))).toEqual(new Set(['ok']))
  await expect(backUp()).rejects.toThrow('exists already')
  await running.stop()

  expect(readdirSync(join(folder, 'copies'))).toEqual(['monday'])
  expect(readFileSync(join(copy, 'photo', 'anna', 'smile'), 'utf8')).toBe('a picture')
  expect(existsSync(join(copy, 'kuvi.db-journal'))).toBe(false)
  const original = new Backend(join(DATA_DIR, 'kuvi.db'))
  const runs = original.sql.all<[string]>('select id from start order by number').map(([id]) => id)
  await original.close()
  const restored = new Backend(join(copy, 'kuvi.db'))
  const keys = restored.sql.all<[string]>("select key from record where key like 'before%'")
  expect(keys.length).toBe(50)
  expect(restored.isLostRun(runs[0])).toBe(true)
  await restored.close()
})
