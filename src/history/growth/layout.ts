/** Where the parts of a chart lie, in points from the top left of its drawing. */

import type { Size } from '~/util/size'
import { plot } from './axis'
import type { Chart } from './chart'

export interface Spot {
  x: number
  y: number
}

export type Layout = ReturnType<typeof toLayout>

/** `labelHeight` is how close two labels of curves may come. */
export function toLayout(chart: Chart, { height, width }: Size, labelHeight: number) {
  const toX = (day: number) => plot(day, chart.ageAxis, width)
  const toY = (value: number) => height - plot(value, chart.valueAxis, height)
  const curvez = chart.curvez.map(({ percent, valuez }) => ({
    percent,
    spotz: oneAColumn(valuez.map((value, day) => ({ x: toX(day + chart.dueDay), y: toY(value) }))),
  }))
  const labelYz = spreadApart(
    curvez.map(({ spotz }) => spotz.at(-1)?.y ?? 0),
    labelHeight,
  )
  return {
    height,
    width,
    curvez: curvez.map(({ percent, spotz }, i) => ({ percent, path: toPath(spotz), labelY: labelYz[i] ?? 0 })),
    markerz: chart.markerz.map((marker) => ({ ...marker, x: toX(marker.day) })),
    dotz: chart.pointz.map(({ day, track, value }) => ({ track, x: toX(day), y: toY(value) })),
    ageTickz: chart.ageAxis.tickz.map(({ label, value }) => ({ label, x: toX(value) })),
    valueTickz: chart.valueAxis.tickz.map(({ label, value }) => ({ label, y: toY(value) })),
  }
}

export const toPath = (spotz: readonly Spot[]): string =>
  spotz.map(({ x, y }, i) => `${i ? 'L' : 'M'}${x.toFixed(2)} ${y.toFixed(2)}`).join(' ')

/** Five years are 1,830 days on 300 points. */
const oneAColumn = (spotz: readonly Spot[]): Spot[] =>
  spotz.filter(({ x }, i) => i === spotz.length - 1 || Math.floor(x) !== Math.floor(spotz[i - 1]?.x ?? -1))

/** The outer curves end closer together than a line of text is high: their labels give way, from the median outwards. Lowest first. */
function spreadApart(yz: readonly number[], gap: number): number[] {
  const middle = Math.floor(yz.length / 2)
  return yz.map((_, i) =>
    i < middle
      ? Math.max(...yz.slice(i, middle + 1).map((y, steps) => y + steps * gap))
      : Math.min(...yz.slice(middle, i + 1).map((y, at) => y - (i - middle - at) * gap)),
  )
}

export function nearest<T extends Spot>(spotz: readonly T[], to: Spot): T | undefined {
  const distance = ({ x, y }: Spot) => Math.hypot(x - to.x, y - to.y)
  return spotz.toSorted((a, b) => distance(a) - distance(b))[0]
}
