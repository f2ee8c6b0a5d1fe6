import { buildVariant } from '~/native/device'
import { View } from '~/platform/ui'
import { DismissKeyboardButton, IavButton, InputAccessoryView, type InputAccessoryViewProps } from '~/ui/keyboardIav'

export interface EmailIavProps extends Omit<InputAccessoryViewProps, 'nativeID' | 'children'> {
  nativeID?: string | null
  /** Given the text to add to what is typed already. */
  onAppend?: (text: string) => void
}

/** The usual parts of an e-mail address above the keyboard. */
export function EmailIav({ nativeID, onAppend, ...props }: EmailIavProps) {
  return (
    <InputAccessoryView {...props} nativeID={nativeID || EmailIav.nativeID}>
      {texts.map((text) => (
        <IavButton key={text} label={text} onPress={() => onAppend?.(text)} style={{ fontVariant: ['small-caps'] }} />
      ))}
      <View style={{ flex: 1 }} />
      <DismissKeyboardButton />
    </InputAccessoryView>
  )
}
EmailIav.nativeID = 'EmailIav'

const texts = buildVariant === 'debug' ? ['@', 'kuvi', '.com'] : ['@', 'gmail', 'yahoo', '.com']
