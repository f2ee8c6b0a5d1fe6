import type { ReactNode } from 'react'
import { tagSecret as markSecret } from '~/client/tag'
import { Text, TextInput, type TextInputProps, type TextStyle, View } from '~/platform/ui'
import { DismissKeyboardIav } from '~/ui/keyboardIav'
import { partitionStyle, type Style } from '~/ui/style'
import { plat, useUi } from '~/ui/uiConfig'
import type { ValueEditorProps } from '../protocol'
import { useFocusFollowsEditing } from './useFocusFollowsEditing'

type FieldProps = Omit<
  TextInputProps,
  keyof ValueEditorProps<string> | 'style' | 'onFocus' | 'onBlur' | 'placeholder' | 'ref' | 'children'
>

export interface TextEditorBaseProps extends FieldProps, Omit<ValueEditorProps<string, string>, 'tagClickEdit'> {
  labelColor?: string
  labelStyle?: Style
  /** Of the label while it lies over the empty field. */
  placeholderStyle?: Style
  /** Narrower insets on Android, for a field inside a box of its own. */
  HACKpadding?: boolean
  /** Its text entries are for the value. */
  style?: Style
  /** Above the label. */
  children?: ReactNode
}

/** A text field whose label lies over it while it is empty, and above the text otherwise. */
export function TextEditorBase({
  accessibilityLabel,
  children,
  defaultValue: _,
  editable = true,
  editing = false,
  emptyLabel: __,
  error,
  HACKpadding,
  info: ___,
  inputAccessoryViewID = DismissKeyboardIav.nativeID,
  label,
  labelColor,
  labelStyle,
  multiline,
  onChange,
  onEditing,
  placeholderStyle,
  style,
  tagSecret,
  testID,
  value,
  ...props
}: TextEditorBaseProps) {
  const ui = useUi()
  const focus = useFocusFollowsEditing({ editing, onEditing, tagSecret })
  const [textStyle, boxStyle] = partitionStyle(style, 'text')
  const mini = editing || !!value
  const text = { fontFamily: ui.fontFamily.sansSerif, fontSize: 16 }
  const name = {
    color: error ? ui.color.redError : (labelColor ?? ui.color.kuviBlueWhite),
    fontFamily: ui.fontFamily.serifLt,
  }
  return (
    <View style={[box, boxStyle]}>
      {children}
      {label ? (
        <Text
          aria-hidden
          numberOfLines={1}
          // a phone takes a press beside a control for one on it: without this, a press here would land before the text below
          onPress={onEditing && (() => onEditing(true))}
          style={[name, mini ? miniLabel : [fullLabel, placeholderStyle], labelStyle]}
        >
          {label}
        </Text>
      ) : null}
      {onChange ? (
        <TextInput
          aria-invalid={!!error}
          {...props}
          {...focus}
          accessibilityLabel={accessibilityLabel ?? label}
          editable={editable}
          inputAccessoryViewID={inputAccessoryViewID}
          keyboardAppearance={ui.config.dark ? 'dark' : 'default'}
          multiline={multiline}
          onChangeText={onChange}
          scrollEnabled={!multiline}
          style={[text, { color: ui.color.kuviBlueWhite }, HACKpadding ? plat(area, narrowArea) : area, textStyle]}
          testID={testID}
          value={value ?? ''}
        />
      ) : (
        <Text
          numberOfLines={multiline ? undefined : 1}
          ref={tagSecret === true ? markSecret : undefined}
          selectable
          style={[text, { color: ui.color.grayMedium }, textStyle]}
          testID={testID}
        >
          {value}
        </Text>
      )}
    </View>
  )
}

const box = { justifyContent: 'flex-end', minHeight: 66, paddingHorizontal: 16, paddingVertical: 12 } as const
const miniLabel = { fontSize: 14, marginBottom: 2 }
const fullLabel = {
  fontSize: 18,
  left: 16,
  lineHeight: 26,
  pointerEvents: 'none',
  position: 'absolute',
  right: 16,
  // in the middle of the row, however large the text
  top: 33,
  translate: '0 -50%',
} as TextStyle
// the field reaches over the insets beside and below it, but not up over the label: a press there would put the caret before the
// text, and what is added with it. The row takes it, and opens the field at the end
const area = {
  marginBottom: plat(-12, -14),
  marginHorizontal: -16,
  paddingBottom: 12,
  paddingHorizontal: 16,
}
const narrowArea = { marginBottom: -14, paddingBottom: 12 }
