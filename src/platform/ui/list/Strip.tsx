import {
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react'
import { watchScrolling } from './ScrollView'
import { followScroll } from './scrollEvents'
import { CARRY_MILLIS, closest, DRAGGED, watchSnapping } from './snapping'

export interface StripRef {
  scrollTo(offset: number, animated: boolean): void
  /** The offset that it is on its way to; null at rest and under a hand. */
  heading(): number | null
}

interface Props {
  /** Of the content, whose children place themselves. */
  width: number
  /** Begins at the right edge; offsets count from there. */
  inverted?: boolean
  /** Where it may come to rest, in rising order. */
  snapToOffsets: readonly number[]
  onScroll(offset: number): void
  onRest(): void
  accessibilityLabel?: string
  children: ReactNode
  ref?: Ref<StripRef>
}

/**
 * Fills its parent and scrolls sideways by finger, wheel, a drag of the mouse, and the arrow, page, Home and End keys.
 * An inverted one is laid out from the right. The toolkit would mirror it, which turns the wheel and the keys round.
 */
export function Strip({ width, inverted, snapToOffsets, onScroll, onRest, accessibilityLabel, children, ref }: Props) {
  const scroller = useRef<HTMLDivElement>(null)
  const sign = inverted ? -1 : 1
  /** Where it was sent, until it is seen to rest there or a hand takes over: a key pressed meanwhile goes on from there. */
  const goal = useRef<number | null>(null)
  const attempt = useRef({ animated: false, misses: 0 })

  /** Asked for while it was hidden, when nothing can scroll. */
  const owed = useRef<number | null>(null)
  /** Where it has just come to rest. What a change of width leaves of a glide may still throw it off, without another end. */
  const held = useRef<number | null>(null)

  const isAt = (node: HTMLElement, offset: number) => Math.abs(offset - sign * node.scrollLeft) < 1
  const move = (node: HTMLElement, to: number, animated: boolean) => {
    // a long way is jumped but for its last page: all that lies between would be drawn for one frame
    const way = to - sign * node.scrollLeft
    if (animated && Math.abs(way) > 3 * node.clientWidth)
      node.scrollLeft = sign * (to - Math.sign(way) * node.clientWidth)
    node.scrollTo({ left: sign * to, behavior: animated ? 'smooth' : 'instant' })
  }
  const scrollTo = (offset: number, animated: boolean) => {
    const node = scroller.current
    if (!node) return
    held.current = null
    owed.current = node.clientWidth === 0 ? offset : null
    const to = Math.max(0, Math.min(offset, node.scrollWidth - node.clientWidth))
    // a jump needs it, too: what is left of a running glide may be added to it
    if (goal.current !== null || !isAt(node, to)) goal.current = to
    attempt.current = { animated: animated && !isCovered(node), misses: 0 }
    move(node, to, attempt.current.animated)
  }
  const hold = (node: HTMLElement, at: number) => {
    held.current = at
    setTimeout(() => {
      if (held.current !== at) return
      held.current = null
      if (!isAt(node, at)) scrollTo(at, false)
    }, HOLD_MILLIS)
  }
  useImperativeHandle(ref, () => ({ scrollTo, heading: () => owed.current ?? goal.current ?? held.current }))

  const latest = {
    snapToOffsets,
    onEnd() {
      const [node, to] = [scroller.current, goal.current]
      if (!node || (to !== null && isCovered(node))) return
      const { animated, misses } = attempt.current
      if (to !== null && !isAt(node, to) && misses < MOST_MISSES) {
        // the end of an earlier swipe may cut a glide short: it glides once more, and then jumps
        attempt.current = { animated: false, misses: misses + 1 }
        return move(node, to, animated)
      }
      goal.current = null
      if (to !== null && isAt(node, to)) hold(node, to)
      onRest()
    },
    onScroll: (left: number) => onScroll(sign * left),
    onResize: () => owed.current !== null && scrollTo(owed.current, false),
    // a covered tab may stop a glide where it is, and never tell of its end
    onUncover(node: HTMLElement) {
      const to = goal.current ?? closest(snapToOffsets, sign * node.scrollLeft)
      if (!isAt(node, to)) scrollTo(to, false)
    },
    onThrow: (left: number) => scrollTo(closest(snapToOffsets, sign * left), true),
  }
  const handlers = useRef(latest)
  useLayoutEffect(() => {
    handlers.current = latest
  })
  useEffect(() => {
    const node = scroller.current
    if (!node) return
    const observer = new ResizeObserver(() => handlers.current.onResize())
    let wasCovered = false
    const sight = new IntersectionObserver((entries) => {
      const isInSight = entries.at(-1)?.isIntersecting
      if (wasCovered && isInSight) handlers.current.onUncover(node)
      wasCovered = !isInSight
    })
    observer.observe(node)
    sight.observe(node)
    const unfollow = followScroll(node, () => handlers.current.onScroll(node.scrollLeft))
    return () => {
      observer.disconnect()
      sight.disconnect()
      unfollow()
    }
  }, [])
  useEffect(() => (scroller.current ? watchScrolling(scroller.current, handlers) : undefined), [])
  useEffect(() => (scroller.current ? watchMouseDrag(scroller.current, handlers) : undefined), [])
  useEffect(() => {
    const isSteered = () => goal.current !== null
    if (scroller.current) return watchSnapping(scroller.current, true, () => handlers.current.snapToOffsets, isSteered)
  }, [])

  const letGo = () => {
    held.current = null
  }
  const takeOver = () => {
    goal.current = null
    letGo()
  }
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const node = event.currentTarget
    const from = goal.current ?? sign * node.scrollLeft
    const at = snapToOffsets.indexOf(closest(snapToOffsets, from))
    const to = new Map([
      ['ArrowLeft', snapToOffsets[at - sign] ?? from],
      ['ArrowRight', snapToOffsets[at + sign] ?? from],
      ['PageUp', closest(snapToOffsets, from - sign * node.clientWidth)],
      ['PageDown', closest(snapToOffsets, from + sign * node.clientWidth)],
      ['Home', inverted ? width : 0],
      ['End', inverted ? 0 : width],
    ]).get(event.key)
    if (to === undefined || event.altKey || event.metaKey) return
    event.preventDefault()
    // the child that has the focus may be scrolled away and removed, and the next key would go nowhere
    node.focus({ preventScroll: true })
    scrollTo(to, true)
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't scroll
    <div
      ref={scroller}
      className="ui-strip"
      dir={inverted ? 'rtl' : 'ltr'}
      role="group"
      aria-label={accessibilityLabel}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled by keys
      tabIndex={0}
      onKeyDown={onKeyDown}
      onPointerDown={takeOver}
      onWheel={takeOver}
      // the browser scrolls to a child that gets the focus
      onFocus={letGo}
    >
      <div dir="ltr" style={{ width }}>
        {children}
      </div>
    </div>
  )
}

