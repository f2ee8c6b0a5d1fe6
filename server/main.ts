import { startServer } from './index'
import { consoleLogger, messageOf } from './log'
import { readSettings, SettingError } from './settings'

// the database holds everybody's records and the key that signs tokens
process.umask(0o077)

try {
  const server = await startServer({ ...readSettings(process.env), log: consoleLogger })
  console.log(`Kuvi Baby is at ${server.url}`)
  const stop = () => void server.close().then(() => process.exit(0))
  process.once('SIGINT', stop)
  process.once('SIGTERM', stop)
} catch (error) {
  const taken = error instanceof Error && 'code' in error && error.code === 'EADDRINUSE'
  console.error(
    error instanceof SettingError
      ? error.message
      : taken
        ? 'PORT names a port that another program uses.'
        : `The server can't start: ${messageOf(error)}`,
  )
  process.exitCode = 1
}
