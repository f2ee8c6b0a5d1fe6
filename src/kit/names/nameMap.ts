/** A field's entries by name. Every change makes a new map, in which "constructor" is a name like any other. */
import type { ByName } from '~/commons/types'
import { compareText } from '~/util/list'
import type { Maybe } from '~/util/maybe'
import { dict } from '~/util/value'

/** In the order of display. */
export const namesOf = (map: Maybe<ByName<unknown>>): string[] =>
  Object.entries(map ?? {})
    .flatMap(([name, entry]) => (entry ? [name] : []))
    .sort(compareText)

/** Exactly these names: one that stays keeps its entry, a new one gets an empty entry. */
export function withNames<Entry>(map: Maybe<ByName<Entry>>, names: readonly string[]): ByName<Entry | object> {
  const known = new Map(Object.entries(map ?? {}))
  return dict(names.map((name) => [name, known.get(name) ?? {}]))
}

export const withEntry = <Entry>(map: Maybe<ByName<Entry>>, name: string, entry: Entry): ByName<Entry> =>
  dict([...Object.entries(map ?? {}), [name, entry]])

export const withoutName = <Entry>(map: Maybe<ByName<Entry>>, name: string): ByName<Entry> =>
  dict(Object.entries(map ?? {}).filter(([other]) => other !== name))
