/*
 * Draws a page's layout in one scrolling screen and connects its sections to the runner of their
 * actions. Each render builds a runner from the current variables and passes it down in the scope
 * with the style modes; what is dispatched goes through the reducer and comes back as a new scope.
 * Anchors, videos and watched sections enter themselves through the three contexts, into maps that
 * last as long as the page is mounted and whose changes cause no render.
 */
import { useReducer, useRef, useState } from 'react'
import { SafeAreaView, type ScrollViewRef, spanInScrollView, useSafeAreaInsets, View } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { ActionRunner, type VideoController } from '../action/ActionRunner'
import { uiReducer, untouched } from '../action/uiReducer'
import { useOptionalPageStore } from '../store/usePageStore'
import { toStyle } from './controlProps'
import { type LayoutProps, toFrame } from './LayoutView'
import { AnchorRegistryContext } from './ScrollAnchor'
import { Sections } from './SectionRenderer'
import { VideoRegistryContext } from './SmartVideo'
import { InViewRegistryContext } from './TrackedView'
import { usePageScrollTriggers } from './usePageScrollTriggers'

/** A full page, with its variables and style modes, the layers above it, its triggers, anchors and videos. */
export function DynamicView({ inSheet, layout, navigation }: LayoutProps) {
  const store = useOptionalPageStore()
  const [{ styleMode, varOverrides }, dispatch] = useReducer(uiReducer, untouched)
  const [anchors] = useState(() => new Map<string, View>())
  const [videos] = useState(() => new Map<string, VideoController>())
  const scrollView = useRef<ScrollViewRef>(null)
  const { top } = useSafeAreaInsets()

  const scrollTo = (id: string) => {
    // An unknown id gives no anchor to measure, and without a span the page stays where it is.
    const span = spanInScrollView(anchors.get(id), scrollView.current)
    // A full page stops short by the top inset: with an anchor at 500 and an inset of 47 it
    // scrolls to 453, in a sheet to 500.
    if (span) scrollView.current?.scrollTo({ animated: true, y: span.y - (inSheet ? 0 : top) })
  }
  // The overrides come last, so that a value set while the page is open beats the initial one of
  // the same name.
  const vars = { ...layout.initialVars, ...varOverrides }
  const runner = new ActionRunner({ dispatch, navigation, scrollTo, store, vars, videos })
  const scope = { runner, styleMode, vars }
  const { inViewRegistry, scrollHandler } = usePageScrollTriggers(layout.triggers, runner, scrollView)

  // The band above the content takes its inset from this frame too, which keeps both clear of the
  // same edges.
  const frame = toFrame(layout, inSheet)
  const band = layout.statusBar?.sections?.length ? (
    <SafeAreaView pointerEvents="box-none" safeAreaInset={frame.safeAreaInset} style={aboveContent}>
      <Sections of={layout.statusBar.sections} scope={scope} />
    </SafeAreaView>
  ) : null
  const overlays = layout.overlays?.map(({ sections, style }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a layer is its position
    <View key={index} pointerEvents="box-none" style={toStyle(style)}>
      <Sections of={sections} scope={scope} />
    </View>
  ))
  return (
    <InViewRegistryContext value={inViewRegistry}>
      <AnchorRegistryContext value={anchors}>
        <VideoRegistryContext value={videos}>
          <Screen
            {...frame}
            onScroll={scrollHandler}
            scrollEventThrottle={16}
            scrollViewRef={scrollView}
            statusBar={band}
            toast={overlays}
          >
            <Sections of={layout.sections} scope={scope} />
          </Screen>
        </VideoRegistryContext>
      </AnchorRegistryContext>
    </InViewRegistryContext>
  )
}

const aboveContent = { zIndex: 1 }
