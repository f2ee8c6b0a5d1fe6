/** Where the columns of a strip lie. Offsets count from the edge at which the strip begins. */

/** A column's place within its page. */
export interface ItemLayout {
  offset: number
  width: number
  /** The width of the page. */
  total: number
}

/** Positions in a list, both included. */
export interface ColumnRange {
  first: number
  last: number
}

/**
 * Of a column, before anything is known of the room. No less than a real one: the strip would be too short to begin at its last
 * columns.
 */
const UNMEASURED_WIDTH = 500
/** How much of a column must show for it to count as visible. */
const VISIBLE_SHARE = 0.6

export class Columns {
  /** Whole points, so that edges stay sharp, which add up to the width of the page exactly. */
  private readonly page: ItemLayout[]
  private readonly total: number

  constructor(numColumns: number, width: number | undefined) {
    const total = width && width > 0 ? width : numColumns * UNMEASURED_WIDTH
    const edge = (at: number) => (at === numColumns ? total : Math.round((at * total) / numColumns))
    this.total = total
    this.page = Array.from({ length: numColumns }, (_, at) => ({
      offset: edge(at),
      width: edge(at + 1) - edge(at),
      total,
    }))
  }

  layoutOf(index: number): ItemLayout {
    return this.page[index % this.page.length] ?? { offset: 0, width: this.total, total: this.total }
  }

  offsetOf(index: number): number {
    return Math.trunc(index / this.page.length) * this.total + this.layoutOf(index).offset
  }

  /** The offset that shows a column at the beginning (`viewPosition` 0), in the middle (0.5) or at the end (1) of the page. */
  offsetToShow(index: number, viewPosition: number, count: number): number {
    const first = index - Math.round(viewPosition * (this.page.length - 1))
    return this.offsetOf(Math.max(0, Math.min(first, count - this.page.length)))
  }

  visibleAt(offset: number, count: number): ColumnRange {
    const at = (offset * this.page.length) / this.total
    const within = (index: number) => Math.max(0, Math.min(index, count - 1))
    return {
      first: within(Math.ceil(at - (1 - VISIBLE_SHARE))),
      last: within(Math.floor(at + this.page.length - VISIBLE_SHARE)),
    }
  }

  snapOffsets(count: number, wholePages: boolean): number[] {
    const step = wholePages ? this.page.length : 1
    return Array.from({ length: Math.ceil(count / step) }, (_, at) => this.offsetOf(at * step))
  }
}
