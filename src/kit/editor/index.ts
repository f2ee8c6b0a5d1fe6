/** The frame of every editor of records. `DiaperScreen` shows how one is made. */

export { blankDayForm, blankForm } from './blankForm'
export { EditorSheet } from './EditorSheet'
export { EditorSupport, type OpenEditor, type PartialSave } from './EditorSupport'
export { loadNeighbours } from './loadNeighbours'
export { isEarlierSleep } from './overlap'
export { keepRunningSession } from './runningSession'
export { beginOfTyped, isBeginSupposed } from './supposedBegin'
export {
  type AnyEditor,
  type EditorExtra,
  type EditorForm,
  type EditorProps,
  type EditorRouteParams,
  toTrackForm,
} from './types'
export { WithErrorLine } from './WithErrorLine'
export { type EditorScreen, isCreate, withEditorScreen } from './withEditorScreen'
