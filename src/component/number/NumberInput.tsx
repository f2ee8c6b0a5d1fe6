import { type Ref, useMemo, useState } from 'react'
import {
  Text,
  TextInput,
  type TextInputProps,
  type TextInputRef,
  type TextProps,
  type TextStyle,
  View,
} from '~/platform/ui'
import { DismissKeyboardIav } from '~/ui/keyboardIav'
import { flattenStyle, partitionStyle, type Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { isAbsent } from '~/util/maybe'
import { type Digits, notTyped, partsToValue, type Typing, typeNext, valueToParts } from './numberText'

/** The colour of digits that are not typed yet. */
type Grey = { placeholderColor?: string }
export type NumberStyle = Style | Grey | readonly NumberStyle[]

export interface NumberInputProps
  extends Pick<TextProps, 'adjustsFontSizeToFit' | 'maxFontSizeMultiplier'>,
    Pick<TextInputProps, 'focusable'> {
  value?: string | number | null
  /** Grey digits while nothing is typed; they fill up what is typed. */
  placeholder?: string | null
  digits?: Digits
  /** Gets a text in the separators of the device, or null. */
  onChange?: (value: string | null) => void
  onFocus?: () => void
  onBlur?: () => void
  editable?: boolean
  inputAccessoryViewID?: string
  style?: NumberStyle
  /** On top of `style` while digits are being typed. */
  focusStyle?: NumberStyle
  accessibilityLabel?: string
  testID?: string
  /** The text field: `focus()` opens the keyboard, since the field itself takes no touches. */
  ref?: Ref<TextInputRef>
}

/**
 * A number that is typed anew: the old value turns grey when the field gets the focus, and the first digit begins the next one.
 * Backspace goes on from the old one.
 * The keys go to a hidden text field, which is why a caret is never seen and always stands at the end.
 */
export function NumberInput({
  accessibilityLabel,
  digits,
  editable = true,
  focusable,
  focusStyle,
  inputAccessoryViewID = DismissKeyboardIav.nativeID,
  onBlur,
  onChange,
  onFocus,
  placeholder,
  ref,
  style,
  testID,
  value,
  ...textProps
}: NumberInputProps) {
  const ui = useUi()
  /** Null without the focus. */
  const [edit, setEdit] = useState<Typing | null>(null)
  const shown = isAbsent(value) ? '' : String(value)
  const toParts = (text: string) => valueToParts(text, placeholder ?? '', digits, ui)
  const typing = edit && toParts(edit.text)
  const parts =
    typing && !(edit.isFresh && typing.raw === EMPTY)
      ? typing
      : // the limits are for what is typed: a stored figure shows as it is
        valueToParts(edit ? '' : shown, shown || (placeholder ?? ''), { ...digits, ...unlimited }, ui)
  const { placeholder: grey, raw, value: typed } = parts

  const [caretMoves, setCaretMoves] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a moved caret needs the same position once more
  const selection = useMemo(
    () => (edit ? { start: raw.length, end: raw.length } : undefined),
    [edit !== null, raw.length, caretMoves],
  )

  const { placeholderColor, ...look } = flatten(style)
  const { placeholderColor: focusGrey, ...focusLook } = flatten(edit && focusStyle)
  const [textStyle] = partitionStyle(look, 'text')
  const [focusText, focusBox] = partitionStyle(focusLook, 'text')
  const greyStyle = { color: focusGrey ?? placeholderColor ?? ui.color.grayMedium }
  return (
    <View style={[box, look, focusBox]}>
      <Text
        {...textProps}
        // the text field says it, unless it is only part of a button
        aria-hidden={focusable === false ? undefined : true}
        numberOfLines={1}
        style={[{ color: ui.color.kuviBlueWhite, fontFamily: ui.fontFamily.sansSerif }, text, textStyle, focusText]}
      >
        <Text style={greyStyle}>{grey.whole}</Text>
        {typed.whole}
        <Text style={greyStyle}>{grey.decimalPoint}</Text>
        {typed.decimalPoint}
        {typed.fraction}
        <Text style={greyStyle}>
          {typed.end}
          {grey.fraction}
        </Text>
      </Text>
      <View pointerEvents="none" style={[ui.style.absoluteFill, { opacity: 0 }]}>
        <TextInput
          accessibilityLabel={accessibilityLabel}
          autoCapitalize="none"
          autoComplete="off"
          autoCorrect={false}
          contextMenuHidden
          editable={editable}
          // Tab goes by what can't be changed
          focusable={editable && focusable}
          inputAccessoryViewID={inputAccessoryViewID}
          keyboardAppearance={ui.config.dark ? 'dark' : 'default'}
          keyboardType={digits?.maxFrac === 0 ? 'number-pad' : 'decimal-pad'}
          onBlur={() => {
            setEdit(null)
            onBlur?.()
          }}
          onChangeText={(text) => {
            const next = typeNext(edit ?? notTyped, text, shown)
            setEdit(next)
            if (!next.isFresh) onChange?.(partsToValue(toParts(next.text), ui))
          }}
          onFocus={() => {
            setEdit(notTyped)
            onFocus?.()
          }}
          onSelectionChange={({ nativeEvent: { selection: at } }) => {
            if (at.start !== raw.length || at.end !== raw.length) setCaretMoves((count) => count + 1)
          }}
          ref={ref}
          selection={selection}
          spellCheck={false}
          style={field}
          testID={testID}
          value={raw}
        />
      </View>
    </View>
  )
}

/** The tab alone. */
const EMPTY = '\t'
const unlimited = { maxFrac: undefined, maxWhol: undefined }
const flatten = (style: NumberStyle | null) => (flattenStyle(style) ?? {}) as Grey & object
const box = { alignItems: 'center', justifyContent: 'center' } as const
const text = { fontSize: 16, fontVariant: ['tabular-nums'], textAlign: 'center' } satisfies TextStyle
// below 16 points, a browser zooms in on the field
const field = { fontSize: 16, height: '100%', width: '100%' } as const
