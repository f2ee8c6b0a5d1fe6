import { type Ref, type SyntheticEvent, useEffect, useRef } from 'react'
import { type TextInputProps as BaseProps, TextInput as BaseTextInput } from 'react-native'
import { DEFAULT_FONT_SIZE, scaledFont } from './fontScale'
import { fieldBlurred, fieldFocused } from './keyboard'

export type TextInputRef = BaseTextInput
export interface TextInputProps extends BaseProps {
  ref?: Ref<TextInputRef>
}

/** Says when it gains and loses the focus (see `keyboard`), and grows with its text when it is multi-line. What only phones know is accepted and ignored. */
export function TextInput({
  inputAccessoryViewID,
  onFocus,
  onBlur,
  style,
  contextMenuHidden,
  ...props
}: TextInputProps) {
  const focused = useRef<HTMLElement>(null)
  useEffect(
    () => () => {
      // a field that is removed while it has the focus never reports the blur
      if (focused.current) fieldBlurred(focused.current)
    },
    [],
  )
  const web = {
    onContextMenu: contextMenuHidden ? (event: SyntheticEvent) => event.preventDefault() : undefined,
    // a press into the field is the field's own: a pressable row around it would close it again
    ...(props.editable === false
      ? undefined
      : { onClick: (event: SyntheticEvent) => event.stopPropagation(), onStartShouldSetResponder: () => true }),
  }
  return (
    <BaseTextInput
      {...props}
      {...web}
      style={[props.multiline ? growing : plain, style, scaledFont(style, props, DEFAULT_FONT_SIZE)]}
      onFocus={(event) => {
        const node = event.target as unknown as HTMLElement
        focused.current = node
        onFocus?.(event)
        fieldFocused({ node, inputAccessoryViewID: inputAccessoryViewID ?? null })
      }}
      onBlur={(event) => {
        const node = focused.current
        focused.current = null
        onBlur?.(event)
        if (node) fieldBlurred(node)
      }}
    />
  )
}

// the caret shows the focus, as on a phone
const plain = { outlineStyle: 'none' } as object
const growing = { ...plain, fieldSizing: 'content' }
