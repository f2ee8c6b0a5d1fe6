/**
 * The UI toolkit of every screen: what works in the browser is passed on as it is, the rest has a version here that does.
 * Nothing outside `src/platform` imports from "react-native".
 */
export type {
  AccessibilityProps,
  AccessibilityRole,
  AccessibilityState,
  ActivityIndicatorProps,
  ColorValue,
  EasingFunction,
  FlexStyle,
  GestureResponderEvent,
  ImageResizeMode,
  ImageStyle,
  Insets,
  LayoutChangeEvent,
  LayoutRectangle,
  ListRenderItem,
  ListRenderItemInfo,
  NativeScrollEvent,
  NativeSyntheticEvent,
  PressableProps,
  SectionBase,
  SectionListData,
  SectionListRenderItem,
  SectionListRenderItemInfo,
  ShadowStyleIOS,
  StyleProp,
  TextStyle,
  TransformsStyle,
  ViewabilityConfig,
  ViewProps,
  ViewStyle,
  ViewToken,
} from 'react-native'
export {
  AccessibilityInfo,
  ActivityIndicator,
  Animated,
  AppRegistry,
  Dimensions,
  Easing,
  I18nManager,
  // a picture by its address that takes a tint; `Image` tints only the app's own
  Image as RemoteImage,
  Modal,
  PanResponder,
  Pressable,
  StyleSheet,
  useAnimatedValue,
  View,
  VirtualizedList,
} from 'react-native'
export { measureInApp, useWindowDimensions } from './appFrame'
export { Box, type BoxStyle } from './Box'
export { type BackHandlerFn, backHandler } from './backHandler'
export { captureView, isDescendant, measure, releaseCapture, spanInScrollView } from './capture'
export { type CheckoutConfiguration, CheckoutProvider, useCheckoutSheet } from './checkout'
export { setUiColors, type UiColors } from './colors'
export { DropdownPicker, type DropdownPickerItem, type DropdownPickerProps } from './DropdownPicker'
export { type AlertButton, type AlertOptions, alert } from './dialog/alert'
export { type DateTimePickerOptions, showDateTimePicker } from './dialog/dateTime'
export { type PromptDialogOptions, showPromptDialog } from './dialog/prompt'
export { type SelectDialogOptions, showSelectDialog } from './dialog/select'
export { getFontScale } from './fontScale'
export { HorizontalPager, type HorizontalPagerProps, withPagerState } from './HorizontalPager'
export { AnimatedImage, Image, type ImageProps, ImageStack, type ImageStackProps } from './Image'
export { InputAccessoryView, type InputAccessoryViewProps } from './InputAccessoryView'
export { type SafeAreaInsets, SafeAreaProvider, useSafeAreaInsets } from './insets'
export { beginInteraction, runAfterInteractions } from './interactions'
export { type FocusedField, type KeyboardEvents, keyboard } from './keyboard'
export { DraggableFlatList, type DraggableFlatListProps, type DraggableRow } from './list/DraggableFlatList'
export {
  FlatList,
  type FlatListProps,
  type FlatListRef,
  SectionList,
  type SectionListProps,
  type SectionListRef,
} from './list/lists'
export { RefreshControl, type RefreshControlProps } from './list/RefreshControl'
export {
  KeyboardAvoidingScrollView,
  type KeyboardAvoidingScrollViewProps,
  ScrollView,
  type ScrollViewProps,
  type ScrollViewRef,
} from './list/ScrollView'
export { SectionListHeader, type SectionListHeaderProps } from './list/SectionListHeader'
export { Strip, type StripRef } from './list/Strip'
export {
  BlurView,
  type BlurViewProps,
  DashedHorizontalLine,
  type DashedHorizontalLineProps,
  LinearGradient,
  type LinearGradientProps,
} from './paint'
export { SheetFocus } from './SheetFocus'
export { StatusBar, type StatusBarProps } from './StatusBar'
export { Switch, type SwitchProps } from './Switch'
export {
  applySafeAreaInset,
  KeyboardAvoidingSafeAreaScrollView,
  KeyboardAvoidingSafeAreaSectionList,
  type SafeAreaEdge,
  SafeAreaFlatList,
  type SafeAreaInset,
  SafeAreaScrollView,
  SafeAreaSectionList,
  SafeAreaView,
  type SafeAreaViewProps,
  withSafeAreaInsets,
} from './safeArea'
export { ShortcutItems, ShortcutItemzManager } from './shortcutItems'
export { Circle, Path, Svg, SvgText } from './svg'
export { Text, type TextProps } from './Text'
export { TextInput, type TextInputProps, type TextInputRef } from './TextInput'
export { AnimatedTouchable, Touchable, type TouchableProps } from './Touchable'
export { UiHost } from './UiHost'
export { useNow } from './useNow'
export { useSwipeDown } from './useSwipeDown'
export {
  assignStatic,
  withNormalizeScrollEvents,
  withScrollToViewAfterExpanded,
  withState,
  withTime,
  withTimer,
} from './wrappers'
