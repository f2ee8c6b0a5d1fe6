export { showConfirmDeleteDialog } from './askToConfirm'
export { DeleteRowButton, InsetButton } from './buttons'
export { KeyboardScreen } from './KeyboardScreen'
export { RowGroup, Rows } from './Rows'
export { ScreenEditor } from './ScreenEditor'
export { type ScreenPageProps, type ScreenPagerProps, ScreenSheet, type ScreenSheetProps } from './ScreenSheet'
export { Sheet, type SheetProps } from './Sheet'
export { SheetHeader, type SheetHeaderProps } from './SheetHeader'
export { setWith } from './setWith'
export {
  ActivityShortcutItems,
  EditorShortcutItems,
  type SectionInfo,
  toEditorItem,
  toTrackGroupItem,
} from './shortcutItems'
export { useScreenPager, withScreenPagerState } from './useScreenPager'
