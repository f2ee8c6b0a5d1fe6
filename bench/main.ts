import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { type Figure, toTable } from './figure'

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

const { stage } = await import('./stage')
const browser = await import('./browser')
const history = await import('./history')
const presses = await import('./presses')
const server = await import('./server')
const starts = await import('./starts')
const trends = await import('./trends')

/** In this order: what adds records to the shared families comes after what reads them. */
const groups: Record<string, Record<string, () => Promise<Figure[]>>> = {
  server: { server: server.serverFigures, phones: server.phoneFigures, attacks: server.attackFigures },
  history: { swipe: history.swipeFigures, openHistory: history.historyFigures },
  trends: { openTrends: trends.trendFigures, period: trends.periodFigures },
  lists: { lists: (await import('./lists')).listFigures },
  browser: {
    download: starts.downloadFigures,
    firstVisit: starts.firstVisitFigures,
    warmStart: starts.warmStartFigures,
    manyRecords: starts.manyRecordsFigures,
    editor: presses.editorFigures,
    motion: (await import('./motion')).motionFigures,
    tabs: presses.tabFigures,
    scroll: browser.scrollFigures,
    timer: (await import('./timer')).timerFigures,
    memory: (await import('./memory')).memoryFigures,
    save: browser.saveFigures,
  },
  data: { data: (await import('./data')).dataFigures },
}

const asked = process.argv.slice(2)
const names = new Set(Object.entries(groups).flatMap(([group, rows]) => [group, ...Object.keys(rows)]))
const unknown = asked.find((name) => !names.has(name))
if (unknown) throw new Error(`there is no ${unknown} to measure, only ${[...names].join(', ')}`)

for (const [group, rows] of Object.entries(groups)) {
  const figures: Figure[] = []
  for (const [row, measure] of Object.entries(rows))
    if (!asked.length || asked.includes(group) || asked.includes(row)) figures.push(...(await run(row, measure)))
  if (figures.length) console.log(`\n${toTable(group, figures)}\n`)
}
await stage.close()
process.exit()

/** One that fails doesn't cost the minutes of all others, but the run fails with it. */
async function run(row: string, measure: () => Promise<Figure[]>): Promise<Figure[]> {
  const begin = performance.now()
  const figures = await measure().catch((error: unknown) => {
    console.error(`${row} could not be measured:`, error)
    process.exitCode = 1
    return []
  })
  await stage.clear()
  console.error(`${row} took ${Math.round((performance.now() - begin) / 1000)} s`)
  return figures
}
