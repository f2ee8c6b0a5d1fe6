import type { Section } from './types'

const hashes = new WeakMap<Section, string>()

/** Names a section among its siblings, so that an unchanged one stays as it is when the page around it changes. */
export function toKey(section: Section, index: number): string {
  if (section.id) return section.id
  const hash = hashes.get(section) ?? fnv1a64Hex(JSON.stringify(section))
  hashes.set(section, hash)
  return `h${hash}-${index}`
}

/** FNV-1a with one step for each UTF-16 code unit, not for each byte. */
export function fnv1a64Hex(text: string): string {
  let state = 0xcbf29ce484222325n
  for (let i = 0; i < text.length; i++)
    state = BigInt.asUintN(64, (state ^ BigInt(text.charCodeAt(i))) * 0x100000001b3n)
  return state.toString(16).padStart(16, '0')
}
