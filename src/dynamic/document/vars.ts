/** A page's variables in texts and conditions. Only its own count: "constructor" is a name like any other. */
import { named } from '~/client/log'
import { isObject, isString } from '~/util/value'
import type { Fields } from './types'

/**
 * Missing variables are reported here, since the reader would otherwise see just a gap in the
 * text.
 */
const log = named('dynamic/vars')

/**
 * An absent or empty condition matches. Comparison is strict: with { n: 1 } as variables, { n: '1'
 * } doesn't match.
 */
export const matchesVars = (condition: Fields | undefined, vars: Fields): boolean =>
  Object.entries(condition ?? {}).every(([name, value]) => Object.hasOwn(vars, name) && vars[name] === value)

/**
 * A dotted name is looked up whole: "a.b" is one key, not a path.
 */
export const interpolate = (text: string, vars: Fields): string =>
  text.replace(/\$\{([\w.]+)\}/g, (_, name: string) => {
    // Zero, false and null are printed as text; undefined counts as missing.
    if (Object.hasOwn(vars, name) && vars[name] !== undefined) return String(vars[name])
    log.warn('interpolate: missing var', name, text)
    return ''
  })

export function interpolateDeep(value: unknown, vars: Fields): unknown {
  if (isString(value)) return interpolate(value, vars)
  if (Array.isArray(value)) return value.map((each) => interpolateDeep(each, vars))
  if (!isObject(value)) return value
  return Object.fromEntries(Object.entries(value).map(([name, each]) => [name, interpolateDeep(each, vars)]))
}
