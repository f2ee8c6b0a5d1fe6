import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react'
import { HorizontalPager, runAfterInteractions, View } from '~/platform/ui'
import type { ScreenFrameProps } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import { KeyboardScreen } from './KeyboardScreen'
import { Sheet, type SheetProps } from './Sheet'

export interface ScreenPageProps {
  /** Closes the page. */
  onDone(): void
  /** The page's own `reset`, called when it is out of sight. */
  resetRef: RefObject<{ reset(): void } | null>
}
export interface ScreenPagerProps {
  /** The open page, null for the form itself. */
  screenPagerKey?: string | null
  onChangeScreenPagerKey?: (key: string | null) => void
}
export interface ScreenSheetProps extends SheetProps, ScreenPagerProps, Omit<ScreenFrameProps, keyof SheetProps> {
  /** What slides in over the form, e.g. a list to choose from. */
  screenPages?: { readonly [key: string]: (page: ScreenPageProps) => ReactNode }
  /** The back button has closed a page. */
  onChangeScreen?: () => void
  /** A page opens: whoever has an open field closes it. */
  onReset?: () => void
  extraHeight?: number
}

/** A sheet that holds a screen, and pages beside it. */
export function ScreenSheet({
  children,
  extraHeight: _,
  headerBackOnPress,
  headerBackType,
  headerRightOnPress,
  headerRightTitle,
  headerStyle,
  headerTitleStyle,
  navigation,
  navigationOptions,
  onChangeScreen,
  onChangeScreenPagerKey,
  onDismiss,
  onReset,
  safeAreaInset = belowHeader,
  screenPagerKey,
  screenPages = noPages,
  sheetHeaderTitleStyle,
  style,
  title,
  ...screen
}: ScreenSheetProps) {
  const ui = useUi()
  const resetRefOf = usePageResets(screenPagerKey ?? null, onReset)
  const isReady = useIsStill()
  const onDone = () => onChangeScreenPagerKey?.(null)
  const goBack = () => {
    onDone()
    onChangeScreen?.()
  }
  const header = { headerBackOnPress, headerBackType, headerRightOnPress, headerRightTitle }
  const pageHeader = { headerBackOnPress: goBack, headerBackType: 'back', headerRightTitle: false } as const

  const form = (
    <KeyboardScreen {...screen} safeAreaInset={safeAreaInset} style={style}>
      {children}
    </KeyboardScreen>
  )
  // the pages are drawn once the sheet has come up: before that they would only slow it down
  const content = Object.entries(screenPages).reduce<ReactNode>(
    (before, [key, page]) => (
      <HorizontalPager key={key} index={key === screenPagerKey ? 1 : 0}>
        {before}
        <View style={fill}>{(isReady || key === screenPagerKey) && page({ onDone, resetRef: resetRefOf(key) })}</View>
      </HorizontalPager>
    ),
    form,
  )
  const frame = {
    headerStyle,
    headerTitleStyle,
    navigation,
    navigationOptions,
    onDismiss,
    sheetHeaderTitleStyle,
    style,
    title,
    ui,
  }
  return (
    <Sheet {...frame} {...(screenPagerKey ? pageHeader : header)}>
      {content}
    </Sheet>
  )
}

type ResetRef = ScreenPageProps['resetRef']

/** Resets a page that was closed once it has slid out of sight. Returns the reference by which each page says how. */
function usePageResets(openKey: string | null, onReset: (() => void) | undefined): (key: string) => ResetRef {
  const refs = useRef(new Map<string, ResetRef>())
  const last = useRef(openKey)
  const handleOpen = useRef(onReset)
  handleOpen.current = onReset
  useEffect(() => {
    const closed = last.current
    last.current = openKey
    if (openKey && openKey !== closed) handleOpen.current?.()
    if (openKey || !closed) return
    let isReset = false
    const reset = () => {
      if (!isReset) refs.current.get(closed)?.current?.reset()
      isReset = true
    }
    setTimeout(reset, 500)
    // when a page opens before that, the closed one is reset at once
    return reset
  }, [openKey])
  return (key) => {
    const ref = refs.current.get(key) ?? { current: null }
    refs.current.set(key, ref)
    return ref
  }
}

function useIsStill(): boolean {
  const [isStill, setIsStill] = useState(false)
  useEffect(() => {
    const task = runAfterInteractions(() => setIsStill(true))
    return () => task.cancel()
  }, [])
  return isStill
}

const noPages = {}
const fill = { flex: 1, minHeight: 0 } as const
const belowHeader = { top: 'skip' } as const
