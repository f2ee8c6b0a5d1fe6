import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { toNode } from '../capture'
import { runAfterInteractions } from '../interactions'
import { AT_ONCE, followRows, MOVING, nextDrawn, type Pace, RESTING, type RowSpan, toEdgez } from './drawnRows'
import type { ScrollViewRef } from './ScrollView'
import { followScroll } from './scrollEvents'

/** A way shorter than this, in points, changes little about the rows that should exist. */
const NOTICED_WAY = 100

/** Follows a `LongList`: which rows to draw, and the room of those `above` and `below` them. */
export function useDrawnRows(keyz: readonly string[], initialCount: number) {
  const scrollView = useRef<ScrollViewRef>(null)
  const rows = useRef<HTMLDivElement>(null)
  const [heightz] = useState(() => new Map<string, number>())
  const [held, setHeld] = useState<{ keyz: typeof keyz; span: RowSpan }>({ keyz, span: { begin: 0, end: 0 } })
  if (held.keyz !== keyz) setHeld({ keyz, span: followRows(held.span, held.keyz, keyz) })
  const { span } = held
  const end = Math.min(Math.max(span.end, initialCount), keyz.length)
  const drawn = { begin: Math.min(span.begin, end), end }

  const step = (pace: Pace) => {
    const node = toNode(scrollView)
    if (heightz.size === 0 || !rows.current || !node?.clientHeight) return
    const sight = { top: node.scrollTop - rows.current.offsetTop, height: node.clientHeight }
    const next = nextDrawn(drawn, toEdgez(keyz, heightz), sight, pace)
    if (next !== drawn) setHeld({ keyz, span: next })
  }
  const isMoving = useRef(false)
  const waiting = useRef<{ cancel(): void }>(null)
  const update = useRef(() => {})
  // also after each drawing, which may call for the next
  useLayoutEffect(() => {
    update.current = () => {
      waiting.current?.cancel()
      step(isMoving.current ? MOVING : AT_ONCE)
      if (!isMoving.current) waiting.current = runAfterInteractions(() => step(RESTING))
    }
    update.current()
    return () => waiting.current?.cancel()
  })

  const [measure] = useState(() => {
    const sizes = new ResizeObserver((entries) => {
      for (const { contentRect, target } of entries) {
        const key = target.getAttribute('data-row')
        // on a covered screen nothing has a size
        if (key && contentRect.width > 0) heightz.set(key, contentRect.height)
      }
      update.current()
    })
    return (node: HTMLElement) => {
      sizes.observe(node)
      return () => sizes.unobserve(node)
    }
  })
  useEffect(() => {
    const node = toNode(scrollView)
    if (!node) return
    let noticed = 0
    const unmeasure = measure(node)
    const unfollow = followScroll(node, () => {
      if (Math.abs(node.scrollTop - noticed) < NOTICED_WAY) return
      noticed = node.scrollTop
      update.current()
    })
    return () => {
      unmeasure()
      unfollow()
    }
  }, [measure])
  const setMoving = (moving: boolean) => () => {
    isMoving.current = moving
    update.current()
  }

  const edgez = toEdgez(keyz, heightz)
  const known = Math.max(end, keyz.findLastIndex((key) => heightz.has(key)) + 1)
  return {
    drawn,
    above: edgez[drawn.begin],
    below: (edgez[known] ?? 0) - (edgez[end] ?? 0),
    hasEnd: known === keyz.length,
    measure,
    rows,
    scrollView: { ref: scrollView, onScrollBeginDrag: setMoving(true), onMomentumScrollEnd: setMoving(false) },
  }
}
