export { TextareaEditor, TextEditor, type TextEditorProps } from './TextEditor'
export { TextEditorInline, type TextEditorInlineProps } from './TextEditorInline'
