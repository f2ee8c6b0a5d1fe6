/*
 * Draws a layout's main sections with no variables and untouched style modes, and turns a layout
 * into the frame of a screen. The full page uses the same frame through toFrame. LayoutView itself
 * leaves the layout's overlays, status bar sections and triggers undrawn and unrun.
 */
import type { SafeAreaInset } from '~/platform/ui'
import { Screen, type ScreenFrameProps } from '~/ui/Screen'
import { flattenStyle, pickStyle } from '~/ui/style'
import { ActionRunner, type PageNavigation } from '../action/ActionRunner'
import { untouched } from '../action/uiReducer'
import { toText } from '../document/parse'
import type { Fields, Layout } from '../document/types'
import { useOptionalPageStore } from '../store/usePageStore'
import { toStyle } from './controlProps'
import { Sections } from './SectionRenderer'

export interface LayoutProps {
  layout: Layout
  navigation: PageNavigation
  /** A sheet's top edge is far from the phone's. */
  inSheet: boolean
}

/** What stands in for a page: it can lead elsewhere, but has no state of its own. */
export function LayoutView({ inSheet, layout, navigation }: LayoutProps) {
  // Without dispatch, variables, videos or scrolling, the runner has just navigation and the store
  // to work with.
  const runner = new ActionRunner({ navigation, store: useOptionalPageStore() })
  return (
    <Screen {...toFrame(layout, inSheet)}>
      <Sections of={layout.sections} scope={{ runner, styleMode: untouched.styleMode, vars: {} }} />
    </Screen>
  )
}

export function toFrame(layout: Layout, inSheet: boolean): ScreenFrameProps {
  const style = toStyle(layout.style)
  return {
    contentContainerStyle: [pickStyle(style, 'inner'), toStyle(layout.contentContainerStyle)],
    safeAreaInset: toInset(layout.safeAreaInset, inSheet),
    statusBarBackgroundColor: toText(flattenStyle(style)?.backgroundColor),
    style,
    toastSafeAreaInset: toInset(layout.toastSafeAreaInset ?? layout.safeAreaInset, inSheet),
  }
}

/**
 * The default applies when no inset is given at all. One that names only its bottom leaves the top
 * undefined instead of "clear".
 */
function toInset({ bottom, top }: Fields = { top: 'clear' }, inSheet: boolean): SafeAreaInset {
  // A document may hold anything here, so values other than the two known words become undefined.
  const toEdge = (edge: unknown) => (edge === 'clear' || edge === 'skip' ? edge : undefined)
  return { bottom: toEdge(bottom), top: inSheet ? 'skip' : toEdge(top) }
}
