import { type Ref, type SyntheticEvent, useEffect, useRef, useState } from 'react'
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
  onChange,
  onFocus,
  onBlur,
  style,
  contextMenuHidden,
  ...props
}: TextInputProps) {
  const focused = useRef<HTMLElement>(null)
  /** While a keyboard composes, as most on Android do, the text is its own: changed under its hands, it would come twice. */
  const [composed, setComposed] = useState<string | null>(null)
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
      {...(composed !== null && props.value !== undefined && { selection: undefined, value: composed })}
      onChange={(event) => {
        const { isComposing, text } = event.nativeEvent as typeof event.nativeEvent & { isComposing?: boolean }
        if (isComposing && composed === null) {
          const node = event.target as unknown as HTMLElement
          node.addEventListener('compositionend', () => setComposed(null), { once: true })
        }
        setComposed(isComposing ? text : null)
        onChange?.(event)
      }}
      style={[props.multiline ? growing : plain, style, scaledFont(style, props, DEFAULT_FONT_SIZE)]}
      onFocus={(event) => {
        // a screen reader may still go there; no keyboard comes up, and nothing opens for it
        if (props.editable === false) return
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

/** For going on with a text: a browser puts the caret before one of several lines that nobody has touched yet. */
export function focusAtEnd(field: TextInputRef): void {
  field.focus()
  const node = field as unknown as HTMLInputElement
  // browsers keep the caret of an e-mail address to themselves
  if (node.selectionEnd !== null) node.setSelectionRange(node.value.length, node.value.length)
}

// the caret shows the focus, as on a phone
const plain = { outlineStyle: 'none' } as object
const growing = { ...plain, fieldSizing: 'content' }
