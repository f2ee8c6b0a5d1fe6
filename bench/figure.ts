/** One line of the report: what was measured, beside what bounds it on this machine. */
export interface Figure {
  what: string
  measured: Spread
  unit: 'ms' | 'MB' | 'kB' | '%' | ''
  /** Measured in the same run, since machines differ. */
  beside?: { what: string; value: number }
  /** The target: how many times the value beside it the median may be; without one, the median itself. */
  atMost?: number
}

export interface Spread {
  median: number
  p95?: number
}

export const spread = (values: readonly number[]): Spread => ({
  median: quantile(values, 0.5),
  p95: quantile(values, 0.95),
})
export const median = (values: readonly number[]): number => quantile(values, 0.5)

function quantile(values: readonly number[], part: number): number {
  return [...values].sort((a, b) => a - b)[Math.floor((values.length - 1) * part)] ?? Number.NaN
}

/** How long each run took, in ms. */
export async function time(runs: number, run: (index: number) => unknown): Promise<number[]> {
  const times: number[] = []
  for (let i = 0; i < runs; i++) {
    const begin = performance.now()
    await run(i)
    times.push(performance.now() - begin)
  }
  return times
}

const HEAD = ['', 'median', 'p95', 'beside it', '', 'times', 'target', '']

export function toTable(title: string, figures: readonly Figure[]): string {
  const rows = [[title, ...HEAD.slice(1)], ...figures.map(toRow)]
  const widths = HEAD.map((_, column) => Math.max(...rows.map((row) => row[column]?.length ?? 0)))
  const isText = (column: number) => column === 0 || column === 4 || column === 7
  const toLine = (row: readonly string[]) =>
    row
      .map((cell, column) => (isText(column) ? cell.padEnd(widths[column] ?? 0) : cell.padStart(widths[column] ?? 0)))
      .join('  ')
  return rows.map((row) => toLine(row).trimEnd()).join('\n')
}

function toRow({ what, measured, unit, beside, atMost }: Figure): string[] {
  const times = beside && measured.median / beside.value
  const reached = times ?? measured.median
  return [
    what,
    withUnit(measured.median, unit),
    measured.p95 === undefined ? '' : withUnit(measured.p95, unit),
    beside ? withUnit(beside.value, unit) : '',
    beside?.what ?? '',
    times === undefined ? '' : `${times.toFixed(2)} ×`,
    atMost === undefined ? '' : `≤ ${beside ? `${atMost} ×` : withUnit(atMost, unit)}`,
    atMost === undefined || reached <= atMost ? '' : 'missed',
  ]
}

const withUnit = (value: number, unit: string) =>
  `${value >= 10 || Number.isInteger(value) ? Math.round(value) : value.toPrecision(2)} ${unit}`.trimEnd()
