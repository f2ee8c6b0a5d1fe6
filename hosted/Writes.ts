import { put } from '../src/platform/firebase/value'
import { type Branch, isBranch, type MaybeValue, valueAt } from '../src/util/treeValue'
import { dict } from '../src/util/value'

/** Either written as a whole, or somewhere below. */
interface Place {
  value?: MaybeValue
  readonly below: Map<string, Place>
}

/** Writes upon a tree, each kept at its place: there may be thousands in one commit, and each read asks what they make of it. */
export class Writes {
  private readonly root: Place = { below: new Map() }

  put(path: string, value: MaybeValue): void {
    const keys = path.split('/')
    let place = this.root
    for (const [depth, key] of keys.entries()) {
      if (place.value !== undefined) {
        place.value = put(place.value, keys.slice(depth), value, new Set())
        return
      }
      const next = place.below.get(key) ?? { below: new Map() }
      place.below.set(key, next)
      place = next
    }
    place.value = value
    place.below.clear()
  }

  /** The value at a path. What was there before is asked for only if something of it is left. */
  over(path: string, before: () => MaybeValue): MaybeValue {
    const keys = path.split('/')
    let place = this.root
    for (const [depth, key] of keys.entries()) {
      if (place.value !== undefined) return valueAt(place.value, keys.slice(depth))
      const next = place.below.get(key)
      if (!next) return before()
      place = next
    }
    return place.value === undefined ? laidOver(before(), place) : place.value
  }

  /** None lies within another. */
  all(): [path: string, value: MaybeValue][] {
    const list = ({ below, value }: Place, path: string): [string, MaybeValue][] =>
      value === undefined
        ? [...below].flatMap(([key, place]) => list(place, path ? `${path}/${key}` : key))
        : [[path, value]]
    return list(this.root, '')
  }
}

function laidOver(value: MaybeValue, { below }: Place): MaybeValue {
  const branch: Branch = Object.assign(dict(), isBranch(value) ? value : {})
  for (const [key, place] of below) {
    const next = place.value === undefined ? laidOver(branch[key] ?? null, place) : place.value
    if (next === null) delete branch[key]
    else branch[key] = next
  }
  if (Object.keys(branch).length) return branch
  // a plain value stays where nothing was written below it
  return isBranch(value) ? null : value
}
