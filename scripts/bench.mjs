// Measures the speed and the size of the app: all of it, or the groups and rows named, which bench/main.ts lists.
import { bin, buildApp, buildServer, findChromium, install, run } from './tool.mjs'

const groups = process.argv.slice(2)
install()
const env = { ...process.env, TZ: 'UTC', BENCH_SERVER: await buildServer('server/testing/benchServer.ts') }
if (!groups.length || groups.some((name) => !['server', 'phones', 'attacks', 'data'].includes(name))) {
  env.CHROMIUM = findChromium()
  buildApp()
}
run(bin('tsx'), ['bench/main.ts', ...groups], { env })
