import { spawnSync } from 'node:child_process'
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'

/** A project of its own, whose `npm` does what a case asks for. */
const root = mkdtempSync(join(tmpdir(), 'kuvi-tool-'))
const at = (...path: string[]) => join(root, ...path)
beforeAll(() => {
  cpSync('scripts/tool.mjs', at('scripts', 'tool.mjs'))
  mkdirSync(at('bin'))
  writeFileSync(at('bin', 'npm'), '#!/bin/sh\neval "$NPM"\n', { mode: 0o755 })
  writeFileSync(at('package.json'), '{}')
})
afterAll(() => rmSync(root, { recursive: true, force: true }))

function install(lock: string, npm: string) {
  writeFileSync(at('package-lock.json'), lock)
  const { status, stderr } = spawnSync(
    process.execPath,
    ['-e', `import('./scripts/tool.mjs').then((tool) => tool.install())`],
    { cwd: root, encoding: 'utf8', env: { ...process.env, NPM: npm, PATH: at('bin') + delimiter + process.env.PATH } },
  )
  return { status, stderr }
}

test('an install that was killed says so, and the next one begins anew', () => {
  const killed = install('first', 'mkdir -p node_modules/half && kill -9 $$')
  expect(killed).toEqual({ status: 1, stderr: expect.stringMatching(/^npm was ended by SIGKILL\. .*memory.*\n$/) })
  const whole = 'rm -rf node_modules && mkdir node_modules && echo first > node_modules/package'
  expect(install('first', whole)).toEqual({ status: 0, stderr: '' })
  expect(readFileSync(at('node_modules', 'package'), 'utf8')).toBe('first\n')
  expect(existsSync(at('node_modules', 'half'))).toBe(false)
  // nothing to do
  expect(install('first', 'exit 1').status).toBe(0)
})
