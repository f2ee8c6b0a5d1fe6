import type { Page, Pages } from './types'

/** The state of exactly that path, else the one whose pattern fits and is longest. */
export function findState(states: Pages, path: string): Page | undefined {
  if (states.has(path)) return states.get(path)
  const [longest] = [...states.keys()].filter((key) => matches(key, path)).sort((a, b) => b.length - a.length)
  return longest === undefined ? undefined : states.get(longest)
}

/** "*" stands for one segment, "**" for all that are left, at least one. */
function matches(pattern: string, path: string): boolean {
  const [wanted, given] = [pattern.split('/'), path.split('/')]
  for (const [i, segment] of wanted.entries()) {
    if (i >= given.length) return false
    if (segment === '**') return true
    if (segment !== '*' && segment !== given[i]) return false
  }
  return wanted.length === given.length
}
