export class AssertionError extends Error {
  readonly code: string | undefined
  constructor(message: string, code?: string) {
    super(message)
    this.name = 'AssertionError'
    this.code = code
  }
}

/** `assert(cond, message)` or `assert(cond, code, message)`: callers match on `code`, people read the message. */
export function assert(condition: unknown, codeOrMessage: string, message?: string): asserts condition {
  if (condition) return
  throw message === undefined ? new AssertionError(codeOrMessage) : new AssertionError(message, codeOrMessage)
}
