import { type ComponentType, type FunctionComponent, useCallback } from 'react'
import { tagEvent } from '~/client/tag'
import { useRootModel } from '~/component/model'
import type { RootModel } from '~/model/rootModel/RootModel'
import { setAppIconBadgeNumber } from '~/native/notification'
import { useNavigation } from '~/navigation'
import { alert, assignStatic } from '~/platform/ui'
import { useWayBack } from './useWayBack'

const UNSENT_WARNING =
  'Some entries are only on this phone and will be lost. To keep them, wait until you have a connection and they have been sent.'

/** Asks first. The log-out runs to its end even when the screen that asked is gone. */
export async function logOut(
  rootModel: Pick<RootModel, 'logOut' | 'user'> | null | undefined,
  texts: { title?: string; message?: string } = {},
): Promise<void> {
  const cancel = () => tagEvent('prompt_logout', { result: 'cancel' })
  const confirm = async () => {
    tagEvent('prompt_logout')
    tagEvent('logout')
    await rootModel?.logOut()
    await setAppIconBadgeNumber(0)
  }
  // when in doubt, it warns
  const hasUnsent = await rootModel
    ?.user()
    .hasUnsent()
    .catch(() => true)
  const question = texts.message ?? 'Log out of Kuvi Baby?'
  alert(
    texts.title ?? 'Log Out',
    hasUnsent ? `${question}\n\n${UNSENT_WARNING}` : question,
    [
      { text: 'Cancel', style: 'cancel', onPress: cancel },
      { text: 'Log Out', style: 'default', onPress: () => void confirm() },
    ],
    { onDismiss: cancel },
  )
}

/** Between signing up and the app there is no step back: going back offers to log out. */
export function useLogOutOnBack(): void {
  const rootModel = useRootModel()
  useWayBack(
    useNavigation(),
    useCallback(() => logOut(rootModel), [rootModel]),
  )
}

/** @public The same as a wrapper. */
export function withLogOutOnBack<P extends object>(Component: ComponentType<P>): FunctionComponent<P> {
  function WithLogOutOnBack(props: P) {
    useLogOutOnBack()
    return <Component {...props} />
  }
  return assignStatic(WithLogOutOnBack, Component)
}
