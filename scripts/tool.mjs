// Shared by the commands of package.json. Plain Node without packages, since it runs before they are installed.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

/** Ends with one plain line. */
export function fail(message) {
  console.error(message)
  process.exit(1)
}

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) fail(`Node 20.19 or newer is needed; this is ${process.versions.node}.`)

/** Runs a command with its output shown; fails with it. */
export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  if (error) fail(`${command} can't be run: ${error.message}`)
  if (status) process.exit(status)
}

export const bin = (name) => join(root, 'node_modules', '.bin', name)

/** Starts a command beside this one and ends it with it. */
export function start(command, args, env = {}) {
  const child = spawn(command, args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } })
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
  child.on('exit', (code) => process.exit(code ?? 0))
  return child
}

/** Installs the packages when the lock file asks for others than those that are there. */
export function install() {
  const lock = readFileSync(join(root, 'package-lock.json'), 'utf8')
  const mark = join(root, 'node_modules', '.installed')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])
  writeFileSync(mark, lock)
}

/** Builds the app unless nothing that it is made of has changed since. */
export function buildApp() {
  const built = join(root, 'dist', 'sw.js')
  const { stdout } = spawnSync(
    'find',
    ['src', 'public', 'scripts', 'index.html', 'vite.config.ts', 'package-lock.json', '-newer', built, '-print', '-quit'],
    { cwd: root },
  )
  if (existsSync(built) && statSync(built).size && !String(stdout ?? 'x').trim()) return
  run(bin('vite'), ['build', '--logLevel', 'warn'])
}

/** The browser that the journeys run in. */
export function findChromium() {
  const named = process.env.CHROMIUM
  if (named) return existsSync(named) ? named : fail(`CHROMIUM names ${named}, which doesn't exist.`)
  for (const name of ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'])
    for (const folder of (process.env.PATH ?? '').split(delimiter)) if (existsSync(join(folder, name))) return join(folder, name)
  return fail('Chromium is needed for the browser tests: install it (Debian: apt-get install chromium) or name it in CHROMIUM.')
}
