import { assert } from '~/util/assert'
import { createAsyncQueue, type ExternallyResolveablePromise, externallyResolveablePromise } from '~/util/async'

interface CurrentOpen {
  closeable: object
  closePromise: ExternallyResolveablePromise<void>
  closeDonePromise: Promise<void>
}

/** Lets one thing at a time be open: the next one starts to open only after the one before was closed. */
export class OpenCloseQueue {
  private readonly queue = createAsyncQueue()
  private currentOpen: CurrentOpen | null = null

  async close(closeable: object): Promise<void> {
    const current = this.currentOpen
    assert(current?.closeable === closeable, 'invalid close: not open')
    this.currentOpen = null
    current.closePromise.resolve()
    await current.closeDonePromise
  }

  async open<T extends object>(task: () => Promise<T>): Promise<T> {
    const opening = this.queue.add(task)
    const closePromise = externallyResolveablePromise()
    // stands in the queue before anybody else can ask to open, and holds it until the close
    const closeDonePromise = this.queue.add(() => closePromise)
    try {
      const closeable = await opening
      this.currentOpen = { closeable, closePromise, closeDonePromise }
      return closeable
    } catch (error) {
      this.currentOpen = null
      closePromise.resolve()
      throw error
    }
  }
}
