import { type AsyncQueue, createAsyncQueue } from '~/util/async'

/** Work that can't wait for a slow answer: it is done one by one beside it, and whoever awaits the answer goes on after that. */
export class Meanwhile {
  private queue: AsyncQueue | undefined

  /** Does nothing unless an answer is awaited. */
  async add(task: () => Promise<void>): Promise<void> {
    await this.queue?.add(task)
  }

  async during<T>(answer: () => Promise<T>): Promise<T> {
    const queue = createAsyncQueue()
    this.queue = queue
    try {
      return await answer()
    } finally {
      this.queue = undefined
      await queue.add(() => undefined)
    }
  }
}
