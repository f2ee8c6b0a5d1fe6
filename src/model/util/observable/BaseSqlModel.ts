import type { Track } from '~/commons/types'
import type { Query } from '~/model/sqlite/Sqlite'
import type { Lack } from './lack'
import { ModelEmitter } from './ModelEmitter'

/** What a row needs to be decoded. */
export interface TrackJsonRow {
  readonly key: string
  readonly json: string
}

/** A family's local records, as the models that query them see them. */
export interface TrackStore {
  readonly path: string
  readonly q: Query
  /** Null for no row and for a record of no known type: the caller skips it. */
  rowToTrack(row: TrackJsonRow | null | undefined): Track | null
  /** What may be missing on this device. */
  lacks?(): Promise<Lack | undefined>
  on(listener: () => void, context?: unknown): () => void
  off(listener: () => void, context?: unknown): void
}

interface Run {
  busy: boolean
  again: boolean
}

/** The answer of a query, asked again whenever the store changes while somebody listens. */
export abstract class BaseSqlModel<T, S extends TrackStore = TrackStore> extends ModelEmitter<T> {
  readonly dbSync: S
  private run: Run | undefined

  constructor(dbSync: S) {
    super()
    this.dbSync = dbSync
  }

  protected abstract toValue(dbSync: S): Promise<T | undefined>
  protected read(): Promise<T | undefined> {
    return this.toValue(this.dbSync)
  }

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    this.run = { busy: false, again: false }
    this.dbSync.on(this.handleChange)
    this.handleChange()
  }

  protected override lastListenerRemoved(): void {
    this.dbSync.off(this.handleChange)
    this.run = undefined
    this.resetValue()
    super.lastListenerRemoved()
  }

  /** Changes that come while a query runs are answered by one more run, however many they are. */
  private readonly handleChange = (): void => {
    const run = this.run
    if (!run) return
    if (run.busy) run.again = true
    else void this.recompute(run)
  }

  private async recompute(run: Run): Promise<void> {
    run.busy = true
    do {
      run.again = false
      try {
        const value = await this.read()
        if (run === this.run && value !== undefined) this.emit('value', value)
      } catch (error) {
        if (run === this.run) this.fail(error)
      }
    } while (run.again && run === this.run)
    run.busy = false
  }
}
