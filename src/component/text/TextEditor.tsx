import type { ComponentProps } from 'react'
import { useUi } from '~/ui/uiConfig'
import { withTagClickEdit } from '../field/withTagClickEdit'
import { withEditing } from '../form/withEditing'
import { TextEditorBase, type TextEditorBaseProps } from './TextEditorBase'

export type TextEditorProps = TextEditorBaseProps

// a press never closes the field: within the text it moves the caret
const Pressable = withEditing(TextEditorBase, false)

function Field({ style, ...props }: TextEditorProps) {
  const { color } = useUi()
  return <Pressable {...props} style={[{ backgroundColor: color.whiteSurface, touchColor: 'transparent' }, style]} />
}

/** A line of text. */
export const TextEditor = withTagClickEdit(Field)

/** Several lines; the field grows with them. */
export const TextareaEditor = (props: ComponentProps<typeof TextEditor>) => <TextEditor {...props} multiline />
