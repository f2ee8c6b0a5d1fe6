/** Where a photo lies behind the square that is cut out of it, and how fingers move it. */
import type { CropOffset } from '~/model/familyModel/familyChildz/avatarz'
import type { Size } from '~/util/size'
import { clamp } from '~/util/value'

/** Points from each edge of the square inwards to the photo's; a photo that covers the square has none above 0. */
export type Insets = { readonly [edge in keyof CropOffset]: number }
/** `dx` and `dy` count to the left and upwards. */
export interface Motion {
  readonly dx: number
  readonly dy: number
  readonly scal: number
}
export interface Touch {
  readonly identifier: string | number
  readonly pageX: number
  readonly pageY: number
}

export const still: Motion = { dx: 0, dy: 0, scal: 1 }

/** In the middle, and just covering the square. */
export function coverInsets({ height, width }: Size, side: number): Insets {
  const beyond = (ratio: number) => (ratio > 1 ? Math.round((side - side * ratio) / 2) : 0)
  const [across, down] = [beyond(width / height), beyond(height / width)]
  return { top: down, right: across, bottom: down, left: across }
}

export const toInsets = (offset: CropOffset, side: number): Insets =>
  mapEdges(offset, (text) => ((Number.parseFloat(text) || 0) / 100) * side)

export const toOffset = (insets: Insets, side: number): CropOffset =>
  mapEdges(insets, (inset) => `${((inset / side) * 100).toFixed(3).replace('-0.000', '0.000')}%` as `${number}%`)

/** The photo grows about its own middle, and none of its edges ever comes inside the square. */
export function moved({ top, right, bottom, left }: Insets, side: number, { dx, dy, scal }: Motion): Insets {
  const [width, height] = [side - left - right, side - top - bottom]
  const zoom = Math.max(scal, side / width, side / height)
  const along = (length: number, shift: number) => {
    const beyond = (side - zoom * length) / 2
    const kept = clamp(shift, beyond, -beyond)
    return [beyond - kept, beyond + kept] as const
  }
  const across = along(width, dx - (left - right) / 2)
  const down = along(height, dy - (top - bottom) / 2)
  return { top: down[0], right: across[1], bottom: down[1], left: across[0] }
}

/** Adds up what the fingers do, limits or not: what went beyond a limit must be undone before the photo moves back. */
export class Gesture {
  motion = still
  /** In the order in which the fingers came down. */
  private last: readonly Touch[] = []

  /** Takes all fingers that are down. */
  sample(touches: readonly Touch[]): void {
    const stayed = this.last.flatMap((from) => {
      const to = touches.find(({ identifier }) => identifier === from.identifier)
      return to ? [{ from, to }] : []
    })
    const added = touches.filter((touch) => !stayed.some(({ to }) => to === touch))
    // copies: the toolkit may use its touches again
    this.last = [...stayed.map(({ to }) => to), ...added].map(({ identifier, pageX, pageY }) => ({
      identifier,
      pageX,
      pageY,
    }))

    const [a, b = a] = stayed
    if (!a || !b) return
    const { dx, dy, scal } = this.motion
    const pan = (axis: 'pageX' | 'pageY') => (a.from[axis] - a.to[axis] + b.from[axis] - b.to[axis]) / 2
    const [before, after] = [distance(a.from, b.from), distance(a.to, b.to)]
    this.motion = {
      dx: dx + pan('pageX'),
      dy: dy + pan('pageY'),
      scal: before && after ? (scal * after) / before : scal,
    }
  }
}

const distance = (a: Touch, b: Touch) => Math.hypot(a.pageX - b.pageX, a.pageY - b.pageY)

const mapEdges = <A, B>(edges: { readonly [edge in keyof CropOffset]: A }, fn: (value: A) => B) => ({
  top: fn(edges.top),
  right: fn(edges.right),
  bottom: fn(edges.bottom),
  left: fn(edges.left),
})
