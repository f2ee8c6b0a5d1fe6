/** The form in which a watch gets records: plain JSON of the fields that a type lists. */
import { util } from '~/commons/codec'
import type { Track } from '~/commons/types'
import { isAbsent, isPresent } from '~/util/maybe'
import { type Dict, isObject, mapValues } from '~/util/value'

const kindz = {
  /** As it is. */
  plain: { to: (value: unknown) => value, from: (value: unknown) => value },
  dt: { to: (value: unknown) => util.dt.toDbObj(value as Date), from: util.dt.fromDbObj },
  dec: { to: (value: unknown) => value && String(value), from: util.decimal.fromDbObj },
  obj: { to: copy, from: copy },
  /** A set, or a map by name; sets become lists. */
  objKeyz: { to: setsToLists, from: listsToSets },
}

export type WatchKind = keyof typeof kindz
export type WatchFields = { [F in keyof Track]?: WatchKind }
export type WatchObj = Dict<unknown>

/** Handed to `watchConfig`, so that a type writes `endDt: spec.dt`. */
export const watchFieldSpec = { plain: 'plain', dt: 'dt', dec: 'dec', obj: 'obj', objKeyz: 'objKeyz' } as const
export type WatchFieldSpec = typeof watchFieldSpec

export const toWatchObj = (fields: WatchFields, track: Partial<Track>): WatchObj => convert(fields, 'to', track)
export const fromWatchObj = (fields: WatchFields, watchObj: WatchObj): Partial<Track> =>
  convert(fields, 'from', watchObj)

function convert(fields: WatchFields, direction: 'to' | 'from', source: object): Dict<unknown> {
  const values = source as Dict<unknown>
  const result: Dict<unknown> = {}
  for (const [field, kind] of Object.entries(fields)) {
    const value = values[field]
    const converted = isAbsent(value) ? undefined : kindz[kind][direction](value)
    if (isPresent(converted)) result[field] = converted
  }
  return result
}

function copy(value: unknown): unknown {
  return isObject(value) ? { ...value } : undefined
}

function setsToLists(value: unknown): unknown {
  if (value instanceof Set) return [...value]
  return isObject(value) ? mapValues(value, setsToLists) : value
}

function listsToSets(value: unknown): unknown {
  if (Array.isArray(value)) return new Set(value)
  return isObject(value) ? mapValues(value, listsToSets) : value
}
