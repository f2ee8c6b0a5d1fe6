/*
 * Connects a page's scroll events to its triggers. One ScrollTriggers object lives as long as the
 * component, so fired thresholds and the last offset survive renders, and its registry is returned
 * for sections to enter themselves into.
 */
import { type RefObject, useLayoutEffect, useState } from 'react'
import { type NativeScrollEvent, type ScrollViewRef, spanInScrollView } from '~/platform/ui'
import type { ActionRunner } from '../action/ActionRunner'
import type { Trigger } from '../document/types'
import { ScrollTriggers } from './ScrollTriggers'

export function usePageScrollTriggers(
  triggers: readonly Trigger[] | undefined,
  runner: ActionRunner,
  scrollView: RefObject<ScrollViewRef | null>,
) {
  const [state] = useState(() => new ScrollTriggers())
  // A layout effect, so that new triggers are in place before the page is painted.
  useLayoutEffect(() => state.setTriggers(triggers), [state, triggers])
  // Made anew at each render, so that actions run with the latest runner and its variables.
  const scrollHandler = ({ nativeEvent }: { nativeEvent: NativeScrollEvent }) =>
    state.scrolled(
      {
        contentHeight: nativeEvent.contentSize.height,
        offset: nativeEvent.contentOffset.y,
        // measured now: a browser tells a view when its size changes, but not when it moves
        spanOf: (view) => spanInScrollView(view, scrollView.current),
        visibleHeight: nativeEvent.layoutMeasurement.height,
      },
      (actions, extra) => runner.execute(actions, extra),
    )
  return { inViewRegistry: state.inViewRegistry, scrollHandler }
}
