import { useRoute } from '@react-navigation/native'
import { type ReactNode, useLayoutEffect } from 'react'
import { plat, useUi } from '~/ui/uiConfig'
import { BackSymbol } from '../nav/backImage'
import { HeaderButton } from '../nav/HeaderButton'
import { HeaderLeftButton } from '../nav/HeaderLeftButton'

interface Props {
  readonly navigation: { setOptions(options: { headerLeft(): ReactNode; headerRight(): ReactNode }): void }
  readonly onCancel: () => unknown
  /** Null while the form can't be saved. */
  readonly onSave: (() => unknown) | null
}
interface Options {
  /** On iOS, a word in place of the back arrow. */
  cancelLabel?: string
  /** Null for no button. */
  saveLabel?: string | null
}

/** Makes the navigator's header cancel and save a form screen: `useFormHeader(props)`. A sheet draws a header of its own. */
export function useFormHeader(
  { navigation, onCancel, onSave }: Props,
  { cancelLabel, saveLabel = 'Save' }: Options = {},
) {
  const { charcoal50, kuviBlueWhite } = useUi().color
  const { name } = useRoute()
  useLayoutEffect(() => {
    const style = { color: kuviBlueWhite, disabledColor: charcoal50 }
    const cancel = { onPress: () => onCancel(), testID: `${name}#!headerLeft` }
    const save = { onPress: onSave && (() => onSave()), testID: `${name}#!headerRight` }
    const back = (
      <HeaderLeftButton
        {...cancel}
        backImage={plat(<BackSymbol tintColor={kuviBlueWhite} />, null)}
        tintColor={kuviBlueWhite}
      />
    )
    navigation.setOptions({
      headerLeft: () =>
        cancelLabel ? plat(<HeaderButton {...cancel} label={cancelLabel} style={style} />, back) : back,
      headerRight: () => saveLabel && <HeaderButton {...save} label={saveLabel} style={style} />,
    })
  }, [cancelLabel, charcoal50, kuviBlueWhite, name, navigation, onCancel, onSave, saveLabel])
}
