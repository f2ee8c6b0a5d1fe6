/** How reading a model stands. Every model hook gives one, beside the value and its handlers; `Loaded` shows it. */
export interface Read<Values extends object = object> {
  /** No value has come yet; also true while `error` says why not. */
  readonly isLoading: boolean
  /** Why the last read failed. A value that came before stays. */
  readonly error: Error | null
  readonly retry: () => void
  /** The values by name, once all of them are there. */
  readonly loaded: Values | null
  /** This device is still fetching what was recorded before: more may follow. */
  readonly isPartial?: boolean
}

/** What several reads have loaded, in one object. */
export type ValuesOf<Reads> = Reads extends readonly [Read<infer Values>, ...infer Rest]
  ? Values & ValuesOf<Rest>
  : object

/** Several reads as one: loaded when all are, failed when any is. */
export function allOf<const Reads extends readonly Read[]>(...reads: Reads): Read<ValuesOf<Reads>> {
  const isLoading = reads.some(({ isLoading }) => isLoading)
  return {
    isLoading,
    error: reads.find(({ error }) => error)?.error ?? null,
    retry() {
      for (const { error, retry } of reads) if (error) retry()
    },
    loaded: isLoading ? null : Object.assign({}, ...reads.map(({ loaded }) => loaded)),
    isPartial: reads.some(({ isPartial }) => isPartial),
  }
}
