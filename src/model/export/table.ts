import { isAbsent } from '~/util/maybe'
import type { Cell, Column } from './columnz'

const EXCLUDED_TYPEZ: readonly unknown[] = ['PREGNANCY_APPOINTMENT']

export type Row = readonly Column[]

/** One row an item. Fails on a field that nobody has thought of: leaving it out silently would lose it. */
export function mapRowz<T extends object>(
  itemz: Iterable<T>,
  toRow: (item: T) => Row,
  knownNames: string | readonly string[],
): Row[] {
  const known = new Set(typeof knownNames === 'string' ? knownNames.split(/\s+/) : knownNames)
  const unknown = new Set<string>()
  const rowz: Row[] = []
  for (const item of itemz) {
    if ('trackTypeKey' in item && EXCLUDED_TYPEZ.includes(item.trackTypeKey)) continue
    for (const name of Object.keys(item)) if (!known.has(name)) unknown.add(name)
    rowz.push(toRow(item))
  }
  if (unknown.size > 0) throw new Error(`unknown keys [${[...unknown].sort().join(', ')}]`)
  return rowz
}

/** The header follows from the rows: columns in the order of their first use, those that begin with "_" at the end. */
export function rowzToDataTable(rowz: readonly Row[]): Cell[][] {
  const names = new Set(rowz.flatMap((row) => row.map(([name]) => name)))
  const isTrailing = (name: string) => name.startsWith('_')
  const header = [...[...names].filter((name) => !isTrailing(name)), ...[...names].filter(isTrailing)]
  const places = new Map(header.map((name, i) => [name, i]))
  return [
    header,
    ...rowz.map((row) => {
      const line: Cell[] = []
      for (const [name, value] of row) line[places.get(name) ?? 0] = value
      return Array.from(line)
    }),
  ]
}

export const toCsvLine = (cells: readonly Cell[]): string =>
  cells.map((cell) => (isAbsent(cell) || cell === '' ? '' : `"${toPlainText(cell).replaceAll('"', '""')}"`)).join(',')

/** What a spreadsheet would run as a formula. Amounts are texts, too, and stay numbers. */
const FORMULA = /^(?!-[\d.]+$)[=+\-@\t\r\n＝＋－＠]/

/** Any caregiver may have written it, and a formula can send the whole table away. The apostrophe has it shown as it is. */
const toPlainText = (cell: NonNullable<Cell>): string =>
  typeof cell === 'string' && FORMULA.test(cell) ? `'${cell}` : String(cell)
