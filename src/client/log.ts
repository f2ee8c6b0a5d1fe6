import { type Logger, LogRoot, type LogSink } from '~/util/log'
import { log as keepDiagnostic } from './diagnosticLog'

// debug output stays off in every build
const root = new LogRoot()
const diagnostics = new LogRoot()
diagnostics.debugEnabled = true

const toConsole: LogSink = ({ name, level, parts }) => console[level](...(name ? [`[${name}]`] : []), ...parts)
root.addSink(toConsole)
diagnostics.addSink(({ name, parts }) => keepDiagnostic(name, ...parts))

/** The logger of the code at that path, e.g. "model/userModel". */
export const named = (path: string): Logger => root.named(path)
export const { debug, warn, error } = root.named('')

export type DiagnosticLogger = ((...parts: unknown[]) => void) & Pick<Logger, 'debug' | 'warn' | 'error'>
/** A logger whose lines only show on the developer pages of this device. */
export function dlog(path: string): DiagnosticLogger {
  const { debug, info, warn, error } = diagnostics.named(path)
  return Object.assign((...parts: unknown[]) => info(...parts), { debug, warn, error })
}
