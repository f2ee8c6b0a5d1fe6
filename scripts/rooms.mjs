// Holds the table of rooms in docs/architecture.md: a room imports only from those above it. Tests may reach anywhere.
import { readdirSync, readFileSync } from 'node:fs'
import { posix } from 'node:path'
import { fail, root } from './tool.mjs'

/**
 * The order is the rule: each room may import from those named before it, so `static` gets `util`
 * and `commons`. Moving a name changes what is allowed.
 */
const shared =
  'util commons static platform client native navigation ui track model component session kit router onboard'.split(' ')
/**
 * These may use every shared room, but not one another.
 */
const features = 'activity history trend reminder pregnancy account dynamic widget'.split(' ')

/** What each room may import from. */
const allowed = new Map([
  ...shared.map((room, index) => [room, shared.slice(0, index)]),
  ...features.map((room) => [room, shared]),
  ['app', [...shared, ...features]],
  ['server', ['util', 'commons']],
])

const isTest = (file) => /\.test\.tsx?$|\/testing\/|\/test(Kit|Store)\.ts$|\/bench\.ts$/.test(file)
/**
 * A file that lies directly in `src` gives its own name as the room, and is reported as not in the
 * table.
 */
const roomOf = (path) => path.split('/')[path.startsWith('src/') ? 1 : 0]

function wrongImports(file) {
  const room = roomOf(file)
  if (!allowed.has(room)) return [`${file}: "${room}" isn't in the table of rooms`]
  const text = readFileSync(`${root}/${file}`, 'utf8')
  // Paths of packages don't match, as they begin with neither `~` nor a dot. In
  // `server/account/accounts.ts`, '../../src/util/text' becomes `src/util/text`, hence room
  // `util`, which `server` may use.
  return [...text.matchAll(/(?:from |import |import\(\s*)'([~.][^']*)'/g)]
    .map(([, path]) => (path.startsWith('~/') ? `src/${path.slice(2)}` : posix.join(posix.dirname(file), path)))
    .filter((path) => path !== 'package.json' && roomOf(path) !== room && !allowed.get(room).includes(roomOf(path)))
    .map((path) => `${file}: ${room} may not import ${path}`)
}

/** One thing has one import path: that of its own room. */
function wrongExports(file) {
  const text = readFileSync(`${root}/${file}`, 'utf8')
  // Stricter than for imports: even a room that may be imported from can't have its things passed
  // on through `~/`.
  return [...text.matchAll(/^export (?:type )?(?:\*|\{[^}]*\}) from '~\/([^']*)'/gm)]
    .filter(([, path]) => roomOf(path) !== roomOf(file))
    .map(([, path]) => `${file}: may not export what belongs to ${path}`)
}

const wrong = ['src', 'server']
  .flatMap((top) =>
    readdirSync(`${root}/${top}`, { recursive: true }).map((name) => `${top}/${name.replaceAll('\\', '/')}`),
  )
  .filter((file) => /\.(tsx?|mjs)$/.test(file) && !isTest(file))
  .flatMap((file) => [...wrongImports(file), ...wrongExports(file)])
if (wrong.length) fail(wrong.join('\n'))
