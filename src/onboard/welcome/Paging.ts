import { tagEvent } from '~/client/tag'
import { debounce } from '~/util/async'
import { clamp } from '~/util/value'

/** Knows which page of a carousel shows, and counts the pages that somebody stops at. */
export class Paging {
  private readonly count: number
  private readonly onChange: (index: number) => void
  private index = 0
  private readonly report = debounce((value: number) => tagEvent('carousel_onboard', { value }), 350)

  constructor(count: number, onChange: (index: number) => void) {
    this.count = count
    this.onChange = onChange
  }

  /** By a finger, or on the way to a pressed dot. */
  scrolled(offset: number, width: number): void {
    if (!width) return
    const index = clamp(Math.round(offset / width), 0, this.count - 1)
    if (index === this.index) return
    this.report(index)
    this.jump(index)
  }

  /** Not by the user, so it isn't counted: the scroll event that follows finds nothing new. */
  jump(index: number): void {
    if (index === this.index) return
    this.index = index
    this.onChange(index)
  }
}
