import { spawn } from 'node:child_process'
import { bin, install, root } from './tool.mjs'

install()
start(bin('tsx'), ['watch', '--clear-screen=false', 'server/main.ts'])
start(bin('vite'), [])

/** Starts a command beside this one; the first to end ends them all. */
function start(command, args) {
  const child = spawn(command, args, { cwd: root, stdio: 'inherit' })
  child.on('exit', (code) => process.exit(code ?? 1))
  process.on('exit', () => child.kill())
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit())
}
