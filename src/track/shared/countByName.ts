import type { ByName } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import { number } from '~/util/format'
import { compareText } from '~/util/list'
import { dict } from '~/util/value'
import type { SummaryItem } from '../types'

/** Counts one more of each name; the given counts are changed and given back. */
export function countNames(counts: ByName<number> | undefined, names: Iterable<string>): ByName<number> {
  const result = counts ?? dict<number>()
  for (const name of names) result[name] = (result[name] ?? 0) + 1
  return result
}

/** "2 Bath", "1 Story time": a line for each name, in the order of names. */
export const countItemz = (
  counts: ByName<number> | undefined,
  ui: Ui,
  toLabel: (name: string) => string = (name) => name,
): SummaryItem[] =>
  sortedEntries(counts).map(([name, count]) => ({
    label: toLabel(name),
    labelEnd: toLabel(name),
    value: number(count, ui),
  }))

export const sortedEntries = <T>(byName: ByName<T> | undefined): [string, T][] =>
  Object.entries(byName ?? {}).sort(([a], [b]) => compareText(a, b))
