import { type RefObject, useEffect, useRef } from 'react'
import type { View } from 'react-native'
import { WAY_OUT } from './stack/motion'

/** Far enough to be meant, or a shorter flick. */
const FAR_POINTS = 120
const FLICK = { points: 40, pointsPerMilli: 0.5 }

/** For the panel of a sheet: it follows a finger downwards and springs back; `onSwipe` then closes it, or asks first. */
export function useSwipeDown(onSwipe: (() => unknown) | null | undefined): RefObject<View | null> {
  const panel = useRef<View>(null)
  const handler = useRef(onSwipe)
  useEffect(() => {
    handler.current = onSwipe
  })
  const canSwipe = Boolean(onSwipe)
  useEffect(() => {
    const node: unknown = panel.current
    if (canSwipe && node instanceof HTMLElement) return watchSwipes(node, () => handler.current?.())
  }, [canSwipe])
  return panel
}

function watchSwipes(panel: HTMLElement, onSwipe: () => void): () => void {
  let swipe: { x: number; y: number; at: number; distance?: number } | undefined
  const place = (distance: number) => {
    panel.style.transition = distance ? 'none' : `transform ${WAY_OUT.duration}ms ${WAY_OUT.easing}`
    panel.style.transform = distance ? `translateY(${distance}px)` : ''
  }
  const onStart = ({ target, timeStamp, touches }: TouchEvent) => {
    const finger = touches.length === 1 && isFree(target, panel) ? touches[0] : undefined
    if (swipe?.distance) place(0)
    swipe = finger && { x: finger.clientX, y: finger.clientY, at: timeStamp }
  }
  const onMove = (event: TouchEvent) => {
    const [finger] = event.touches
    if (!swipe || !finger) return
    const down = finger.clientY - swipe.y
    // the first move decides: once the browser scrolls, the touch is no longer ours
    if (swipe.distance === undefined && (!event.cancelable || down <= Math.abs(finger.clientX - swipe.x))) {
      swipe = undefined
      return
    }
    // a thumb that wobbles on a button still presses it
    if (swipe.distance === undefined && down < 10) return
    event.preventDefault()
    swipe.distance = Math.max(0, down)
    place(swipe.distance)
  }
  const onEnd = ({ timeStamp, type }: TouchEvent) => {
    const { at = 0, distance = 0 } = swipe ?? {}
    swipe = undefined
    if (!distance) return
    place(0)
    const isFlick = distance > FLICK.points && distance / (timeStamp - at) > FLICK.pointsPerMilli
    if (type === 'touchend' && (distance > FAR_POINTS || isFlick)) onSwipe()
  }

  const watching = new AbortController()
  const { signal } = watching
  panel.addEventListener('touchstart', onStart, { passive: true, signal })
  panel.addEventListener('touchmove', onMove, { passive: false, signal })
  panel.addEventListener('touchend', onEnd, { signal })
  panel.addEventListener('touchcancel', onEnd, { signal })
  return () => watching.abort()
}

/** Nothing under the finger has a use of its own for a move downwards: a scrolled list, a wheel, a handle, the text in edit. */
function isFree(target: EventTarget | null, panel: HTMLElement): boolean {
  for (let each = target instanceof Element ? target : null; each && each !== panel; each = each.parentElement) {
    const isTaken = each.matches('[role="spinbutton"], [role="slider"], input:focus, textarea:focus')
    if (isTaken || each.scrollTop > 0 || getComputedStyle(each).touchAction === 'none') return false
  }
  return true
}
