export const WAY_IN = { duration: 280, easing: 'cubic-bezier(.2, .9, .3, 1)' }
/** Also how a sheet springs back that a finger has pulled down: on its way out it does both, which is smooth only while they take equally long. */
export const WAY_OUT = { duration: 220, easing: 'ease-out' }

let isShown = false
const moving = new WeakMap<Element, Animation>()

/**
 * Has the browser move or fade an element by itself, also while the app is busy: from where it is seen if it is on another way still.
 * Where it stays is for its style to say, which holds whatever becomes of the animation.
 */
export function glide(
  element: HTMLElement,
  property: 'opacity' | 'transform',
  [from, to]: readonly [string, string],
  way: typeof WAY_IN,
): Animation {
  const before = moving.get(element)
  const start = before?.playState === 'running' ? getComputedStyle(element)[property] : from
  before?.cancel()
  const movement = element.animate({ [property]: [start, to] }, isShown ? 0 : way)
  moving.set(element, movement)
  return movement
}

/** For what the browser has shown already, as with its own swipe from the edge: screens that it closes don't move once more. */
export function withoutMotion<T>(change: () => T): T {
  isShown = true
  // the screens are drawn anew right after the event
  setTimeout(() => {
    isShown = false
  })
  return change()
}
