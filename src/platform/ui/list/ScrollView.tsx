/*
 * Wraps the toolkit's scroll view and works on the DOM node beneath it. `setRef` keeps that node,
 * and effects that run after mounting hang listeners on it: `watchScrolling` for the begin and end
 * of a scroll, `shareScroll` for `onScroll`, `watchSnapping` for the places of rest. The begin and
 * end handlers go through a second ref, so new ones take effect without listening afresh. A
 * `refreshControl` isn't handed to the toolkit but put around the view.
 */
import { cloneElement, isValidElement, type ReactElement, type Ref, useCallback, useEffect, useRef } from 'react'
import {
  type ScrollViewProps as BaseProps,
  ScrollView as BaseScrollView,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  StyleSheet,
  type ViewStyle,
} from 'react-native'
import { AVOID } from '../viewport'
import type { RefreshControlProps } from './RefreshControl'
import { followScroll, shareScroll } from './scrollEvents'
import { watchSnapping } from './snapping'

export type ScrollViewRef = BaseScrollView
export interface ScrollViewProps extends BaseProps {
  ref?: Ref<ScrollViewRef>
}

type ScrollHandler = (event: NativeSyntheticEvent<NativeScrollEvent>) => void

/** Scrolls, says when it came to rest (`onMomentumScrollEnd`), snaps (`snapToOffsets`, `snapToInterval`) and can be pulled to refresh. */
export function ScrollView({
  ref,
  refreshControl,
  style,
  onScrollBeginDrag,
  onScrollEndDrag,
  onMomentumScrollEnd,
  ...props
}: ScrollViewProps) {
  const { horizontal, snapToOffsets, snapToInterval, contentOffset } = props
  const node = useRef<HTMLElement | null>(null)
  const handlers = useRef<{ onBegin?: ScrollHandler; onEnd?: ScrollHandler }>({})
  // Without dependencies, so it runs after every render: `watchScrolling` is attached once and
  // would otherwise go on calling the handlers of the first render.
  useEffect(() => {
    handlers.current = {
      onBegin: onScrollBeginDrag,
      // Both are told at the same moment, when the scroll has ended and not when the finger lifts;
      // the end of the drag comes first.
      onEnd: (event) => {
        onScrollEndDrag?.(event)
        onMomentumScrollEnd?.(event)
      },
    }
  })

  const setRef = useCallback(
    (view: ScrollViewRef | null) => {
      node.current = (view?.getScrollableNode() as HTMLElement | undefined) ?? null
      if (typeof ref === 'function') return ref(view)
      if (ref) ref.current = view
    },
    [ref],
  )

  useEffect(() => (node.current ? watchScrolling(node.current, handlers) : undefined), [])
  const hasOnScroll = Boolean(props.onScroll)
  // Needed only with `onScroll`: unless the view is shared, the moves after the first are stopped
  // at the window and the handler wouldn't hear them.
  useEffect(() => (node.current && hasOnScroll ? shareScroll(node.current) : undefined), [hasOnScroll])
  useEffect(() => {
    if (node.current && (snapToOffsets?.length || snapToInterval))
      return watchSnapping(node.current, Boolean(horizontal), () => snapToOffsets ?? snapToInterval ?? 0)
  }, [horizontal, snapToOffsets, snapToInterval])
  // biome-ignore lint/correctness/useExhaustiveDependencies: where it starts, not where it must stay
  useEffect(() => {
    if (contentOffset && node.current)
      Object.assign(node.current, { scrollLeft: contentOffset.x, scrollTop: contentOffset.y })
  }, [])

  const pull = isValidElement<RefreshControlProps>(refreshControl) ? refreshControl : null
  const view = (
    <BaseScrollView
      {...props}
      ref={setRef}
      style={pull ? ({ flex: 1, overscrollBehavior: 'contain' } as ViewStyle) : style}
    />
  )
  // With a pull, the control is the outer box and takes the caller's `style`, while the scroll
  // view just fills it.
  return pull
    ? cloneElement(pull as ReactElement<RefreshControlProps>, { style: StyleSheet.flatten(style) }, view)
    : view
}

/** Browsers tell the end of a scroll, or it is taken as the moment when nothing moved for a while. */
export function watchScrolling(
  node: HTMLElement,
  handlers: { current: { onBegin?: ScrollHandler; onEnd?: ScrollHandler } },
): () => void {
  const native = 'onscrollend' in window
  let timer: ReturnType<typeof setTimeout> | undefined
  let moving = false
  const onScroll = () => {
    if (!moving) {
      moving = true
      handlers.current.onBegin?.(toScrollEvent(node))
    }
    // Each move puts the end off: with moves at 0, 100 and 200 ms, it comes at 350. Dispatched as
    // an event on the node, it also passes the window listeners of `followScroll`, which then
    // forget the scrolling view.
    clearTimeout(timer)
    if (!native) timer = setTimeout(() => node.dispatchEvent(new Event('scrollend')), 150)
  }
  const onEnd = (event: Event) => {
    // The end of a scroller nested inside doesn't count, nor does a second end without a move in
    // between.
    if (event.target !== node || !moving) return
    moving = false
    handlers.current.onEnd?.(toScrollEvent(node))
  }
  const unfollow = followScroll(node, onScroll)
  node.addEventListener('scrollend', onEnd)
  return () => {
    clearTimeout(timer)
    unfollow()
    node.removeEventListener('scrollend', onEnd)
  }
}

function toScrollEvent(node: HTMLElement): NativeSyntheticEvent<NativeScrollEvent> {
  const nativeEvent = {
    contentOffset: { x: node.scrollLeft, y: node.scrollTop },
    contentSize: { width: node.scrollWidth, height: node.scrollHeight },
    layoutMeasurement: { width: node.offsetWidth, height: node.offsetHeight },
    contentInset: { top: 0, right: 0, bottom: 0, left: 0 },
    zoomScale: 1,
  }
  return {
    nativeEvent,
    target: node,
    currentTarget: node,
    timeStamp: Date.now(),
  } as unknown as NativeSyntheticEvent<NativeScrollEvent>
}

export interface KeyboardAvoidingScrollViewProps extends ScrollViewProps {
  /** Accepted for callers that name one: the place of the field is measured, so nothing needs to be added. */
  extraHeight?: number
}

/** Makes a view end above the keyboard and its bar, so that every field can be scrolled into sight. */
export const avoiding = { marginBottom: AVOID } as unknown as ViewStyle
