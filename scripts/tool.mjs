// Shared by the commands of package.json. Plain Node without packages, since it runs before they are installed.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { createRequire } from 'node:module'
import { basename, delimiter, dirname, join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

/** Ends with one plain line. */
export function fail(message) {
  console.error(message)
  process.exit(1)
}

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) fail(`Node 20.19 or newer is needed; this is ${process.versions.node}.`)

/** Runs a command with its output shown; fails with it, and with a sentence if `reason` knows one. */
export function run(command, args, { reason = () => undefined, ...options } = {}) {
  const { status, signal, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  if (error) fail(`${command} can't be run: ${error.message}`)
  if (signal) fail(`${basename(command)} was ended by ${signal}. Is there enough memory? A start needs 1 GB.`)
  if (status) {
    const sentence = reason()
    if (sentence) console.error(sentence)
    process.exit(status)
  }
}

/** What npm says of a full disk is a page long, and speaks of something else. An install takes up to 500 MB. */
function fullDisk() {
  const { bavail, bsize } = statfsSync(root)
  const leftMb = Math.floor((bavail * bsize) / 1_000_000)
  return leftMb < 500 ? `Is the disk full? It has ${leftMb} MB left.` : undefined
}

export const bin = (name) => join(root, 'node_modules', '.bin', name)

/**
 * Installs the packages when the lock file asks for others than those that are there. The old ones stay until the new ones are
 * whole, so that without a network the version before still starts. A start needs a quarter of them, without those for the checks.
 */
export function install({ toStart = false } = {}) {
  const lock = readFileSync(join(root, 'package-lock.json'), 'utf8')
  const packages = join(root, 'node_modules')
  const mark = join(packages, '.installed')
  const hasAll = existsSync(join(packages, 'vitest'))
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock && (hasAll || toStart)) return
  console.log('Installing packages. This takes a minute or two …')
  const fresh = join(root, '.install')
  rmSync(fresh, { recursive: true, force: true })
  try {
    mkdirSync(fresh)
    for (const name of ['package.json', 'package-lock.json', '.npmrc'])
      if (existsSync(join(root, name))) copyFileSync(join(root, name), join(fresh, name))
  } catch (error) {
    fail(fullDisk() ?? `The packages can't be installed: ${error.message}`)
  }
  // whoever works on the app keeps what that takes
  const which = toStart && !hasAll ? '--omit=dev' : '--include=dev'
  run('npm', ['ci', which, '--no-audit', '--no-fund', '--loglevel=error'], { cwd: fresh, reason: fullDisk })
  writeFileSync(join(fresh, 'node_modules', '.installed'), lock)
  if (existsSync(packages)) renameSync(packages, join(fresh, 'old'))
  renameSync(join(fresh, 'node_modules'), packages)
  rmSync(fresh, { recursive: true, force: true })
}

/** Builds the app unless nothing that it is made of has changed since. */
export const buildApp = (folder = 'dist') => build(folder, 'production')

/** Builds the parts of the app that tests open by themselves, in a form that complains about mistakes. */
export const buildTestPages = () =>
  build('node_modules/.cache/testPages', 'development', 'test/pages', '--minify', 'false')

/** Makes one file of the server that Node runs by itself: a compiler beside it would hold some 25 MB for as long as it runs. */
export async function buildServer(entry = 'server/main.ts') {
  const esbuild = await import('esbuild')
  const outfile = join(root, 'node_modules', '.cache', 'server', `${basename(entry, '.ts')}.mjs`)
  // a module goes on finding the files that lie beside its source
  const inPlace = ({ path }) => ({
    contents: readFileSync(path, 'utf8').replaceAll('import.meta.url', () => JSON.stringify(pathToFileURL(path))),
    loader: 'ts',
  })
  await esbuild
    .build({
      entryPoints: [join(root, entry)],
      outfile,
      bundle: true,
      packages: 'external',
      platform: 'node',
      format: 'esm',
      plugins: [{ name: 'inPlace', setup: ({ onLoad }) => onLoad({ filter: /\.ts$/ }, inPlace) }],
    })
    .catch(({ message }) => fail(`The server can't be built: ${message}`))
  await esbuild.stop()
  return outfile
}

