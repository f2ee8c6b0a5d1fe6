import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { range } from '../../src/util/list'
import { Backend } from '../backend'
import { startServer } from '../index'
import { finish } from '../steps'
import { erase, erasingPath } from './erase'

const stored = (json: object) => ({
  json: JSON.stringify(json),
  changedDt: 1,
  etag: '',
  createUserKey: 'anna',
  deleted: false,
})
const keys = (backend: Backend, familyKey: string) => backend.records.latest(familyKey, 0, 1e9).map(([key]) => key)

test('what was begun to be erased is erased after a restart, and nothing else', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-erase-'))
  onTestFinished(() => rmSync(dataDir, { recursive: true, force: true }))
  const backend = new Backend(join(dataDir, 'kuvi.db'))
  backend.atomic(() => {
    for (const familyKey of ['gone', 'left'])
      for (const i of range(500)) {
        const child = i % 2 ? 'mia' : 'tom'
        backend.records.put(familyKey, `${child}${i}`, stored({ type: 'FEED', childKey: child }), child)
      }
    backend.tree.update({ [erasingPath('gone')]: true, [erasingPath('left', 'mia')]: true })
  })
  const server = await startServer({ port: 0, dataDir })
  await vi.waitFor(() => expect(backend.tree.has('erasing')).toBe(false), 20_000)
  const marks = backend.records.latest('left', 0, 1e9).filter(([, json]) => json.includes('deleteDt'))
  expect([keys(backend, 'gone').length, marks.length, marks.every(([key]) => key.startsWith('mia'))]).toEqual([
    0,
    250,
    true,
  ])
  await backend.close()
  await server.close()
})

test('a family that is made anew keeps its records, whoever was still erasing the one before', async () => {
  const backend = new Backend(':memory:')
  const family = { backend, photos: { removeByUri() {}, removeFamily() {} }, send() {} }
  for (const i of range(100)) backend.records.put('F', `old${i}`, stored({}), null)
  backend.tree.update({ [erasingPath('F')]: true })
  const slow = erase(family, 'F')
  slow.next()
  finish(erase(family, 'F'))
  backend.records.put('F', 'new', stored({}), null)
  finish(slow)
  expect(keys(backend, 'F')).toEqual(['new'])
  await backend.close()
})
