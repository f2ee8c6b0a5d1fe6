/** Draws all pills of a day as the background of one box: a week has two hundred, and an element for each would slow a swipe down. */
import { percent } from './night'

export interface Stripe {
  /** Shares of the height, from the top. */
  from: number
  to: number
  color: string
  /** The colour of a thin line along its upper edge (`above`) or its lower one (`below`). */
  above?: string
  below?: string
}

/** Graphics chips blur the edges of a gradient that has more than 128 stops, and a stripe takes up to eight. */
const PER_GRADIENT = 12

/** A `backgroundImage` in which later stripes lie over earlier ones. */
export function toStripesImage(stripez: readonly Stripe[]): string {
  const layerz: Stripe[][] = []
  for (const stripe of stripez) {
    // the stops of a gradient can't go back up
    const lowest = layerz.findLastIndex((layer) => layer.some(({ to }) => to > stripe.from)) + 1
    const layer = layerz.slice(lowest).find(({ length }) => length < PER_GRADIENT)
    if (layer) layer.push(stripe)
    else layerz.push([stripe])
  }
  return layerz
    .map((layer) => `linear-gradient(${layer.map(toStops).join()},transparent 0)`)
    .reverse()
    .join()
}

/** A stop at 0 stands where the one before it does, which makes the edge sharp. */
function toStops({ from, to, color, above, below }: Stripe): string {
  const [top, bottom] = [percent(from), percent(to)]
  const head = above ? `${above} 0 calc(${top} + 1px),` : ''
  const rest = below ? `calc(${bottom} - 1px),${below} 0 ${bottom}` : bottom
  return `transparent 0 ${top},${head}${color} 0 ${rest}`
}
