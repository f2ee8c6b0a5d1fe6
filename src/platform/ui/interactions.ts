const running = new Set<object>()
let lastScroll = Number.NEGATIVE_INFINITY
let touching = false
const REST_MILLIS = 100

/**
 * Runs once scrolling, touches and the transitions that were announced have ended, so that heavy work doesn't make them stutter. A
 * thumb that goes down a list rests for some 100 ms between two strokes: what can wait longer than that names a longer rest.
 */
export function runAfterInteractions(fn: () => void, restMillis = REST_MILLIS): { cancel(): void } {
  let timer: ReturnType<typeof setTimeout> | undefined
  const check = () => {
    if (running.size === 0 && !touching && performance.now() - lastScroll > restMillis) fn()
    else timer = setTimeout(check, 50)
  }
  timer = setTimeout(check, 0)
  return { cancel: () => clearTimeout(timer) }
}

/** Runs once what was just drawn can be seen; the result cancels it. */
export function afterPaint(fn: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  // a frame's callback runs before it is painted
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(fn)
  })
  return () => {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
  }
}

/** Announces an animation; the result ends it. */
export function beginInteraction(): () => void {
  const handle = {}
  running.add(handle)
  return () => {
    running.delete(handle)
  }
}

const onScroll = () => {
  lastScroll = performance.now()
}
const onDown = () => {
  touching = true
}
const onUp = () => {
  touching = false
}

/** Started by `UiHost`. */
export function watchInteractions(): () => void {
  const passive = { capture: true, passive: true }
  window.addEventListener('scroll', onScroll, passive)
  window.addEventListener('pointerdown', onDown, passive)
  for (const type of ['pointerup', 'pointercancel', 'touchend', 'touchcancel', 'blur'])
    window.addEventListener(type, onUp, passive)
  return () => {
    window.removeEventListener('scroll', onScroll, passive)
    window.removeEventListener('pointerdown', onDown, passive)
    for (const type of ['pointerup', 'pointercancel', 'touchend', 'touchcancel', 'blur'])
      window.removeEventListener(type, onUp, passive)
  }
}
