/** Every shared control, editor, list and wrapper of the screens, under one name each. */
import { AnimatedImage, Animated as PlatformAnimated } from '~/platform/ui'
import { TouchableAnimated } from '~/ui/touchable'
import { SecretText } from './basic/withTagSecret'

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
export { TouchableView } from '~/ui/touchable'
export { Button, type ButtonProps } from './basic/Button'
export { LabeledRow, type LabeledRowProps } from './basic/LabeledRow'
export { SlideOpenView, type SlideOpenViewProps } from './basic/SlideOpenView'
export { withTagSecret } from './basic/withTagSecret'
export * from './field'
export type { EditorProps, LabelProps } from './protocol'

export const Animated = { ...PlatformAnimated, Image: AnimatedImage, TouchableView: TouchableAnimated }
/** Texts that recordings leave out when they are given `tagSecret`. */
export const Secr = { Text: SecretText }
