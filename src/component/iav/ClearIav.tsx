import { View } from '~/platform/ui'
import { DismissKeyboardButton, IavButton, InputAccessoryView, type InputAccessoryViewProps } from '~/ui/keyboardIav'

export interface ClearIavProps extends Omit<InputAccessoryViewProps, 'nativeID' | 'children'> {
  nativeID?: string | null
  onClear?: () => void
}

/** "Clear" above the keyboard. */
export function ClearIav({ nativeID, onClear, ...props }: ClearIavProps) {
  return (
    <InputAccessoryView {...props} nativeID={nativeID ?? ClearIav.nativeID}>
      <View style={{ flex: 1 }} />
      <IavButton label="Clear" onPress={onClear} />
      <DismissKeyboardButton />
    </InputAccessoryView>
  )
}
ClearIav.nativeID = 'ClearIav'
