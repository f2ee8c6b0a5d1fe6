import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { guard, guardProcess } from './guard'
import { startServer } from './index'
import { consoleLogger, messageOf } from './log'
import { readSettings, SettingError } from './settings'

// the database holds everybody's records and the key that signs tokens
process.umask(0o077)

try {
  const settings = readSettings(process.env)
  if (process.env.APP_DIR && !existsSync(join(settings.appDir, 'index.html')))
    throw new SettingError(`APP_DIR must name the folder of the built app, but "${settings.appDir}" has no index.html.`)
  const server = await startServer({ ...settings, log: consoleLogger })
  guardProcess(consoleLogger)
  console.log(`Kuvi Baby is at ${server.url}`)
  const stop = guard(
    consoleLogger,
    'stopping',
    () => server.close().then(() => process.exit(0)),
    () => process.exit(1),
  )
  let isStopping = false
  for (const signal of ['SIGINT', 'SIGTERM'])
    process.on(signal, () => {
      // Ctrl+C arrives twice, from the terminal and from npm: the second signal must not end the server in the middle of its stop
      if (!isStopping) stop()
      isStopping = true
    })
} catch (error) {
  console.error(explain(error))
  process.exitCode = 1
}

/** In one sentence, with the name of the setting that has to change. */
function explain(error: unknown): string {
  if (error instanceof SettingError) return error.message
  const { code, syscall } = error as NodeJS.ErrnoException
  if (code === 'EADDRINUSE') return 'PORT names a port that another program uses.'
  if (code === 'EADDRNOTAVAIL' || syscall === 'getaddrinfo') return 'HOST names no address of this machine.'
  if (syscall === 'listen') return `PORT names a port that this program may not use (${code}).`
  const message = messageOf(error)
  if (syscall === 'mkdir' || message.includes('Unable to open'))
    return `DATA_DIR names a folder that can't be written: ${message}`
  return `The server can't start: ${message}`
}
