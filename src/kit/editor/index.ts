/** The frame of every editor of records. `DiaperScreen` shows how one is made. */

export { EditorFooter, type EditorFooterProps } from './EditorFooter'
export { EditorSupport, type PartialSave } from './EditorSupport'
export { editorOptions } from './editorOptions'
export { keepRunningSession } from './runningSession'
export { createTrackFormSupportClass, TrackFormSupport } from './TrackFormSupport'
export {
  type EditorExtra,
  type EditorForm,
  type EditorProps,
  type EditorRouteParams,
  type EditorScreenProps,
  toTrackForm,
} from './types'
export { type EditorScreen, isCreate, withEditorScreen } from './withEditorScreen'