function build(folder, mode, ...options) {
  const outDir = join(root, folder)
  const mark = join(outDir, '.madeOf')
  // taken before, or what is saved while it builds would go missing
  const madeOf = fingerprint([
    'src',
    'public',
    'scripts',
    'test/pages',
    'index.html',
    'vite.config.ts',
    'package.json',
    'package-lock.json',
    ...readdirSync(root).filter((name) => name.startsWith('.env')),
  ])
  if (existsSync(mark) && readFileSync(mark, 'utf8') === madeOf) return outDir
  console.log(`Building ${folder === 'dist' ? 'the app' : folder} …`)
  const fresh = join(root, 'node_modules', '.cache', `build-${process.pid}`)
  run(
    bin('vite'),
    [
      'build',
      ...options,
      '--mode',
      mode,
      '--config',
      'vite.config.ts',
      '--outDir',
      fresh,
      '--emptyOutDir',
      '--logLevel',
      'error',
      '--bypass-lock',
    ],
    {
      // the test runner's own would make one half of the build expect the other mode
      env: { ...process.env, NODE_ENV: mode },
    },
  )
  writeFileSync(join(fresh, '.madeOf'), madeOf)
  // whole, at once: the old one may be in use
  rmSync(outDir, { recursive: true, force: true })
  try {
    renameSync(fresh, outDir)
  } catch (error) {
    // another command built the same meanwhile
    if (!existsSync(mark)) throw error
    rmSync(fresh, { recursive: true, force: true })
  }
  return outDir
}

/** Changes when a setting of the build does, or any of these files, tests aside. */
function fingerprint(paths) {
  const hash = createHash('sha256')
  for (const name of Object.keys(process.env).sort())
    if (name.startsWith('VITE_') || name === 'BUILD_VARIANT') hash.update(`${name}=${process.env[name]}\n`)
  const add = (path) => {
    const { mtimeMs, size } = statSync(join(root, path))
    hash.update(`${path} ${mtimeMs} ${size}\n`)
  }
  for (const path of paths) {
    if (!statSync(join(root, path)).isDirectory()) add(path)
    else
      for (const name of readdirSync(join(root, path), { recursive: true }).sort())
        if (/\.\w+$/.test(name) && !/\.test\.tsx?$/.test(name)) add(join(path, name))
  }
  return hash.digest('hex')
}

/** The browser that the journeys run in. Where there is none, it is installed. */
export function findChromium() {
  const named = process.env.CHROMIUM
  if (named) return existsSync(named) ? named : fail(`CHROMIUM names ${named}, which doesn't exist.`)
  const found = chromiumHere()
  if (found) return found
  console.log('Installing Chromium for the tests …')
  const attempt = (command, ...args) =>
    spawnSync(command, args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status === 0
  // Debian's package brings the libraries that Chromium needs
  if (process.getuid?.() === 0 && attempt('apt-get', 'update', '-qq'))
    attempt('apt-get', 'install', '-y', '-qq', 'chromium', 'fonts-noto-color-emoji')
  if (!chromiumHere()) attempt(bin('playwright-core'), 'install', 'chromium')
  return (
    chromiumHere() ??
    fail(
      'The tests need Chromium, which could not be installed. Install it (Debian: apt-get install chromium) or name it in CHROMIUM.',
    )
  )
}

/** One that runs: elsewhere the name may belong to a program that only tells where to get it, or libraries are missing. */
function chromiumHere() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
  const fetched = createRequire(import.meta.url)('playwright-core').chromium.executablePath()
  return [...names.flatMap((name) => folders.map((folder) => join(folder, name))), fetched].find(
    (path) => existsSync(path) && spawnSync(path, ['--version']).status === 0,
  )
}
