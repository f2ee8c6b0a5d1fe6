import { useEffect, useState } from 'react'
import { named } from '~/client/log'
import { toNavTarget, urlFromNavTarget } from '~/native/navLink'
import { popInitialNotification } from '~/native/notification'
import { platform } from '~/platform'

const log = named('router')

/** The newest link into the app that nobody has followed yet, and how to put another or none in its place. */
export function useLinks(): [url: string | undefined, setUrl: (url: string | undefined) => void] {
  const [url, setUrl] = useState<string>()
  useEffect(() => {
    const offs = [
      platform.host.onURL(setUrl),
      platform.shortcuts.onPress(({ userInfo }) => {
        const shortcut = urlFromNavTarget(toNavTarget(userInfo?.navTarget))
        if (!shortcut) return
        log.debug('shortcut action url:', shortcut)
        setUrl(shortcut)
      }),
    ]
    // whatever has come since is what the user wants now
    void findLaunchLink().then((found) => found && setUrl((newer) => newer ?? found))
    return () => {
      for (const off of offs) off()
    }
  }, [])
  return [url, setUrl]
}

/** Each source gives its link once. */
async function findLaunchLink(): Promise<string | undefined> {
  try {
    const pressed = await popInitialNotification()
    if (typeof pressed?.userInfo.url === 'string' && pressed.userInfo.url) return pressed.userInfo.url
  } catch (error) {
    log.warn('the notification that opened the app can’t be read', error)
  }
  return (await platform.host.getInitialURL()) ?? undefined
}
