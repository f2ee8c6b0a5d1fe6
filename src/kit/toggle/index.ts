/** Choices that show all there is to choose from. */
export { RadioEditorGroup } from './RadioEditorGroup'
export { useTrackSetValuez, wasUsed } from './setValuez'
export { ToggleGroup } from './ToggleButton'
export { ToggleImageGroup } from './ToggleImageButton'
export { toggleInSet } from './toggleInSet'
