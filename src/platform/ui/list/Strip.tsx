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
  /** Where a glide is heading: a key pressed meanwhile goes on from there. */
  const goal = useRef<number | null>(null)

  /** Asked for while it was hidden, when nothing can scroll. */
  const owed = useRef<number | null>(null)

  const scrollTo = (offset: number, animated: boolean) => {
    const node = scroller.current
    if (!node) return
    owed.current = node.clientWidth === 0 ? offset : null
    const to = Math.max(0, Math.min(offset, node.scrollWidth - node.clientWidth))
    // what is left of a running glide may be added to a jump, which then needs its second go, too
    goal.current = animated || goal.current !== null ? to : null
    // a long way is jumped but for its last page: all that lies between would be drawn for one frame
    const way = to - sign * node.scrollLeft
    if (animated && Math.abs(way) > 3 * node.clientWidth)
      node.scrollLeft = sign * (to - Math.sign(way) * node.clientWidth)
    node.scrollTo({ left: sign * to, behavior: animated ? 'smooth' : 'instant' })
  }
  useImperativeHandle(ref, () => ({ scrollTo }))

  const latest = {
    snapToOffsets,
    onEnd() {
      const [node, to] = [scroller.current, goal.current]
      // the end of an earlier swipe has cut the glide short: it gets one more go
      if (node && to !== null && Math.abs(to - sign * node.scrollLeft) >= 1) scrollTo(to, true)
      else onRest()
      goal.current = null
    },
    onScroll: (left: number) => onScroll(sign * left),
    onResize: () => owed.current !== null && scrollTo(owed.current, false),
    // a covered tab stops a glide where it is, and never tells of its end
    onUncover(left: number) {
      const to = goal.current ?? closest(snapToOffsets, sign * left)
      if (Math.abs(to - sign * left) >= 1) scrollTo(to, true)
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
      const isCovered = !entries.at(-1)?.isIntersecting
      if (wasCovered && !isCovered) handlers.current.onUncover(node.scrollLeft)
      wasCovered = isCovered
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
  useEffect(
    () => (scroller.current ? watchSnapping(scroller.current, true, () => handlers.current.snapToOffsets) : undefined),
    [],
  )

  const takeOver = () => {
    goal.current = null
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
    >
      <div dir="ltr" style={{ width }}>
        {children}
      </div>
    </div>
  )
}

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
