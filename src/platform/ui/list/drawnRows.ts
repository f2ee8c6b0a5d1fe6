/** Which rows of a long list exist. Any drawing costs a slow phone a frame, so as much as can be is done while the list rests. */

/** Positions in a list, without `end`. */
export interface RowSpan {
  begin: number
  end: number
}
/** The part of the rows that is in sight, in points from the top of the first. */
export interface Sight {
  top: number
  height: number
}

/** In screens: how far below the sight rows are wanted, and how many are added at a time. */
export interface Pace {
  reach: number
  step: number
}
/** What is in sight can't wait. */
export const AT_ONCE: Pace = { reach: 0, step: 0 }
/** Seldom, then: the browser goes on scrolling meanwhile, and goes through all rows again however few are added. */
export const MOVING: Pace = { reach: 1.5, step: 2 }
/** In steps that a press needn't wait for. */
export const RESTING: Pace = { reach: 6, step: 0.4 }
/** How much more stays on the other side when rows are added. Each that exists makes every frame of a scroll dearer. */
const SPARE = 0.5

/** Of a row, before any is measured. */
const UNMEASURED_HEIGHT = 80

/** Where each row begins, and the last one ends. One that was never drawn counts as the average of the others. */
export function toEdgez(keyz: readonly string[], heightz: ReadonlyMap<string, number>): number[] {
  let sum = 0
  for (const height of heightz.values()) sum += height
  const average = sum / heightz.size || UNMEASURED_HEIGHT
  const edgez = [0]
  for (const [at, key] of keyz.entries()) edgez.push((edgez[at] ?? 0) + (heightz.get(key) ?? average))
  return edgez
}

/** Where the rows of `span` stand once others have come or gone above them. The browser holds the place only by rows that stay. */
export function followRows(span: RowSpan, before: readonly string[], after: readonly string[]): RowSpan {
  for (const key of before.slice(span.begin, span.end)) {
    const begin = after.indexOf(key)
    if (begin >= 0) return { begin, end: begin + span.end - span.begin }
  }
  return span
}

/** One step from what is drawn towards what is wanted; `drawn` itself while nothing is missing. */
export function nextDrawn(drawn: RowSpan, edgez: readonly number[], { top, height }: Sight, pace: Pace): RowSpan {
  const count = edgez.length - 1
  const rowAt = (offset: number) =>
    Math.max(
      0,
      Math.min(
        count - 1,
        edgez.findLastIndex((edge) => edge <= offset),
      ),
    )
  const near = (up: number, down: number): RowSpan => ({
    begin: rowAt(top - up * height),
    end: Math.min(count, rowAt(top + height + down * height) + 1),
  })
  const [above, below] = [Math.min(MOVING.reach, pace.reach), pace.reach]
  const [seen, wanted, kept] = [near(0, 0), near(above, below), near(above + SPARE, below + SPARE)]
  const [lacksAbove, lacksBelow] = [wanted.begin < drawn.begin, wanted.end > drawn.end]
  if (!lacksAbove && !lacksBelow) return drawn
  // after a jump, what lies between isn't drawn
  if (seen.end < drawn.begin || seen.begin > drawn.end) return seen

  const step = pace.step * height
  const stepUp = Math.min(seen.begin, rowAt((edgez[drawn.begin] ?? 0) - step))
  const stepDown = Math.max(seen.end, rowAt((edgez[drawn.end] ?? 0) + step) + 1)
  return {
    begin: lacksAbove ? stepUp : Math.max(drawn.begin, kept.begin),
    end: lacksBelow ? stepDown : Math.min(drawn.end, kept.end),
  }
}
