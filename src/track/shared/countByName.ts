import type { ByName, Track } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import { number } from '~/util/format'
import { compareText } from '~/util/list'
import { dict } from '~/util/value'
import type { TrackTypeBase } from '../trackTypeBase'
import type { SummaryItem, TrackTypeSummary } from '../types'

type CountField = Extract<keyof TrackTypeSummary, `${string}CountBy${string}`>

/** Records that are summed up by the names in them: "2 Bath". */
export function CountByName(
  Base: TrackTypeBase['TrackTypeItem'],
  field: CountField,
  toNames: (track: Track) => Iterable<string>,
  toLabel?: (name: string) => string,
): TrackTypeBase['TrackTypeItem'] {
  abstract class CountByNameItem extends Base {
    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      summary[field] = countNames(summary[field], toNames(track))
      return summary
    }
    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      return countItemz(summary?.[field], ui, toLabel)
    }
  }
  return CountByNameItem
}

export const medicineNames = ({ medicinez }: Track): string[] => Object.keys(medicinez ?? {})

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
