/** Marks are kept this many on each side of the visible part: a calendar has thousands of positions. */
const AROUND = 30

/** Lets the browser itself snap, with its own momentum: thin marks inside the scrolled content tell it where. */
export function watchSnapping(node: HTMLElement, horizontal: boolean, positions: readonly number[] | number): () => void {
  const layer = document.createElement('div')
  layer.setAttribute('aria-hidden', 'true')
  layer.style.cssText = 'position:absolute;top:0;left:0;width:0;height:0;pointer-events:none'
  const place = () => {
    const offset = horizontal ? node.scrollLeft : node.scrollTop
    const near = typeof positions === 'number' ? around(offset / positions).map((at) => at * positions) : nearest(positions, offset)
    layer.replaceChildren(
      ...near.map((at) => {
        const mark = document.createElement('div')
        mark.style.cssText = `position:absolute;width:1px;height:1px;scroll-snap-align:start;${horizontal ? 'left' : 'top'}:${at}px`
        return mark
      }),
    )
  }
  const content = node.firstElementChild ?? node
  content.append(layer)
  node.style.scrollSnapType = horizontal ? 'x mandatory' : 'y mandatory'
  place()
  node.addEventListener('scrollend', place)
  return () => {
    node.removeEventListener('scrollend', place)
    node.style.scrollSnapType = ''
    layer.remove()
  }
}

const around = (middle: number): number[] =>
  Array.from({ length: 2 * AROUND + 1 }, (_, at) => Math.round(middle) - AROUND + at).filter((at) => at >= 0)

function nearest(positions: readonly number[], offset: number): number[] {
  const at = positions.findIndex((position) => position >= offset)
  const middle = at < 0 ? positions.length : at
  return positions.slice(Math.max(0, middle - AROUND), middle + AROUND)
}
