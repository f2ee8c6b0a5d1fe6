import { TextInput, type TextInputProps } from '~/platform/ui'
import { DismissKeyboardIav } from '~/ui/keyboardIav'
import { partitionStyle } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { InlineEditingField, type InlineEditingFieldProps } from '../field/InlineEditingField'
import type { ValueEditorProps } from '../protocol'
import { useFocusFollowsEditing } from './useFocusFollowsEditing'

type RowProps = Omit<InlineEditingFieldProps, keyof ValueEditorProps<string> | 'children' | 'containerStyle'>
type FieldProps = Pick<
  TextInputProps,
  | 'autoCapitalize'
  | 'autoComplete'
  | 'autoCorrect'
  | 'inputMode'
  | 'keyboardType'
  | 'maxLength'
  | 'onSubmitEditing'
  | 'returnKeyType'
  | 'secureTextEntry'
  | 'spellCheck'
  | 'textContentType'
>

export interface TextEditorInlineProps extends RowProps, FieldProps, ValueEditorProps<string> {
  editable?: boolean
  inputAccessoryViewID?: string
  /** Accepted and without effect: the field is one line without a placeholder. */
  multiline?: boolean
  placeholder?: string
  scrollEnabled?: boolean
}

/** A row whose value is typed in place; an empty text is no value. */
export function TextEditorInline({
  autoCapitalize,
  autoComplete,
  autoCorrect,
  editable = true,
  inputAccessoryViewID,
  inputMode,
  keyboardType,
  maxLength,
  multiline: _,
  onSubmitEditing,
  placeholder: __,
  returnKeyType,
  scrollEnabled: ___,
  secureTextEntry,
  spellCheck,
  style,
  textContentType,
  ...field
}: TextEditorInlineProps) {
  const ui = useUi()
  const { accessibilityLabel, editing, label, onChange, onEditing, tagSecret, testID, value } = field
  const focus = useFocusFollowsEditing({ editing, onEditing, tagSecret })
  const [frameStyle, textStyle] = partitionStyle(style, 'bg', 'padding', 'size')
  const input = {
    autoCapitalize,
    autoComplete,
    autoCorrect,
    inputMode,
    keyboardType,
    maxLength,
    onSubmitEditing,
    returnKeyType,
    secureTextEntry,
    spellCheck,
    textContentType,
  }
  return (
    <InlineEditingField {...field} containerStyle={container} style={frameStyle}>
      <TextInput
        {...input}
        {...focus}
        accessibilityLabel={accessibilityLabel ?? label}
        aria-invalid={!!field.error}
        editable={editable}
        inputAccessoryViewID={inputAccessoryViewID || DismissKeyboardIav.nativeID}
        keyboardAppearance={ui.config.dark ? 'dark' : 'default'}
        onChangeText={(text) => onChange?.(text || null)}
        style={[{ color: ui.color.kuviBlueWhite, fontFamily: ui.fontFamily.sansSerif }, inputStyle, textStyle]}
        testID={testID}
        value={value ?? ''}
      />
    </InlineEditingField>
  )
}

// over the whole value side of the row, its insets included
const container = { flexGrow: 1, marginLeft: -16, paddingRight: 0 } as const
const inputStyle = {
  alignSelf: 'stretch',
  flex: 1,
  fontSize: 16,
  minWidth: 0,
  paddingHorizontal: 16,
  paddingVertical: 0,
  textAlign: 'right',
} as const
