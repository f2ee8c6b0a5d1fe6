import { createAsyncQueue, externallyResolveablePromise, wait } from '~/util/async'
import { createId } from '~/util/text'
import { showPage } from './page'
import type { Lease } from './sqlite'

/** Gives the stored data up; false when there is nothing that another tab could use. */
interface Sleeper {
  sleep(): Promise<boolean>
  sleepNow(): boolean
}

const LONGEST_HEARING_MS = 2000

type Message = 'ask' | 'waiting' | 'taken'

/**
 * The app runs once on a device, as on a phone: two of them would overwrite each other's data. A lock names the tab that runs
 * it; another one says so and offers to take over. Settles when this tab may start the app.
 *
 * A browser may freeze a hidden tab, and a frozen one can't answer. So a hidden tab gives its data up as soon as another tab
 * waits or it is about to be frozen, and takes them back when it is looked at again.
 */
export async function claimTab(name: string): Promise<AppTab> {
  const tab = new AppTab(name)
  if (await tab.tryLock()) return tab

  const stopWaiting = holdLock(waitingLock(name), { mode: 'shared' })
  const pressed = externallyResolveablePromise()
  const page = showPage({
    title: 'Kuvi is open in another tab',
    text: 'Your entries are kept. Only one tab at a time can use them.',
    button: { label: 'Use here', onPress: () => pressed.resolve() },
  })
  await stopWaiting
  tab.say('waiting')
  await pressed
  page.say('One moment: the other tab is saving.')
  await tab.takeOver(() => page.say('The other tab doesn’t answer. Close it, and Kuvi opens here.'))
  ;(await stopWaiting)?.()
  page.remove()
  return tab
}

export class AppTab implements Lease {
  private release: (() => void) | undefined
  private sleeper: Sleeper | undefined
  private readonly closers = new Set<() => Promise<unknown>>()
  private readonly channel: BroadcastChannel | undefined
  private readonly queue = createAsyncQueue()
  private leaving = false
  /** Another tab has run the app since, so what this one remembers is old. */
  private isOutdated = false
  private locking: Promise<(() => void) | undefined> | undefined
  /** Old browsers have no locks, and those that refuse to store refuse them too. */
  private hasLocks = Boolean(navigator.locks)

  constructor(private readonly name: string) {
    this.channel = 'BroadcastChannel' in globalThis ? new BroadcastChannel(name) : undefined
  }

  say(message: Message): void {
    this.channel?.postMessage(message)
  }

  /** From now on the data may be taken from this tab. */
  guard(sleeper: Sleeper): void {
    this.sleeper = sleeper
    if (!this.hasLocks) return
    if (this.channel)
      this.channel.onmessage = ({ data }: MessageEvent<Message>) => {
        if (data === 'ask') this.leave()
        // another tab runs the app now, while this one slept
        if (data === 'taken') this.restart()
        if (data === 'waiting') this.stepAside()
      }
    document.addEventListener('visibilitychange', () => (document.hidden ? this.stepAside() : this.comeBack()))
    const sleepNow = () => {
      if (document.hidden && sleeper.sleepNow()) this.unlock()
    }
    document.addEventListener('freeze', sleepNow)
    // phones that freeze a tab without telling it do so a few seconds after it is hidden
    if (!('onfreeze' in document) && navigator.maxTouchPoints > 0)
      document.addEventListener('visibilitychange', () => setTimeout(sleepNow, 2000))
  }

  /** Runs before another tab takes over, e.g. to close the models. */
  onClose(closer: () => Promise<unknown>): () => void {
    this.closers.add(closer)
    return () => this.closers.delete(closer)
  }

  /** True where there is nothing to lock. */
  async tryLock(): Promise<boolean> {
    if (this.release || !this.hasLocks) return true
    // two attempts at once would stand in each other's way
    this.locking ??= holdLock(this.name, { ifAvailable: true })
      .then(async (release) => {
        // the other one may be closed by now
        if (release) await this.untilUpToDate()
        return release
      })
      .catch((error: unknown) => {
        if (!(error instanceof DOMException && error.name === 'SecurityError')) throw error
        this.hasLocks = false
        return undefined
      })
      .finally(() => {
        this.locking = undefined
      })
    const release = await this.locking
    if (release && !this.release) {
      this.release = release
      this.say('taken')
    }
    return this.release !== undefined || !this.hasLocks
  }

