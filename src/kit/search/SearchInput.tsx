/*
 * Draws a controlled text field with an add symbol before it and a clear button after it. The text
 * lives in the parent: typing and clearing both go out through onChange, and the new value comes
 * back as a prop. Texts are cut to a maximum length on the way out, and an empty one becomes null,
 * so the parent has one way to say that there is no text.
 */
import type { Ref } from 'react'
import { Image, TextInput, type TextInputProps, type TextInputRef, View } from '~/platform/ui'
import { image } from '~/static'
import { DismissKeyboardIav } from '~/ui/keyboardIav'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

/** How the keyboard treats what is typed. */
export interface SearchInputSettings
  extends Pick<TextInputProps, 'autoCapitalize' | 'autoCorrect' | 'spellCheck' | 'textContentType'> {
  /**
   * Handed to the TextInput as autoComplete; off unless set.
   */
  autoCompleteType?: TextInputProps['autoComplete']
}
interface Props
  extends SearchInputSettings,
    Pick<TextInputProps, 'onBlur' | 'onFocus' | 'onSubmitEditing' | 'placeholder' | 'testID'> {
  /**
   * Null hides the clear button and shows as an empty field. Spaces alone are a text and arrive as
   * typed.
   */
  value: string | null
  /** Gets null for an empty text. */
  onChange: (text: string | null) => void
  /**
   * Reaches the TextInput with the remaining props, so the parent can blur it.
   */
  ref?: Ref<TextInputRef>
}

/** The field at the head of a search list, for finding a name and for typing a new one. */
export function SearchInput({
  autoCompleteType = 'off',
  autoCorrect = false,
  onChange,
  placeholder,
  spellCheck = true,
  value,
  ...input
}: Props) {
  const ui = useUi()
  const { charcoal50, kuviBlueWhite, whiteSurface } = ui.color
  return (
    <View style={[box, { backgroundColor: whiteSurface, borderColor: ui.color.grayLight }]}>
      <Image source={addImage} style={{ height: 20, marginLeft: 12, tintColor: kuviBlueWhite, width: 20 }} />
      <TextInput
        {...input}
        accessibilityLabel={placeholder}
        autoComplete={autoCompleteType}
        autoCorrect={autoCorrect}
        inputAccessoryViewID={DismissKeyboardIav.nativeID}
        keyboardAppearance={ui.config.dark ? 'dark' : 'default'}
        onChangeText={(text) => onChange(cut(text) || null)}
        placeholder={placeholder}
        placeholderTextColor={charcoal50}
        returnKeyType="done"
        spellCheck={spellCheck}
        style={[field, { color: kuviBlueWhite, fontFamily: ui.fontFamily.sansSerif }]}
        value={value ?? ''}
      />
      {value !== null && (
        <TouchableView
          accessibilityLabel="Clear"
          onPress={() => onChange(null)}
          style={clear}
          testID={input.testID && `${input.testID}!clear`}
        >
          <Image source={closeImage} style={{ height: 18, tintColor: charcoal50, width: 18 }} />
        </TouchableView>
      )}
    </View>
  )
}

/** Whole characters: half an emoji can't be stored. */
const cut = (text: string) => (text.length > MAX_LENGTH ? Array.from(text).slice(0, MAX_LENGTH).join('') : text)
/**
 * Counted in code points once the text is longer than this in UTF-16 units: 127 letters and an
 * emoji have length 129, yet are 128 code points and stay whole.
 */
const MAX_LENGTH = 128

const addImage = image('symbol_add')
const closeImage = image('symbol_close')
const box = {
  alignItems: 'center',
  borderRadius: 22,
  borderWidth: 1,
  flex: 1,
  flexDirection: 'row',
  height: 44,
} as const
/**
 * Without minWidth 0 the input could refuse to shrink below its natural width and push the clear
 * button out.
 */
const field = { alignSelf: 'stretch', flex: 1, fontSize: 16, minWidth: 0, paddingHorizontal: 8 } as const
/**
 * As high as the box inside its borders: 44 less 1 above and below.
 */
const clear = { alignItems: 'center', height: 42, justifyContent: 'center', touchBorderless: true, width: 42 } as const
