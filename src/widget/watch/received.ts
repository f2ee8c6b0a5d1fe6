/** What the watch has sent, read once on arrival: whatever can't be read is absent. */
import { isFiniteNumber } from '~/commons/codec'
import type { VersionInfo } from '~/model/familyModel/read/lastTrack'
import { sortBy } from '~/util/list'
import type { Maybe } from '~/util/maybe'
import { isObject } from '~/util/value'

export interface WatchChange {
  kind: 'updatedTrack' | 'deletedTrack'
  trackKey: string
  childKey: string | undefined
  /** Rises with every change that this watch makes. */
  version: number | undefined
  /** By the watch's clock. */
  changeDt: Date | undefined
  /** In watch form. */
  track: unknown
  /** As it came, for the log. */
  entry: unknown
}

export interface Received {
  deviceKey: string | null
  /** Those of `model`, `name` and `osVersion` that the watch has told. */
  deviceFacts: Record<string, string>
  lastOpenDt: number | null
  /** In the order in which they were made. */
  changez: readonly WatchChange[]
}

export function toReceived(context: Maybe<Record<string, unknown>>): Received {
  const { device, updatedTrackz, deletedTrackz, lastOpenDt } = context ?? {}
  const { id, model, name, osVersion } = fieldsOf(device)
  const facts = Object.entries({ model, name, osVersion }).flatMap(([fact, value]) =>
    text(value) ? [[fact, String(value)] as const] : [],
  )
  const changez = [...toChangez('updatedTrack', updatedTrackz), ...toChangez('deletedTrack', deletedTrackz)]
  return {
    deviceKey: text(id) ?? null,
    deviceFacts: Object.fromEntries(facts),
    lastOpenDt: number(lastOpenDt) ?? null,
    changez: sortBy(changez, (change) => change.version ?? 0),
  }
}

/** Each watch has its own count: what was applied of another says nothing. */
export const versionOf = (deviceKey: string | null, applied: Maybe<VersionInfo>): number | undefined =>
  applied?.deviceKey === deviceKey ? applied.version : undefined

const toChangez = (kind: WatchChange['kind'], entryz: unknown): WatchChange[] =>
  Object.entries(fieldsOf(entryz)).map(([trackKey, entry]) => {
    const { childKey, deleteDt, track, updateDt, version } = fieldsOf(entry)
    const changeDt = new Date(number(kind === 'updatedTrack' ? updateDt : deleteDt) ?? Number.NaN)
    return {
      kind,
      trackKey,
      childKey: text(childKey),
      version: number(version),
      changeDt: Number.isNaN(changeDt.getTime()) ? undefined : changeDt,
      track,
      entry,
    }
  })

const fieldsOf = (value: unknown): Record<string, unknown> => (isObject(value) ? value : {})
const text = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined)
const number = (value: unknown) => (isFiniteNumber(value) ? value : undefined)
