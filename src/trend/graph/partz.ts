import type { ColorKey } from '~/ui/palette'
import { range } from '~/util/list'
import type { GraphDay, VariantInfo } from '../sum/types'

/** A piece of a day's column, between two values of the axis. */
export interface Part {
  from: number
  to: number
  colorKey: ColorKey
  halfColorKey?: ColorKey
}

/** The day's variants from the bottom up, the last one lowest; a record that belongs to two of them is in one part only. */
export function toBarPartz({ colorKey, current, variantz }: GraphDay): Part[] {
  const sourcez: readonly VariantInfo[] = variantz.length > 0 ? variantz.toReversed() : [{ colorKey, ...current }]
  let to = 0
  return sourcez.flatMap(({ amountValue, amountValueGraph = amountValue, colorKey, halfColorKey }) => {
    const from = to
    to += amountValueGraph
    return to > from ? [{ from, to, colorKey, halfColorKey }] : []
  })
}

/** The same, one part a record. */
export const toPillPartz = (day: GraphDay): Part[] =>
  toBarPartz(day).flatMap((part) =>
    range(part.to - part.from).map((at) => ({ ...part, from: part.from + at, to: part.from + at + 1 })),
  )
