import { MINUTE, SECOND } from '~/util/date'
import { EventEmitter } from '~/util/emitter'
import { retryPause } from '~/util/retryPause'

/** After that, what a sync may still bring is missed. Before, nobody would read that it is awaited. */
const LATE = 2 * SECOND
const FIRST_RETRY = 2 * SECOND
const LAST_RETRY = 5 * MINUTE

interface Options {
  isConnected(): Promise<boolean>
  /** Runs a sync, and says here what came of it. */
  sync(): void
  /** Told whenever `isBehind` may have another answer. */
  change(): void
}

/**
 * Whether a store holds the latest. It is behind once a sync has failed or takes long. What has failed is tried again for as long as
 * the store is open: the live connection may hold for hours, and never brings what was missed before it.
 */
export class Freshness {
  /** No sync has come through since one failed. */
  hasFailed = false
  private readonly options: Options
  private readonly emitter = new EventEmitter<{ contact: [boolean] }>()
  private isOpen = false
  private isListening = false
  private isLate = false
  private failures = 0
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(options: Options) {
    this.options = options
  }

  open(): void {
    this.isOpen = true
  }

  close(): void {
    this.isOpen = false
    clearTimeout(this.timer)
  }

  /** True with each sync that has brought what was missing; false once the connection ends, or a sync fails. */
  onContact(listener: (isInContact: boolean) => void): () => void {
    return this.emitter.on('contact', listener)
  }

  /** Offline, only a sync that is still running counts: after a failed one, nothing is on its way that one could wait for. */
  async isBehind(): Promise<boolean> {
    return this.isLate || (this.hasFailed && (await this.options.isConnected()))
  }

  connected(): void {
    this.isListening = true
    this.failures = 0
  }

  disconnected(): void {
    this.isListening = false
    this.emitter.emit('contact', false)
  }

  /** Follows a sync until it ends. */
  async follow(sync: Promise<void>): Promise<void> {
    const timer = setTimeout(() => this.setLate(true), LATE)
    await sync.finally(() => {
      clearTimeout(timer)
      this.setLate(false)
    })
  }

  succeeded(): void {
    const isNews = this.hasFailed
    this.hasFailed = false
    this.failures = 0
    if (isNews) this.options.change()
    if (this.isListening) this.emitter.emit('contact', true)
  }

  failed(): void {
    const isNews = !this.hasFailed
    this.hasFailed = true
    if (isNews) this.options.change()
    this.emitter.emit('contact', false)
    if (!this.isOpen || this.timer !== undefined) return
    this.timer = setTimeout(() => void this.retry(), retryPause(this.failures++, FIRST_RETRY, LAST_RETRY))
  }

  private async retry(): Promise<void> {
    const isConnected = await this.options.isConnected()
    this.timer = undefined
    if (!this.hasFailed) return
    // offline, the next connect catches up
    if (isConnected) this.options.sync()
    else this.options.change()
  }

  private setLate(isLate: boolean): void {
    if (isLate === this.isLate) return
    this.isLate = isLate
    this.options.change()
  }
}
