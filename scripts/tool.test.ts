/*
 * Runs the real `install` in a temporary project, where a shell script in place of `npm` evaluates
 * whatever the variable `NPM` holds. Each call gets a Node process of its own, since a failing
 * install ends the process it runs in. The cases share the project and build on the packages that
 * earlier ones left, so their order matters.
 */
import { spawnSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'

/** A project of its own, whose `npm` does what a case asks for. */
const root = mkdtempSync(join(tmpdir(), 'kuvi-tool-'))
const at = (...path: string[]) => join(root, ...path)
beforeAll(() => {
  // The tool takes the folder above its own as the root, so this copy works on the temporary
  // project.
  cpSync('scripts/tool.mjs', at('scripts', 'tool.mjs'))
  mkdirSync(at('bin'))
  // `eval` keeps the script's arguments: `$1` is `ci`, and `$2` tells whether development packages
  // are wanted.
  writeFileSync(at('bin', 'npm'), '#!/bin/sh\neval "$NPM"\n', { mode: 0o755 })
  writeFileSync(at('package.json'), '{}')
})
afterAll(() => rmSync(root, { recursive: true, force: true }))

/**
 * The lock is plain text here, which `works` also uses as the name of the package folder it makes.
 */
function install(lock: string, npm: string, options = {}) {
  writeFileSync(at('package-lock.json'), lock)
  const { status, stderr } = spawnSync(
    process.execPath,
    ['-e', `import('./scripts/tool.mjs').then((tool) => tool.install(${JSON.stringify(options)}))`],
    { cwd: root, encoding: 'utf8', env: { ...process.env, NPM: npm, PATH: at('bin') + delimiter + process.env.PATH } },
  )
  return { status, stderr }
}
const packages = () => readdirSync(at('node_modules')).filter((name) => !name.startsWith('.'))
/** Installs what the lock file names, and the test library unless it is told not to. */
const works = 'mkdir -p node_modules/$(cat package-lock.json); [ $2 = --omit=dev ] || mkdir node_modules/vitest'

test('an install that fails or is killed leaves the packages that were there, and the next one begins anew', () => {
  expect(install('first', works, { toStart: true })).toEqual({ status: 0, stderr: '' })
  expect(packages()).toEqual(['first'])
  // `$$` is the shell that plays npm, so the tool sees a signal instead of an exit status.
  const killed = install('second', 'mkdir -p node_modules/half; kill -9 $$')
  expect(killed).toEqual({ status: 1, stderr: expect.stringMatching(/^npm was ended by SIGKILL\. .*memory.*\n$/) })
  expect(install('second', 'exit 3').status).toBe(3)
  expect(packages()).toEqual(['first'])
  // the version before still starts, without a network
  expect(install('first', 'exit 3', { toStart: true }).status).toBe(0)
  expect(install('second', works, { toStart: true }).status).toBe(0)
  expect(packages()).toEqual(['second'])
})

test('the checks add their packages, and a start takes none away', () => {
  // The lock is the same as before, but without vitest there an install for the checks runs again.
  expect(install('second', works).status).toBe(0)
  expect(packages()).toEqual(['second', 'vitest'])
  expect(install('third', works, { toStart: true }).status).toBe(0)
  expect(packages()).toEqual(['third', 'vitest'])
})
