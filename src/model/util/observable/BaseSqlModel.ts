import type { Track } from '~/commons/types'
import type { Query } from '~/model/sqlite/Sqlite'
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
  private _run: Run | undefined

  constructor(dbSync: S) {
    super()
    this.dbSync = dbSync
  }

  protected abstract _toValue(dbSync: S): Promise<T | undefined>

  protected override _firstListenerAdded(): void {
    super._firstListenerAdded()
    this._run = { busy: false, again: false }
    this.dbSync.on(this._handleChange)
    this._handleChange()
  }

  protected override _lastListenerRemoved(): void {
    this.dbSync.off(this._handleChange)
    this._run = undefined
    this._resetValue()
    super._lastListenerRemoved()
  }

  /** Changes that come while a query runs are answered by one more run, however many they are. */
  private readonly _handleChange = (): void => {
    const run = this._run
    if (!run) return
    if (run.busy) run.again = true
    else void this._recompute(run)
  }

  private async _recompute(run: Run): Promise<void> {
    run.busy = true
    do {
      run.again = false
      try {
        const value = await this._toValue(this.dbSync)
        if (run === this._run && value !== undefined) this._emit('value', value)
      } catch (error) {
        if (run === this._run) this._fail(error)
      }
    } while (run.again && run === this._run)
    run.busy = false
  }
}
