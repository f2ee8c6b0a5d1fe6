/** What a search list shows: its names by section, or those that match what is being typed. */
import { normName } from '~/util/text'

export interface SearchItem {
  /** The name: what is selected and what is shown. */
  readonly key: string
  /** A second line. */
  readonly info?: string
  /** Searching finds the second line too. */
  readonly isMatchInfo?: boolean
}
/** Which characters were found. */
export interface Match {
  readonly at: number
  readonly length: number
}
export interface SearchRow {
  readonly rowKey: string
  readonly name: string
  readonly info?: string
  readonly match?: Match
  /** Offers to add the name. */
  readonly isNew?: boolean
}
export interface SearchSection {
  readonly key: string
  /** Search results have no header. */
  readonly label?: string
  readonly data: readonly SearchRow[]
}

/** At the start, else at the start of a word, else anywhere. */
export function findText(text: string, searchKey: string): Match | undefined {
  const lower = text.toLowerCase()
  const anywhere = lower.indexOf(searchKey)
  if (anywhere < 0) return undefined
  const word = anywhere ? lower.indexOf(` ${searchKey}`) : -1
  return { at: word < 0 ? anywhere : word + 1, length: searchKey.length }
}

const toNames = (items: readonly SearchItem[]) => new Set(items.map(({ key }) => key))

/** Names that differ in capitals or in the width of their gaps only are one. */
const toSearchKey = (text: string | null) => normName(text).toLowerCase()

/** The name that a typed text stands for: a chosen one stays chosen, one that is there isn't added again. Empty without a text. */
export function nameTyped(query: string | null, selected: readonly string[], names: readonly string[]): string {
  const text = normName(query)
  const isSame = (name: string) => toSearchKey(name) === toSearchKey(text)
  return selected.find(isSame) ?? names.find((name) => name === text) ?? names.find(isSame) ?? text
}

export function toSearchSection(
  items: readonly SearchItem[],
  added: readonly string[],
  query: string | null,
): SearchSection {
  const text = normName(query)
  const searchKey = toSearchKey(query)
  const names = toNames(items)
  const all: SearchItem[] = [...added.filter((name) => !names.has(name)).map((key) => ({ key })), ...items]
  const found = all.flatMap(({ info, isMatchInfo, key }): SearchRow[] => {
    const match = findText(key, searchKey)
    const isFound = match || toSearchKey(key) === searchKey || (isMatchInfo && info && findText(info, searchKey))
    return isFound ? [{ rowKey: `match:${key}`, name: key, info, match }] : []
  })
  const isKnown = all.some(({ key }) => toSearchKey(key) === searchKey)
  const create = searchKey && !isKnown ? [{ rowKey: `create:${text}`, name: text, isNew: true }] : []
  return { key: 'search', data: [...create, ...found] }
}

interface Labels {
  readonly labelNew: string
  readonly labelRecent: string
  readonly labelAll: string
}

export function toSearchSections<Item extends SearchItem>(
  items: readonly Item[],
  added: readonly string[],
  matchRecent: ((item: Item) => unknown) | undefined,
  { labelAll, labelNew, labelRecent }: Labels,
): SearchSection[] {
  const names = toNames(items)
  const toRow = (kind: string, { info, key }: SearchItem): SearchRow => ({ rowKey: `${kind}:${key}`, name: key, info })
  const isRecent = (item: Item) => Boolean(matchRecent?.(item))
  const sections = [
    { key: 'new', label: labelNew, data: added.filter((name) => !names.has(name)).map((key) => toRow('new', { key })) },
    { key: 'recent', label: labelRecent, data: items.filter(isRecent).map((item) => toRow('recent', item)) },
    { key: 'all', label: labelAll, data: items.filter((item) => !isRecent(item)).map((item) => toRow('item', item)) },
  ]
  return sections.filter(({ data }) => data.length > 0)
}

/** Names that were selected without being among the items; they stay when they are deselected. The same list when there is no other. */
export function addSelected(
  added: readonly string[],
  selected: readonly string[],
  items: readonly SearchItem[],
): readonly string[] {
  const more = newNames(selected, items).filter((name) => !added.includes(name))
  return more.length ? [...added, ...more].sort((a, b) => a.localeCompare(b)) : added
}

export function newNames(selected: readonly string[], items: readonly SearchItem[]): string[] {
  const names = toNames(items)
  return selected.filter((name) => !names.has(name))
}