  async takeOver(onSilence: () => void): Promise<void> {
    const silence = setTimeout(onSilence, 6000)
    // a tab that is just loading hears only a later call
    const asking = setInterval(() => this.say('ask'), 1000)
    this.say('ask')
    this.release = await holdLock(this.name, {})
    clearTimeout(silence)
    clearInterval(asking)
    this.say('taken')
  }

  /** A hidden tab leaves the data to one that waits for them; its own calls go on once it is seen again. */
  async enter(): Promise<void> {
    if (!this.hasLocks) return
    while (!this.release) {
      if (this.leaving) await new Promise(() => undefined)
      if (document.hidden && (await isWaitedFor(this.name))) await becomesVisible()
      else if (!(await this.tryLock())) this.restart()
    }
  }

  /**
   * Settles when no other tab has run the app since this one last had the data, else never: this one loads anew then. A tab that was
   * frozen, or stood still with its phone, goes on where it stopped, and what it stores would undo what the other one has stored.
   */
  async untilUpToDate(): Promise<void> {
    // a first start has read nothing yet
    if (!this.release && this.sleeper) await this.hearAll()
    if (this.isOutdated) await new Promise(() => undefined)
  }

  /** Messages come in order: all that were sent while this tab stood still are here before one that is sent now. */
  private async hearAll(): Promise<void> {
    const { channel } = this
    if (!channel || !this.hasLocks) return
    const last = createId(Date.now())
    const sender = new BroadcastChannel(this.name)
    const heard = externallyResolveablePromise()
    const hear = ({ data }: MessageEvent<string>) => {
      if (data === last) heard.resolve()
    }
    channel.addEventListener('message', hear)
    sender.postMessage(last)
    // a browser that loses it must not keep the app from storing anything
    await Promise.race([heard, wait(LONGEST_HEARING_MS)])
    channel.removeEventListener('message', hear)
    sender.close()
  }

  private stepAside(): void {
    this.queue.add(async () => {
      if (!document.hidden || !this.release || !(await isWaitedFor(this.name))) return
      if (await this.sleeper?.sleep()) this.unlock()
    })
  }

  private comeBack(): void {
    this.queue.add(async () => {
      if (!this.release && !(await this.tryLock())) this.restart()
    })
  }

  /** Another tab asked: close everything, then make room. */
  private async leave(): Promise<void> {
    if (this.leaving) return
    this.leaving = true
    await Promise.race([this.closeAll(), wait(4000)])
    await Promise.race([this.sleeper?.sleep(), wait(1000)])
    this.unlock()
    location.reload()
  }

  /** What was opened last is closed first, since it may need the others. */
  private async closeAll(): Promise<void> {
    for (const close of [...this.closers].reverse())
      await close().catch((error: unknown) => console.error('closing failed', error))
  }

  /** If another tab still has the lock, the loaded page says so. */
  private restart(): void {
    this.isOutdated = true
    // a second reload during the one of `leave` can crash the page
    if (this.leaving) return
    this.leaving = true
    location.reload()
  }

  private unlock(): void {
    this.release?.()
    this.release = undefined
  }
}

const waitingLock = (name: string) => `${name}.waiting`

const isWaitedFor = async (name: string): Promise<boolean> => {
  const { held = [] } = await navigator.locks.query()
  return held.some((lock) => lock.name === waitingLock(name))
}

/** Settles with the function that releases the lock, or with nothing when it wasn't available. */
const holdLock = (name: string, options: LockOptions): Promise<(() => void) | undefined> =>
  new Promise((resolve, reject) => {
    navigator.locks
      .request(name, options, (lock) => {
        if (!lock) return resolve(undefined)
        return new Promise<void>((release) => resolve(release))
      })
      .catch(reject)
  })

const becomesVisible = () =>
  new Promise<void>((resolve) => {
    if (!document.hidden) resolve()
    document.addEventListener('visibilitychange', () => resolve(), { once: true })
  })
