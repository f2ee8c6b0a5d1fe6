import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { toTable } from './figure'

// what the build sets for the app
Object.assign(globalThis, { __DEV__: false, __BUILD_VARIANT__: 'release' })
// some modules look at the phone when they load
installPlatform(memoryPlatform())
// the app's log would stand between the tables
for (const level of ['debug', 'info', 'warn'] as const) console[level] = () => undefined

// all that the measured programs write lies in here, also when they are interrupted
const folder = mkdtempSync(join(tmpdir(), 'kuvi-bench-'))
process.env.TMPDIR = folder
process.on('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }))
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(1))

const groups = {
  server: async () => toTable('Server', await (await import('./server')).serverFigures()),
  data: async () => toTable('Data layer', await (await import('./data')).dataFigures()),
  trends: async () => toTable('Trends', await (await import('./trends')).trendFigures()),
  browser: async () => toTable('Browser', await (await import('./browser')).browserFigures()),
  lists: async () => toTable('Lists', await (await import('./lists')).listFigures()),
  history: async () => toTable('History', await (await import('./history')).historyFigures()),
}
const isGroup = (name: string): name is keyof typeof groups => name in groups

const asked = process.argv.slice(2)
for (const name of asked.length ? asked : Object.keys(groups)) {
  if (!isGroup(name)) throw new Error(`there is no group ${name}: ${Object.keys(groups).join(', ')}`)
  console.log(`${await groups[name]()}\n`)
}
process.exit()
