// Everything that has to hold before a change lands.
import { bin, buildApp, findChromium, install, run } from './tool.mjs'

install()
const CHROMIUM = findChromium()
run('npm', ['run', '--silent', 'check'])
buildApp()
run(bin('vitest'), ['run', ...process.argv.slice(2)], { env: { ...process.env, CHROMIUM, TZ: 'UTC' } })
