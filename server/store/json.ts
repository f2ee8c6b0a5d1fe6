import { createHash } from 'node:crypto'
import { createHashOf, type MaybeValue, type Value } from '../../src/util/treeValue'
import { dict } from '../../src/util/value'

export class InvalidValue extends Error {}
export class TooBig extends Error {}

/** Stands in for what only the server knows while a value is read. */
export interface ServerValues {
  now: number
  /** The number that is at this place below the value now, if there is one. */
  before(place: string[]): number | undefined
}

const MAX_DEPTH = 32
const MAX_KEY_BYTES = 768
const MAX_PATH = 2048
const isTreeKey = (key: string): boolean =>
  key !== '' &&
  // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what a key must not have
  !/[[\].#$/\u0000-\u001f\u007f]/.test(key) &&
  !/\p{Surrogate}/u.test(key) &&
  Buffer.byteLength(key) <= MAX_KEY_BYTES

/** The keys of a path, from the root. */
export function parsePath(path: unknown): string[] {
  if (typeof path !== 'string') throw new InvalidValue('a path must be a text')
  if (path.length > MAX_PATH) throw new InvalidValue('a path is too long')
  const keys = path.split('/').filter(Boolean)
  if (keys.length > MAX_DEPTH || !keys.every(isTreeKey)) throw new InvalidValue(`invalid path '${path.slice(0, 200)}'`)
  return keys
}

/** Takes what a client sent as the tree keeps it: no nulls, no empty objects, server values filled in, priorities dropped. */
export function toValue(raw: unknown, server: ServerValues, place: string[] = []): MaybeValue {
  if (raw === null || raw === undefined) return null
  if (typeof raw === 'string' || typeof raw === 'boolean') return raw
  if (typeof raw === 'number') {
    if (!Number.isFinite(raw)) throw new InvalidValue('a number is too large')
    return raw
  }
  if (typeof raw !== 'object') throw new InvalidValue('not a value')
  if (place.length > MAX_DEPTH) throw new InvalidValue('nested too deeply')
  const entries = Object.entries(raw as Record<string, unknown>)
  if (Object.hasOwn(raw, '.sv')) return serverValue((raw as Record<string, unknown>)['.sv'], server, place)
  if (Object.hasOwn(raw, '.value')) return toValue((raw as Record<string, unknown>)['.value'], server, place)
  const branch = dict<Value>()
  let filled = false
  for (const [key, child] of entries) {
    if (key === '.priority') continue
    if (!isTreeKey(key)) throw new InvalidValue(`invalid key '${key.slice(0, 200)}'`)
    const value = toValue(child, server, [...place, key])
    if (value === null) continue
    branch[key] = value
    filled = true
  }
  return filled ? branch : null
}

function serverValue(name: unknown, server: ServerValues, place: string[]): Value {
  if (name === 'timestamp') return server.now
  const step = typeof name === 'object' && name !== null && 'increment' in name ? name.increment : undefined
  if (typeof step !== 'number' || !Number.isFinite(step)) throw new InvalidValue('unknown server value')
  return (server.before(place) ?? 0) + step
}

export const hashOf = createHashOf((text) => createHash('sha1').update(text).digest('base64'))
