/** Every shared control, editor, list and wrapper of the screens, under one name each. */
import { AnimatedImage, Animated as PlatformAnimated } from '~/platform/ui'
import { TouchableAnimated } from '~/ui/touchable'
import { SecretText } from './basic/withTagSecret'
import { MultiImageAnimated } from './display'

export {
  applySafeAreaInset,
  DashedHorizontalLine,
  DraggableFlatList,
  FlatList,
  KeyboardAvoidingSafeAreaScrollView,
  KeyboardAvoidingSafeAreaSectionList,
  LinearGradient,
  SafeAreaFlatList,
  SafeAreaScrollView,
  SafeAreaSectionList,
  SafeAreaView,
  ScrollView,
  SectionList,
  ShortcutItems,
  showPromptDialog,
  showSelectDialog,
  TextInput,
  withNormalizeScrollEvents,
  withState,
  withTime,
} from '~/platform/ui'
export { DismissKeyboardIav, InputAccessoryView } from '~/ui/keyboardIav'
export { ErrorHeader, isSmallScreen, Screen, Sep, StatusBar } from '~/ui/Screen'
export { TouchableView, TouchableView as Touchable } from '~/ui/touchable'
export * from './basic'
export * from './choice'
export * from './display'
export * from './field'
export * from './form'
export * from './iav'
export { SectionListHeader, type SectionListHeaderProps } from './list/SectionListHeader'
export { withContextToProps } from './list/withContextToProps'
export * from './nav'
export * from './number'
export type { EditorProps, LabelProps } from './protocol'
export * from './text'
export * from './time'

export const Animated = {
  ...PlatformAnimated,
  Image: AnimatedImage,
  MultiImage: MultiImageAnimated,
  TouchableView: TouchableAnimated,
}
/** Texts that recordings leave out when they are given `tagSecret`. */
export const Secr = { Text: SecretText }
