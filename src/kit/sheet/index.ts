export { showConfirmDeleteDialog } from './askToConfirm'
export { DeleteRowButton, InsetButton } from './buttons'
export { KeyboardScreen } from './KeyboardScreen'
export { RowGroup, Rows } from './Rows'
export { ScreenEditor } from './ScreenEditor'
export { type ScreenPageProps, ScreenSheet, type ScreenSheetProps } from './ScreenSheet'
export { SheetHeader } from './SheetHeader'
export { setWith } from './setWith'
export {
  ActivityShortcutItems,
  EditorShortcutItems,
} from './shortcutItems'
export { useScreenPager } from './useScreenPager'
