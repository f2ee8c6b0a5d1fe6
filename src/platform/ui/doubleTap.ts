/** Phones count two taps up to about 350 ms apart as one gesture; nobody reads a new screen and answers it sooner. */
const SOON_MILLIS = 400
/** How far a thumb strays between two taps that it means for the same spot. */
const NEAR_POINTS = 32
const PANELS = '[role="dialog"], [role="alertdialog"], [role="menu"], .ui-bar'

interface Tap extends Pressed {
  x: number
  y: number
  at: number
}

interface Pressed {
  control: Element
  /** What it was called before it took the press. */
  name: string | null
  surface: Element
}

/**
 * Drops the second half of a double tap when the first has closed or covered its screen, taken the pressed control away, or
 * turned it from "Start" into "Stop": it would press whatever has come to lie there. A quick press elsewhere, or on a control
 * that has stayed, counts. Started by `UiHost`.
 */
export function watchDoubleTaps(): () => void {
  let last: Tap | undefined
  /** The tap that the present press comes right after, on the same spot. */
  let repeated: Tap | undefined
  let pressed: Pressed | undefined
  let isMouse = false
  let isDropped = false

  const onDown = (event: PointerEvent) => {
    repeated = last && follows(event, last) ? last : undefined
    pressed = event.target instanceof Element ? toPressed(event.target) : undefined
    isMouse = event.pointerType === 'mouse'
    isDropped = false
  }
  // asked at every step of the press: the screen may change while the finger is down
  const onPress = (event: MouseEvent | TouchEvent) => {
    const isTouch = event.type === 'touchstart'
    // keys and screen readers click without a count; a mouse counts its double clicks itself
    if (!isTouch && event.detail < (isMouse ? 2 : 1)) return
    isDropped ||= repeated !== undefined && hasGone(repeated)
    if (!isDropped) return
    event.stopImmediatePropagation()
    // the finger may still scroll
    if (!isTouch) event.preventDefault()
  }
  const onUp = ({ clientX: x, clientY: y, timeStamp: at }: PointerEvent) => {
    if (repeated && hasGone(repeated)) return
    last = pressed && { ...pressed, x, y, at }
  }

  const watching = new AbortController()
  const options = { capture: true, signal: watching.signal }
  window.addEventListener('pointerdown', onDown, options)
  window.addEventListener('pointerup', onUp, options)
  for (const type of ['touchstart', 'mousedown', 'click'] as const) window.addEventListener(type, onPress, options)
  return () => watching.abort()
}

const follows = (event: PointerEvent, tap: Tap): boolean =>
  event.timeStamp - tap.at < SOON_MILLIS && Math.hypot(event.clientX - tap.x, event.clientY - tap.y) < NEAR_POINTS

const hasGone = ({ control, name, surface, x, y }: Tap): boolean =>
  !control.isConnected || control.ariaLabel !== name || !surface.contains(document.elementFromPoint(x, y))

function toPressed(target: Element): Pressed {
  const surface = surfaceOf(target)
  // what stands in a control may be drawn anew while the control stays
  const control = target.closest('[data-touch]') ?? surface
  return { control, name: control.ariaLabel, surface }
}

/** The panel or screen that a control is part of. The navigator doesn't mark its screens: they are known by their size. */
function surfaceOf(control: Element): Element {
  let surface = control
  while (surface.parentElement && !surface.matches(PANELS) && surface.clientHeight < window.innerHeight * 0.7)
    surface = surface.parentElement
  return surface
}
