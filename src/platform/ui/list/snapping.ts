import { followScroll } from './scrollEvents'

/** How far a flick carries on, in milliseconds of its speed. */
export const CARRY_MILLIS = 160
/** The attribute of a view that the mouse holds. */
export const DRAGGED = 'data-dragged'

/**
 * Lets a scroll view come to rest only at given places. The browser's own snapping isn't used: in a mirrored list, as every inverted one is,
 * it throws a flick back to where it came from. The places are asked for each time: they change with the width, also during a glide.
 */
export function watchSnapping(
  node: HTMLElement,
  horizontal: boolean,
  placesNow: () => readonly number[] | number,
  /** Somebody else is bringing it to a place. */
  isSteered = () => false,
): () => void {
  // a view that begins at its right edge counts its offsets downwards from 0
  const sign = node.dir === 'rtl' ? -1 : 1
  let touching = false
  let last = { at: 0, offset: 0 }
  let speed = 0
  const offset = () => (horizontal ? sign * node.scrollLeft : node.scrollTop)
  const end = () => (horizontal ? node.scrollWidth - node.clientWidth : node.scrollHeight - node.clientHeight)
  const nearest = (to: number) => {
    const places = placesNow()
    const place = typeof places === 'number' ? Math.round(to / places) * places : closest(places, to)
    return Math.min(Math.max(0, place), end())
  }
  /** How far it is to the place where a throw of this length ends. */
  const wayLeft = (thrown: number) => nearest(offset() + thrown) - offset()

  // the toolkit puts its own `scrollTo` on the element
  const glide = (thrown: number) =>
    node.scrollBy({ [horizontal ? 'left' : 'top']: sign * wayLeft(thrown), behavior: 'smooth' })
  const onStart = () => {
    touching = true
    speed = 0
    last = { at: performance.now(), offset: offset() }
  }
  const onScroll = () => {
    if (!touching) return
    const now = { at: performance.now(), offset: offset() }
    if (now.at > last.at) speed = (now.offset - last.offset) / (now.at - last.at)
    last = now
  }
  const onRelease = (event: TouchEvent) => {
    if (event.touches.length > 0) return
    touching = false
    // a finger that rested before it let go doesn't throw
    const thrown = performance.now() - last.at < 80 ? speed * CARRY_MILLIS : 0
    if (Math.abs(wayLeft(thrown)) > 1) glide(thrown)
  }
  const onRest = (event: Event) => {
    if (event.target !== node) return
    const held = touching || node.hasAttribute(DRAGGED)
    if (!held && (isSteered() || Math.abs(wayLeft(0)) <= 1)) return
    // between two places it isn't at rest yet, and nobody is told so
    event.stopImmediatePropagation()
    if (!held) glide(0)
  }

  node.addEventListener('touchstart', onStart, { passive: true })
  const unfollow = followScroll(node, onScroll)
  node.addEventListener('touchend', onRelease)
  node.addEventListener('touchcancel', onRelease)
  node.addEventListener('scrollend', onRest, true)
  return () => {
    node.removeEventListener('touchstart', onStart)
    unfollow()
    node.removeEventListener('touchend', onRelease)
    node.removeEventListener('touchcancel', onRelease)
    node.removeEventListener('scrollend', onRest, true)
  }
}

/** Places are in rising order, and a calendar has thousands of them. */
export function closest(places: readonly number[], to: number): number {
  let low = 0
  let high = places.length - 1
  while (low < high) {
    const middle = (low + high) >> 1
    if ((places[middle] ?? 0) < to) low = middle + 1
    else high = middle
  }
  const above = places[low] ?? 0
  const below = places[low - 1] ?? above
  return to - below < above - to ? below : above
}
