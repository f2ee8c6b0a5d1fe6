import type { Track } from '~/commons/types'
import { type Lack, lackOf, type ModelEmitter } from '~/model/util/observable'
import { type DaySpan, spreadChunk, type TrackDay, toChunkz } from './dayz'

interface Source {
  trackHistoryChunk(dayIndex: number): ModelEmitter<Track[]>
}
interface State {
  /** By day index. A day stays the same object while its records do, so that its column isn't drawn again. */
  dayz: ReadonlyMap<number, TrackDay>
  error: Error | null
  /** What is missing on this device; a day without records then counts as unread. */
  lack?: Lack
}

/** Chunks that answer within a frame are drawn together. */
const MERGE_MILLIS = 1000 / 60

/** The days of a profile that have been in view, kept up to date. A long history costs nothing until somebody scrolls back. */
export class LoadedDayz {
  private readonly source: Source | undefined
  private readonly followed = new Map<number, { model: ModelEmitter<Track[]>; offz: (() => void)[] }>()
  private readonly dayz = new Map<number, TrackDay>()
  private lack: Lack | undefined
  private state: State = { dayz: new Map(), error: null }
  private listener: (() => void) | undefined
  /** To be read once the first days are drawn. */
  private ahead: number[] = []
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(source: Source | undefined) {
    this.source = source
  }

  /** While the columns move, reading ahead waits: only days that are in view and missing can't. */
  show(span: DaySpan, { isMoving = false } = {}): void {
    const chunkz = toChunkz(span)
    if (isMoving && chunkz.slice(0, -1).every((chunk) => this.followed.has(chunk))) return
    // the list's first report: decoding what lies out of sight would hold up the first week
    if (isMoving && this.followed.size === 0) this.ahead = chunkz.splice(-1)
    this.follow(chunkz)
  }

  readonly getState = (): State => this.state

  /** For one listener; when it leaves, no chunk is followed any longer. */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    return () => {
      this.listener = undefined
      for (const { offz } of this.followed.values()) for (const off of offz) off()
      this.followed.clear()
      this.ahead = []
    }
  }

  readonly retry = (): void => {
    for (const { model } of this.followed.values()) model.retry()
  }

  private follow(chunkz: readonly number[]): void {
    for (const chunk of chunkz) {
      if (!this.source || this.followed.has(chunk)) continue
      const model = this.source.trackHistoryChunk(chunk)
      const offz = [model.onError(() => this.publishSoon()), model.onValue((trackz) => this.take(chunk, trackz))]
      this.followed.set(chunk, { model, offz })
    }
  }

  private take(chunk: number, trackz: readonly Track[]): void {
    this.lack = lackOf(trackz)
    const changed = spreadChunk(chunk, trackz)
      .map((day) => (this.lack && day.trackInfoz?.length === 0 ? { ...day, trackInfoz: null } : day))
      .filter((day) => !hasSameTrackz(day, this.dayz.get(day.dayIndex)))
    for (const day of changed) this.dayz.set(day.dayIndex, day)
    if (changed.length > 0 || this.state.error || this.state.lack !== this.lack) this.publishSoon()
  }

  private publishSoon(): void {
    this.timer ??= setTimeout(() => {
      this.timer = undefined
      const error = [...this.followed.values()].map(({ model }) => model.getError()).find(Boolean) ?? null
      this.state = { dayz: new Map(this.dayz), error, lack: this.lack }
      this.listener?.()
      if (this.ahead.length > 0) setTimeout(() => this.follow(this.ahead.splice(0)), MERGE_MILLIS)
    }, MERGE_MILLIS)
  }
}

const hasSameTrackz = ({ trackInfoz }: TrackDay, known: TrackDay | undefined) =>
  trackInfoz
    ? trackInfoz.length === known?.trackInfoz?.length &&
      trackInfoz.every(({ track }, at) => track === known.trackInfoz?.[at]?.track)
    : known?.trackInfoz === null
