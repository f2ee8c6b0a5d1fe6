import { type Logger, messageOf } from './log'

/**
 * Wraps what a timer, a socket or a loop over listeners calls. A failure of it, thrown or promised, is logged and `recover`
 * runs: unguarded, it would end the process, or skip whoever comes next.
 */
export function guard<Args extends unknown[]>(
  log: Logger,
  what: string,
  work: (...args: Args) => unknown,
  recover?: () => void,
): (...args: Args) => void {
  const failed = (error: unknown) => {
    log(`${what} failed`, { message: messageOf(error) })
    if (recover) guard(log, `recovery from ${what}`, recover)()
  }
  return (...args) => {
    try {
      const result = work(...args)
      if (result instanceof Promise) result.catch(failed)
    } catch (error) {
      failed(error)
    }
  }
}

/** The last net, under what nobody guarded. Going on is safe, since the database takes each change whole or not at all. */
export function guardProcess(log: Logger): void {
  process.on('uncaughtException', (error: unknown) =>
    log('unguarded failure', { message: messageOf(error), stack: error instanceof Error ? error.stack : undefined }),
  )
  // a log that can't be written would otherwise report that to itself without end
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
}
