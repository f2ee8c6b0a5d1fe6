/** Reads what the app has handed out, as a widget or a watch would: without trusting its shape. */
import { isObject } from '~/util/value'

export type Fields = Record<string, unknown>

export interface ShownRecord {
  key: string
  trackTypeKey: string
  beginDt: number
  fields: Fields
}

/** A profile's newest three. A record stands under its type and under its group; the type says more. */
export function lastRecords(lastTrackz: unknown): ShownRecord[] {
  const byKey = new Map<string, ShownRecord>()
  for (const [trackTypeKey, track] of Object.entries(fieldsOf(lastTrackz)).sort(([a], [b]) => a.length - b.length)) {
    const fields = fieldsOf(track)
    const { key, beginDt } = fields
    if (typeof key === 'string' && typeof beginDt === 'number') byKey.set(key, { key, trackTypeKey, beginDt, fields })
  }
  return [...byKey.values()].sort((a, b) => b.beginDt - a.beginDt).slice(0, 3)
}

export const fieldsOf = (value: unknown): Fields => (isObject(value) ? value : {})
export const listOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.map(fieldsOf) : [])

/** Nothing for a text that is no JSON. */
export function parse(text: string | undefined): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return undefined
  }
}
