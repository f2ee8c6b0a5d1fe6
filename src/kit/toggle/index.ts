/** Choices that show all there is to choose from. */
export { RadioEditorGroup, type RadioEditorGroupProps, type RadioEditorItem } from './RadioEditorGroup'
export { toSetValuez, useTrackSetValuez, wasUsed, withRecentTrackSetValuez, withTrackSetValuez } from './setValuez'
export { ToggleButton, type ToggleButtonProps, ToggleGroup, type ToggleGroupProps } from './ToggleButton'
export {
  ToggleImageButton,
  type ToggleImageButtonProps,
  ToggleImageGroup,
  type ToggleImageGroupProps,
} from './ToggleImageButton'
export { toggleInSet } from './toggleInSet'
