import { type ComponentType, type FunctionComponent, useCallback } from 'react'
import { tagEvent } from '~/client/tag'
import { withRootModel } from '~/component/model'
import type { RootModel } from '~/model/rootModel/RootModel'
import { setAppIconBadgeNumber } from '~/native/notification'
import type { Navigation } from '~/navigation'
import { alert, assignStatic } from '~/platform/ui'
import { useWayBack } from './useWayBack'

/** Asks first. The log-out runs to its end even when the screen that asked is gone. */
export function logOut(
  rootModel: Pick<RootModel, 'logOut'> | null | undefined,
  texts: { title?: string; message?: string } = {},
): void {
  const cancel = () => tagEvent('prompt_logout', { result: 'cancel' })
  const confirm = async () => {
    tagEvent('prompt_logout')
    tagEvent('logout')
    await rootModel?.logOut()
    await setAppIconBadgeNumber(0)
  }
  alert(
    texts.title ?? 'Log Out',
    texts.message ?? 'Log out of Kuvi Baby?',
    [
      { text: 'Cancel', style: 'cancel', onPress: cancel },
      { text: 'Log Out', style: 'default', onPress: () => void confirm() },
    ],
    { onDismiss: cancel },
  )
}

interface Props {
  navigation: Pick<Navigation, 'setOptions'>
  rootModel: RootModel | null
}

/** Between signing up and the app there is no step back: going back offers to log out. */
export function withLogOutOnBack<P extends object>(
  Component: ComponentType<P>,
): FunctionComponent<Omit<P, 'rootModel'> & Pick<Props, 'navigation'>> {
  function WithLogOutOnBack(props: Props) {
    const { navigation, rootModel } = props
    useWayBack(
      navigation,
      useCallback(() => logOut(rootModel), [rootModel]),
    )
    return <Component {...(props as unknown as P)} />
  }
  return assignStatic(withRootModel(WithLogOutOnBack), Component) as unknown as ReturnType<typeof withLogOutOnBack<P>>
}
