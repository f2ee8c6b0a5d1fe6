import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native'
import { noInsets, type SafeAreaInsets, useSafeAreaInsets } from './insets'
import { FlatList, type FlatListProps, SectionList, type SectionListProps } from './list/lists'
import { avoiding, type KeyboardAvoidingScrollViewProps, ScrollView, type ScrollViewProps } from './list/ScrollView'
import { wrapperOf } from './wrappers'

/** "clear" or true keep the content clear of the edge, "skip" or false let it reach under it. */
export type SafeAreaEdge = 'clear' | 'skip' | boolean
/** Per edge; false for none, absent for all. When some edges are kept clear, the ones not named are not; when edges are only skipped, the others are clear. */
export type SafeAreaInset = Partial<Record<keyof SafeAreaInsets, SafeAreaEdge>> | boolean

const edges = ['top', 'right', 'bottom', 'left'] as const
const isClear = (edge: SafeAreaEdge | undefined) => edge === 'clear' || edge === true

/** What a setting leaves of the device's insets. */
export function applySafeAreaInset(insets: SafeAreaInsets, setting?: SafeAreaInset | null): SafeAreaInsets {
  if (setting === false) return noInsets
  if (setting === true || !setting) return insets
  const others = !edges.some((edge) => isClear(setting[edge]))
  const inset = (edge: keyof SafeAreaInsets) =>
    (setting[edge] === undefined ? others : isClear(setting[edge])) ? insets[edge] : 0
  return { bottom: inset('bottom'), left: inset('left'), right: inset('right'), top: inset('top') }
}

interface SafeAreaProps {
  safeAreaInset?: SafeAreaInset | null
  /** An accessory bar of the screen. */
  iav?: ReactNode
}

const toPadding = ({ top, right, bottom, left }: SafeAreaInsets, style: StyleProp<ViewStyle>): ViewStyle => {
  const own = StyleSheet.flatten(style) ?? {}
  const plus = (inset: number, ...paddings: unknown[]) =>
    inset + Number(paddings.find((each) => typeof each === 'number') ?? 0)
  return {
    paddingTop: plus(top, own.paddingTop, own.paddingVertical, own.padding),
    paddingBottom: plus(bottom, own.paddingBottom, own.paddingVertical, own.padding),
    paddingLeft: plus(left, own.paddingLeft, own.paddingHorizontal, own.padding),
    paddingRight: plus(right, own.paddingRight, own.paddingHorizontal, own.padding),
  }
}

export interface SafeAreaViewProps extends ViewProps, SafeAreaProps {}

export function SafeAreaView({ safeAreaInset, iav, style, children, ...props }: SafeAreaViewProps) {
  const insets = applySafeAreaInset(useSafeAreaInsets(), safeAreaInset)
  return (
    <View {...props} style={[style, toPadding(insets, style)]}>
      {children}
      {iav}
    </View>
  )
}

/** The style of the scrolled content: it starts clear of the edges, and its end can always be scrolled clear of the bottom unless that is skipped. */
function useContentStyle(
  setting: SafeAreaInset | null | undefined,
  style: StyleProp<ViewStyle>,
  top?: number,
): StyleProp<ViewStyle> {
  const device = useSafeAreaInsets()
  const insets = applySafeAreaInset(device, setting)
  const bottomOff =
    setting === false || (typeof setting === 'object' && (setting?.bottom === 'skip' || setting?.bottom === false))
  return [style, toPadding({ ...insets, top: top ?? insets.top, bottom: bottomOff ? 0 : device.bottom }, style)]
}

export function SafeAreaScrollView({
  safeAreaInset,
  iav,
  contentContainerStyle,
  ...props
}: ScrollViewProps & SafeAreaProps) {
  const content = useContentStyle(safeAreaInset, contentContainerStyle)
  return (
    <>
      <ScrollView {...props} contentContainerStyle={content} />
      {iav}
    </>
  )
}

export function SafeAreaFlatList<T>({
  safeAreaInset,
  iav,
  contentContainerStyle,
  ...props
}: FlatListProps<T> & SafeAreaProps) {
  const content = useContentStyle(safeAreaInset, contentContainerStyle)
  return (
    <>
      <FlatList {...props} contentContainerStyle={content} />
      {iav}
    </>
  )
}

export function SafeAreaSectionList<T, S>({
  safeAreaInset,
  iav,
  style,
  contentContainerStyle,
  ...props
}: SectionListProps<T, S> & SafeAreaProps) {
  const { top } = applySafeAreaInset(useSafeAreaInsets(), safeAreaInset)
  const content = useContentStyle(safeAreaInset, contentContainerStyle, 0)
  return (
    <>
      {/* the list itself begins below the edge: its headers stick to its top, and would lie under the status bar */}
      <SectionList {...props} style={[style, { marginTop: top }]} contentContainerStyle={content} />
      {iav}
    </>
  )
}

export function KeyboardAvoidingSafeAreaScrollView({
  extraHeight: _,
  style,
  ...props
}: KeyboardAvoidingScrollViewProps & SafeAreaProps) {
  return <SafeAreaScrollView {...props} style={[style, avoiding]} />
}

export function KeyboardAvoidingSafeAreaSectionList<T, S>({
  extraHeight: _,
  style,
  ...props
}: SectionListProps<T, S> & SafeAreaProps & { extraHeight?: number }) {
  return <SafeAreaSectionList {...props} style={[style, avoiding]} />
}

SafeAreaScrollView.KeyboardAvoiding = KeyboardAvoidingSafeAreaScrollView
SafeAreaSectionList.KeyboardAvoiding = KeyboardAvoidingSafeAreaSectionList

/** Passes the device's safe-area insets as `insets`. @public */
export const withSafeAreaInsets = wrapperOf(() => ({ insets: useSafeAreaInsets() }))
