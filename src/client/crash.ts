import { platform } from '~/platform'
import { normEmail } from '~/util/text'
import { toError } from '~/util/toError'
import { dlog } from './log'

const log = dlog('client/crash')
export function tagError(error: unknown, name?: string): void {
  log.error(error)
  platform.sinks.crash.recordError(toError(error), name)
}

/** A line that goes with the next crash report. It must never hold an e-mail address. */
export const tagErrorLog = (text: string): void => platform.sinks.crash.log(text)

/** For failures that are worth knowing of but stop nobody. */
export function tagWarn(error: unknown): void {
  const cause = toError(error)
  const warning = new Error(`[WARN] ${cause.message}`)
  warning.name = cause.name
  if (cause.stack !== undefined) warning.stack = cause.stack
  log.warn(warning)
  platform.sinks.crash.recordError(warning)
}

/** For failures before anybody is signed in: recorded for the address's domain, without the address. */
export function tagErrorPreAuth(error: unknown, email: string | null | undefined): void {
  log.error(error)
  void recordPreAuth(toError(error), anonUserEmail(email)).catch((failure) => log.warn('recording failed', failure))
}

export function anonUserEmail(email: string | null | undefined): string | undefined {
  try {
    const pieces = normEmail(email).split('@')
    return pieces.length > 1 ? `*@${pieces.at(-1)}` : undefined
  } catch (error) {
    log.warn('anonUserEmail', error)
    return undefined
  }
}

async function recordPreAuth(error: Error, anonUser: string | undefined) {
  const { crash } = platform.sinks
  if (anonUser === undefined) return crash.recordError(error)
  try {
    await crash.setUserId(anonUser)
    crash.recordError(error)
  } finally {
    // later reports must not stay under this name
    await crash.setUserId('')
  }
}
