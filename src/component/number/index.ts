export { DoseEditor, LengthEditor, VolumeEditor, VolumeEditorVertical } from './editors'
export { MassEditor } from './MassEditor'
export { NumberInput } from './NumberInput'
export { QuantityEditor, type QuantityEditorProps } from './QuantityEditor'
