export { TextareaEditor, TextEditor } from './TextEditor'
export { TextEditorInline } from './TextEditorInline'