/** A goal may also be out of reach, when the content has shrunk. */
const MOST_MISSES = 3

/** Some frames of a slow phone. */
const HOLD_MILLIS = 300

/** Beneath another tab. Chromium doesn't learn of a new width there, and would glide to a wrong place. */
const isCovered = (node: HTMLElement) => node.checkVisibility?.() === false

/** Less than this is a click by an unsteady hand. */
const DRAG_SLOP = 5

function watchMouseDrag(node: HTMLElement, handlers: { current: { onThrow(left: number): void } }): () => void {
  let held: { x: number; left: number } | null = null
  let last = { at: 0, x: 0, speed: 0 }
  const onDown = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse' || event.button !== 0) return
    held = { x: event.clientX, left: node.scrollLeft }
    last = { at: event.timeStamp, x: event.clientX, speed: 0 }
  }
  const onMove = (event: PointerEvent) => {
    if (event.buttons === 0) held = null
    if (!held || (!node.hasAttribute(DRAGGED) && Math.abs(event.clientX - held.x) < DRAG_SLOP)) return
    // with the pointer captured, the click at the end doesn't reach the child on which the drag began
    node.setPointerCapture(event.pointerId)
    node.toggleAttribute(DRAGGED, true)
    node.scrollLeft = held.left - (event.clientX - held.x)
    const speed = (last.x - event.clientX) / Math.max(event.timeStamp - last.at, 8)
    last = { at: event.timeStamp, x: event.clientX, speed }
  }
  const onUp = (event: PointerEvent) => {
    held = null
    if (!node.hasAttribute(DRAGGED)) return
    node.toggleAttribute(DRAGGED, false)
    handlers.current.onThrow(node.scrollLeft + (event.timeStamp - last.at < 80 ? last.speed * CARRY_MILLIS : 0))
  }
  const listening = new AbortController()
  node.addEventListener('pointerdown', onDown, listening)
  node.addEventListener('pointermove', onMove, listening)
  node.addEventListener('pointerup', onUp, listening)
  node.addEventListener('pointercancel', onUp, listening)
  return () => listening.abort()
}
