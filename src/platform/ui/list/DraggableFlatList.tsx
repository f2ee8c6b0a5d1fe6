import { type ReactElement, type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { ScrollView } from './ScrollView'

export interface DraggableRow<T> {
  item: T
  index: number
  /** Takes the row up; for the press-in of its handle. */
  move: () => void
  /** Puts it down; letting go anywhere does it too. */
  moveEnd: () => void
  isActive: boolean
}
export interface DraggableFlatListProps<T> {
  data: readonly T[]
  renderItem: (row: DraggableRow<T>) => ReactNode
  onMoveEnd?: (result: { data: T[]; from: number; to: number }) => void
  keyExtractor?: (item: T, index: number) => string
  style?: StyleProp<ViewStyle>
  contentContainerStyle?: StyleProp<ViewStyle>
  ListHeaderComponent?: ReactElement | null
  ListFooterComponent?: ReactElement | null
  scrollEnabled?: boolean
}

interface Drag {
  from: number
  to: number
}

/** A list whose rows change places by dragging, or by Alt and an arrow key on a row that has the focus. */
export function DraggableFlatList<T>({
  data,
  renderItem,
  onMoveEnd,
  keyExtractor = keyOf,
  ListHeaderComponent,
  ListFooterComponent,
  ...props
}: DraggableFlatListProps<T>) {
  const rows = useRef<HTMLDivElement>(null)
  const pointer = useRef({ y: 0, isDown: false })
  const [drag, setDrag] = useState<Drag | null>(null)
  // the new order shows until the owner hands it back, or the row would jump home for a moment
  const [order, setOrder] = useState(data)
  useLayoutEffect(() => setOrder(data), [data])

  const finish = useCallback(
    ({ from, to }: Drag) => {
      setDrag(null)
      const next = order.toSpliced(from, 1)
      next.splice(to, 0, order[from] as T)
      if (from === to) return
      setOrder(next)
      onMoveEnd?.({ data: next, from, to })
    },
    [order, onMoveEnd],
  )
  const latest = useRef({ drag, finish })
  useEffect(() => {
    latest.current = { drag, finish }
  })

  // the place of the finger is known before a row asks to be moved
  useEffect(() => {
    const node = rows.current
    if (!node) return
    const remember = (event: PointerEvent) => {
      pointer.current = { y: event.clientY, isDown: event.type === 'pointerdown' }
    }
    const holdScrolling = (event: TouchEvent) => {
      if (latest.current.drag && event.cancelable) event.preventDefault()
    }
    const watching = new AbortController()
    const { signal } = watching
    for (const type of ['pointerdown', 'pointerup', 'pointercancel'] as const)
      window.addEventListener(type, remember, { capture: true, signal })
    node.addEventListener('touchmove', holdScrolling, { passive: false, signal })
    return () => watching.abort()
  }, [])

  const from = drag?.from
  useEffect(() => {
    if (from === undefined || !rows.current) return
    return followFinger(
      rows.current,
      from,
      pointer.current.y,
      (to) => setDrag({ from, to }),
      () => latest.current.drag && latest.current.finish(latest.current.drag),
    )
  }, [from])

  return (
    <ScrollView {...props}>
      {ListHeaderComponent}
      <div ref={rows} className="ui-drag">
        {order.map((item, index) => (
          // biome-ignore lint/a11y/noStaticElementInteractions: takes the keys of the row's own handle
          <div
            key={keyExtractor(item, index)}
            className="ui-drag-row"
            data-active={index === from || undefined}
            onKeyDown={(event) => {
              const to = index + ({ ArrowUp: -1, ArrowDown: 1 }[event.key] ?? 0)
              if (!event.altKey || to === index || to < 0 || to >= order.length) return
              event.preventDefault()
              finish({ from: index, to })
            }}
          >
            {renderItem({
              item,
              index,
              move: () => pointer.current.isDown && setDrag({ from: index, to: index }),
              // the toolkit ends a press as soon as anything scrolls, as the list does at its edges
              moveEnd: () =>
                !pointer.current.isDown && latest.current.drag && latest.current.finish(latest.current.drag),
              isActive: index === from,
            })}
          </div>
        ))}
      </div>
      {ListFooterComponent}
    </ScrollView>
  )
}

/** Moves the row with the finger and the others out of its way, scrolls near the edges, and gives each new place. */
function followFinger(
  list: HTMLElement,
  from: number,
  startY: number,
  onPlace: (to: number) => void,
  onEnd: () => void,
): () => void {
  const nodes = [...list.children] as HTMLElement[]
  const boxes = nodes.map(({ offsetTop, offsetHeight }) => ({ top: offsetTop, height: offsetHeight }))
  const own = boxes[from]
  const scroller = scrollParent(list)
  const startScroll = scroller?.scrollTop ?? 0
  // the row that is carried down makes the list longer, which would then scroll on for ever
  const maxScroll = scroller ? scroller.scrollHeight - scroller.clientHeight : 0
  let y = startY
  let to = from
  let frame = 0

  const draw = () => {
    if (!own) return
    const shift = y - startY + (scroller?.scrollTop ?? 0) - startScroll
    const middle = own.top + own.height / 2 + shift
    let next = boxes.findIndex(({ top, height }) => middle < top + height)
    if (next < 0) next = boxes.length - 1
    nodes.forEach((node, at) => {
      const aside =
        at === from ? shift : at > from && at <= next ? -own.height : at < from && at >= next ? own.height : 0
      node.style.transform = aside ? `translateY(${aside}px)` : ''
    })
    if (next !== to) {
      to = next
      onPlace(to)
    }
  }
  const scrollAtEdges = () => {
    const box = scroller?.getBoundingClientRect()
    if (scroller && box) {
      const step = y < box.top + 60 ? -6 : y > box.bottom - 60 ? 6 : 0
      if (step) {
        scroller.scrollTop = Math.min(scroller.scrollTop + step, maxScroll)
        draw()
      }
    }
    frame = requestAnimationFrame(scrollAtEdges)
  }
  const onMove = (event: PointerEvent) => {
    y = event.clientY
    draw()
  }
  frame = requestAnimationFrame(scrollAtEdges)
  window.addEventListener('pointermove', onMove)
  window.addEventListener('pointerup', onEnd)
  window.addEventListener('pointercancel', onEnd)
  return () => {
    cancelAnimationFrame(frame)
    window.removeEventListener('pointermove', onMove)
    window.removeEventListener('pointerup', onEnd)
    window.removeEventListener('pointercancel', onEnd)
    for (const node of nodes) node.style.transform = ''
  }
}

function scrollParent(node: HTMLElement): HTMLElement | null {
  for (let each = node.parentElement; each; each = each.parentElement)
    if (/auto|scroll/.test(getComputedStyle(each).overflowY)) return each
  return null
}

function keyOf(item: unknown, index: number): string {
  const { key, id } = Object(item) as { key?: unknown; id?: unknown }
  return String(key ?? id ?? (typeof item === 'string' ? item : index))
}
