import type { SqlStatement, SqlValue } from '~/platform'
import { assert } from '~/util/assert'
import { isAbsent } from '~/util/maybe'

/** What may stand between the parts of a template. Everything but a fragment is bound, never part of the text. */
export type SqlParam = SqlValue | boolean | undefined | SqlFragment | readonly (SqlValue | boolean | undefined)[]

// known by identity and not by shape: a record that somebody sent as JSON can never pass for SQL
const madeHere = new WeakSet<object>()

/** A piece of SQL with its bound values; only the templates of this module make one. */
export class SqlFragment implements SqlStatement {
  readonly sql: string
  readonly params: readonly SqlValue[]

  constructor(sql: string, params: readonly SqlValue[]) {
    this.sql = sql
    this.params = params
  }

  toString(): string {
    return this.sql
  }
}

/** `` stmt`select * from trackz where key in ${keys}` ``: a list becomes a list of parameters, a fragment its text. */
export function stmt(strings: TemplateStringsArray, ...values: readonly SqlParam[]): SqlFragment {
  const params: SqlValue[] = []
  let sql = strings[0] ?? ''
  values.forEach((value, i) => {
    sql += bind(value, params) + (strings[i + 1] ?? '')
  })
  return make(sql, params)
}

/** The values clause of a multi-row insert: `` stmt`insert into t (a, b) ${valuesNonEmpty(rows)}` ``. */
export function valuesNonEmpty(rows: readonly (readonly (SqlValue | boolean | undefined)[])[]): SqlFragment {
  assert(rows.length > 0, 'valuesNonEmpty needs a row')
  const params: SqlValue[] = []
  const groups = rows.map((row) => list(row, params))
  return make(`values ${groups.join(', ')}`, params)
}

function make(sql: string, params: readonly SqlValue[]): SqlFragment {
  const fragment = new SqlFragment(sql, params)
  madeHere.add(fragment)
  return fragment
}

function bind(value: SqlParam, params: SqlValue[]): string {
  if (Array.isArray(value)) return list(value, params)
  if (typeof value === 'object' && value !== null && madeHere.has(value)) {
    const fragment = value as SqlFragment
    for (const param of fragment.params) params.push(param)
    return fragment.sql
  }
  params.push(toSqlValue(value))
  return '?'
}

/** An empty list matches nothing, so `not in` holds for every row. */
function list(values: readonly unknown[], params: SqlValue[]): string {
  for (const value of values) params.push(toSqlValue(value))
  return `(${values.map(() => '?').join(', ')})`
}

function toSqlValue(value: unknown): SqlValue {
  if (isAbsent(value)) return null
  if (typeof value === 'boolean') return value ? 1 : 0
  if (typeof value === 'string' || typeof value === 'number' || value instanceof Uint8Array) return value
  throw new TypeError(`can't bind a value of type ${typeof value}`)
}
