import type { ComponentProps } from 'react'
import { partitionStyle } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { withTagClickEdit } from '../field/withTagClickEdit'
import { TextEditorBase, type TextEditorBaseProps } from './TextEditorBase'

export type TextEditorProps = TextEditorBaseProps

function Field({ style, ...props }: TextEditorProps) {
  const ui = useUi(props)
  const { editing, onEditing, testID } = props
  const [outer, inner] = partitionStyle([{ backgroundColor: ui.color.whiteSurface, touchColor: 'transparent' }, style], 'layoutOuter', 'touch')
  return (
    <TouchableView
      // readers and the keyboard go straight to the text field
      accessibilityRole="none"
      disabled={!onEditing}
      focusable={false}
      // never closes: a press into the text moves its caret
      onPress={() => !editing && onEditing?.(true)}
      style={outer}
      testID={testID && `${testID}!editor`}
      ui={ui}
    >
      <TextEditorBase {...props} style={inner} />
    </TouchableView>
  )
}

/** A line of text. */
export const TextEditor = withTagClickEdit(Field)

/** Several lines; the field grows with them. */
export const TextareaEditor = (props: ComponentProps<typeof TextEditor>) => <TextEditor {...props} multiline />
