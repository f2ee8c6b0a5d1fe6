import { type ReactNode, useEffect, useRef } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

export interface RefreshControlProps {
  refreshing: boolean
  onRefresh?: () => void
  enabled?: boolean
  /** The first colours the spinner. */
  colors?: readonly string[]
  tintColor?: string
  title?: string
  titleColor?: string
  progressViewOffset?: number
  /** Set by the scroll view that it is given to. */
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Pulled this far, letting go refreshes. */
const TRIGGER = 64

/** Pull to refresh: the `refreshControl` of a scroll view or list, which it then encloses. */
export function RefreshControl({
  refreshing,
  onRefresh,
  enabled = true,
  colors,
  tintColor,
  title,
  titleColor,
  progressViewOffset = 0,
  style,
  children,
}: RefreshControlProps) {
  const frame = useRef<HTMLDivElement>(null)
  const refresh = useRef(onRefresh)
  useEffect(() => {
    refresh.current = onRefresh
  })

  useEffect(() => {
    const node = frame.current
    if (!node || !enabled || refreshing) return
    return watchPull(node, () => refresh.current?.())
  }, [enabled, refreshing])

  const color = tintColor ?? colors?.[0] ?? 'var(--ui-tint)'
  return (
    <View style={[{ flexGrow: 1, flexShrink: 1, overflow: 'hidden' }, style]}>
      <div ref={frame} className="ui-refresh" data-refreshing={refreshing || undefined}>
        <div
          className="ui-refresh-head"
          style={{ top: progressViewOffset, color }}
          aria-hidden={!refreshing}
          role="status"
        >
          <svg className="ui-spinner" width="26" height="26" viewBox="0 0 26 26" aria-hidden="true">
            <circle
              cx="13"
              cy="13"
              r="10"
              fill="none"
              stroke="currentColor"
              strokeWidth="2.6"
              strokeLinecap="round"
              strokeDasharray="46 63"
            />
          </svg>
          {title && <span style={{ color: titleColor ?? color, fontSize: 13 }}>{title}</span>}
        </div>
        {/* the pull for those who use keys or a screen reader: seen only while it has the focus */}
        {enabled && (
          <button type="button" className="ui-refresh-key" onClick={() => refresh.current?.()}>
            Refresh
          </button>
        )}
        <div className="ui-refresh-body">{children}</div>
      </div>
    </View>
  )
}

/** Follows a finger, or the mouse, that pulls down from the top end of the list. */
function watchPull(node: HTMLElement, onRefresh: () => void): () => void {
  let startY: number | null = null
  let pulled = 0
  const scroller = () => node.querySelector('.ui-refresh-body')?.firstElementChild
  const show = (distance: number) => {
    pulled = distance
    node.toggleAttribute('data-pulling', distance > 0)
    if (distance > 0) node.style.setProperty('--ui-pull', `${distance}px`)
    // the style sheet has the place while it refreshes
    else node.style.removeProperty('--ui-pull')
  }
  const start = (y: number) => {
    startY = (scroller()?.scrollTop ?? 0) <= 0 ? y : null
  }
  const move = (y: number, event: Event) => {
    if (startY === null) return
    const way = y - startY
    if (way <= 0 && pulled === 0) {
      // the first move goes up: this is scrolling, and stays so
      if (way < -4) startY = null
      return
    }
    if (way < 8 && pulled === 0) return
    // the row under the finger is pulled, not pressed
    if (pulled === 0) for (const each of node.querySelectorAll('[data-pressed]')) each.removeAttribute('data-pressed')
    // it gets heavier the further it goes, as on a phone
    show(Math.max(0, 110 * (1 - Math.exp(-way / 130))))
    if (event.cancelable) event.preventDefault()
  }
  const end = () => {
    if (startY === null) return
    startY = null
    const enough = pulled >= TRIGGER
    show(0)
    if (enough) onRefresh()
  }
  const onTouchStart = (event: TouchEvent) => event.touches.length === 1 && start(event.touches[0]?.clientY ?? 0)
  const onTouchMove = (event: TouchEvent) => move(event.touches[0]?.clientY ?? 0, event)
  const onMouseDown = (event: PointerEvent) =>
    event.pointerType === 'mouse' && event.button === 0 && start(event.clientY)
  const onMouseMove = (event: PointerEvent) => event.pointerType === 'mouse' && move(event.clientY, event)
  const onMouseUp = (event: PointerEvent) => event.pointerType === 'mouse' && end()

  node.addEventListener('touchstart', onTouchStart, { passive: true })
  // not passive: the pull must be able to hold back the scrolling
  node.addEventListener('touchmove', onTouchMove, { passive: false })
  node.addEventListener('touchend', end)
  node.addEventListener('touchcancel', end)
  node.addEventListener('pointerdown', onMouseDown)
  window.addEventListener('pointermove', onMouseMove)
  window.addEventListener('pointerup', onMouseUp)
  return () => {
    show(0)
    node.removeEventListener('touchstart', onTouchStart)
    node.removeEventListener('touchmove', onTouchMove)
    node.removeEventListener('touchend', end)
    node.removeEventListener('touchcancel', end)
    node.removeEventListener('pointerdown', onMouseDown)
    window.removeEventListener('pointermove', onMouseMove)
    window.removeEventListener('pointerup', onMouseUp)
  }
}
