/**
 * While a view scrolls, React and the toolkit search the whole depth of the screen for a handler of each move: a quarter of
 * every frame on a slow phone. They need only the first one, which ends a press. The others stop at the window, so a listener
 * on such a view hears nothing of them: `followScroll` does.
 */

const listenerz = new WeakMap<EventTarget, Set<() => void>>()
const shared = new WeakSet<EventTarget>()
/** The view whose first move the toolkit has heard. */
let scrolling: EventTarget | null = null

/** Calls with each move of a scroll view, until the result is called. */
export function followScroll(node: HTMLElement, listener: () => void): () => void {
  // the same function is added only once
  for (const [type, handler] of Object.entries(handlers)) addEventListener(type, handler, options)
  const ofNode = listenerz.get(node) ?? new Set()
  listenerz.set(node, ofNode.add(listener))
  return () => void ofNode.delete(listener)
}

/** Lets all moves of a view through to its `onScroll`, until the result is called. */
export function shareScroll(node: HTMLElement): () => void {
  shared.add(node)
  return () => void shared.delete(node)
}

function forget() {
  scrolling = null
}

/** A finger doesn't hover. */
function dropForFinger(event: Event) {
  if ((event as PointerEvent).pointerType === 'touch') event.stopPropagation()
}

const options = { capture: true, passive: true }
const handlers = {
  pointerdown: forget,
  scrollend: forget,
  pointerover: dropForFinger,
  pointerout: dropForFinger,
  gotpointercapture: dropForFinger,
  lostpointercapture: dropForFinger,
  scroll(event: Event) {
    const { target } = event
    const ofNode = target && listenerz.get(target)
    if (!ofNode) return
    for (const listener of ofNode) listener()
    if (target === scrolling && !shared.has(target)) event.stopPropagation()
    scrolling = target
  },
  touchmove(event: Event) {
    // a move that can still be cancelled may be a drag of the app's own
    const isScrolling = !event.cancelable && scrolling instanceof Node && scrolling.contains(event.target as Node)
    if (isScrolling) event.stopPropagation()
  },
}
