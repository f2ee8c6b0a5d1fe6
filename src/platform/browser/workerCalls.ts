import { wait } from '~/util/async'
import type { SqlCall, SqlFailure, SqlMessage, SqlRequest } from './sqliteWorker'

interface Waiting {
  resolve(result: unknown): void
  reject(error: SqlCallError): void
}
export type SqlCallError = Error & SqlFailure

/** So often it is looked whether the worker still lives. Counted in looks, since the clock jumps while the phone sleeps. */
const LOOK_MS = 5000
const LONGEST_SILENCE = 4
/** The first sign of life may have to wait for a download. */
const LONGEST_LOADING = 36
const LONGEST_STOP_MS = 5000

/** A worker of the database, and the calls that it hasn't answered yet. */
export class WorkerCalls {
  private nextId = 0
  private readonly waiting = new Map<number, Waiting>()
  private idle: (() => void)[] = []
  private isLoaded = false
  private isSilent = false
  private silence = 0
  private watch: ReturnType<typeof setInterval> | undefined

  constructor(private readonly worker = createWorker()) {
    worker.onmessage = ({ data }: MessageEvent<SqlMessage>) => {
      this.isLoaded = true
      this.silence = 0
      if (data !== 'busy') this.settle(data.id, data.result, data.error)
    }
    worker.onerror = ({ message }) => this.giveUp(message || 'its files could not be loaded')
  }

  get isBusy(): boolean {
    return this.waiting.size > 0
  }

  async untilIdle(): Promise<void> {
    while (this.isBusy) await new Promise<void>((resolve) => this.idle.push(resolve))
  }

  send(body: SqlCall): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const request: SqlRequest = { id: this.nextId++, body }
      this.waiting.set(request.id, { resolve, reject })
      this.worker.postMessage(request)
      this.watch ??= setInterval(this.look, LOOK_MS)
    })
  }

  /** It ends itself where it still can: Chromium's page may crash when it is loaded anew right after its worker was terminated. */
  async stop(): Promise<void> {
    const hasStopped = () => true
    // it ends after a failure, too, which frees the files
    const stopped = this.send({ call: 'stop' }).then(hasStopped, hasStopped)
    if (this.isSilent || !(await Promise.race([stopped, wait(LONGEST_STOP_MS)]))) this.terminate()
  }

  terminate(): void {
    clearInterval(this.watch)
    this.worker.terminate()
  }

  private readonly look = (): void => {
    if (this.isBusy && ++this.silence <= (this.isLoaded ? LONGEST_SILENCE : LONGEST_LOADING)) return
    clearInterval(this.watch)
    this.watch = undefined
    this.silence = 0
    if (this.isBusy) this.giveUp('it doesn’t answer')
  }

  private settle(id: number, result: unknown, error: SqlFailure | undefined): void {
    const call = this.waiting.get(id)
    this.waiting.delete(id)
    if (error) call?.reject(toCallError(error))
    else call?.resolve(result)
    if (error?.isLast) {
      const unanswered = toCallError({ message: 'not answered', code: 'SQL_UNANSWERED', isLast: true })
      for (const other of this.waiting.values()) other.reject(unanswered)
      this.waiting.clear()
    }
    if (!this.isBusy) for (const resolve of this.idle.splice(0)) resolve()
  }

  /** It takes its calls in order, so it hangs on the first. */
  private giveUp(reason: string): void {
    this.isSilent = true
    const [first] = this.waiting.keys()
    const message = `the database has stopped: ${reason}`
    if (first !== undefined) this.settle(first, undefined, { message, code: 'SQL_BROKEN', isLast: true })
  }
}

const toCallError = (failure: SqlFailure): SqlCallError => Object.assign(new Error(failure.message), failure)

const createWorker = () => new Worker(new URL('./sqliteWorker.ts', import.meta.url), { type: 'module', name: 'sqlite' })

/** Loads SQLite before it is known whether this tab may use the files, which it doesn't touch. */
export class SpareWorker {
  private worker: Worker | undefined = createWorker()

  constructor() {
    if (this.worker) this.worker.onerror = () => void this.take()
  }

  /** Nothing once it was taken, or when it failed: the next one says why. */
  take(): Worker | undefined {
    const { worker } = this
    this.worker = undefined
    return worker
  }
}
