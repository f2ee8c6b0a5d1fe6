/** The photo of a record. */
export { fitImage, type Size } from './fitImage'
export { PhotoEditor, type PhotoEditorProps } from './PhotoEditor'
