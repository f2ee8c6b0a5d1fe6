import { retryPause } from './retryPause'

/** An answer that may be there at once. */
export type Awaitable<T> = T | Promise<T>

export interface AsyncQueue {
  add<T>(task: () => Awaitable<T>): Promise<T>
}

/** Runs tasks strictly one at a time, in order. Each gets its own result or failure; a failure doesn't stop the queue. */
export function createAsyncQueue(): AsyncQueue {
  let last: Promise<unknown> = Promise.resolve()
  return {
    add<T>(task: () => Awaitable<T>) {
      const result = last.then(task)
      last = result.catch(() => undefined)
      return result
    },
  }
}

/** Hands an error that nobody waits for to the app's handler of uncaught errors, and lets the caller go on. */
export const throwLater = (error: unknown): void => {
  setTimeout(() => {
    throw error
  })
}

export const wait = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms))

export type ExternallyResolveablePromise<T> = Promise<T> & {
  resolve(value: T | PromiseLike<T>): void
  reject(error: unknown): void
}

export function externallyResolveablePromise<T = void>(): ExternallyResolveablePromise<T> {
  let settle: Pick<ExternallyResolveablePromise<T>, 'resolve' | 'reject'> | undefined
  const promise = new Promise<T>((resolve, reject) => {
    settle = { resolve, reject }
  })
  return Object.assign(promise, settle)
}

export interface RetryOptions {
  retries?: number
  /** Before the first retry; doubled for each further one. */
  delay?: number
  retryIf?: (error: unknown) => boolean
}

export async function retryBackoff<T>(
  fn: () => Promise<T>,
  { retries = 1, delay = 1000, retryIf = () => true }: RetryOptions = {},
): Promise<T> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await fn()
    } catch (error) {
      if (attempt >= retries || !retryIf(error)) throw error
      await wait(retryPause(attempt, delay))
    }
  }
}

export type Delayed<A extends unknown[]> = ((...args: A) => void) & { cancel(): void }

/** Calls `fn` with the last arguments once no further call has come for `ms`. */
export function debounce<A extends unknown[]>(fn: (...args: A) => void, ms: number): Delayed<A> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const delayed = (...args: A) => {
    clearTimeout(timer)
    timer = setTimeout(() => fn(...args), ms)
  }
  return Object.assign(delayed, { cancel: () => clearTimeout(timer) })
}

/** The first call goes through at once; those within `ms` of it are folded into one more, with the last arguments. */
export function throttle<A extends unknown[]>(fn: (...args: A) => void, ms: number): Delayed<A> {
  let timer: ReturnType<typeof setTimeout> | undefined
  let pending: A | undefined
  const next = () => {
    timer = undefined
    if (!pending) return
    const args = pending
    pending = undefined
    run(args)
  }
  const run = (args: A) => {
    timer = setTimeout(next, ms)
    fn(...args)
  }
  const throttled = (...args: A) => {
    if (timer === undefined) run(args)
    else pending = args
  }
  return Object.assign(throttled, {
    cancel: () => {
      clearTimeout(timer)
      timer = undefined
      pending = undefined
    },
  })
}

export async function asyncMapSeries<T, R>(
  list: Iterable<T>,
  fn: (item: T, index: number) => Promise<R>,
): Promise<R[]> {
  const results: R[] = []
  for (const item of list) results.push(await fn(item, results.length))
  return results
}
