import { beginOfDay, isSameDay } from '~/util/date'

export interface DaySection<T> {
  /** Stays the same when records are added, so that the rows below keep their place. */
  key: string
  /** The start of the day. */
  date: Date
  data: T[]
}

/** Keeps the order: a day that comes back after another starts a second section. */
export function toDaySectionz<T extends { beginDt: Date }>(itemz: readonly T[]): DaySection<T>[] {
  const sectionz: DaySection<T>[] = []
  const seen = new Map<number, number>()
  for (const item of itemz) {
    const last = sectionz.at(-1)
    if (last && isSameDay(last.date, item.beginDt)) {
      last.data.push(item)
      continue
    }
    const date = beginOfDay(item.beginDt)
    const count = seen.get(date.getTime()) ?? 0
    seen.set(date.getTime(), count + 1)
    sectionz.push({ data: [item], date, key: `${date.getTime()}.${count}` })
  }
  return sectionz
}

/** How many of the first sections it takes to hold so many rows, headers counted. */
export function sectionsHolding(sectionz: readonly DaySection<unknown>[], rows: number): number {
  let held = 0
  for (const [at, { data }] of sectionz.entries()) {
    held += 1 + data.length
    if (held >= rows) return at + 1
  }
  return sectionz.length
}
