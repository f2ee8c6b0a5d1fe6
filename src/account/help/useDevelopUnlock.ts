import { useEffect, useState } from 'react'
import { named } from '~/client/log'
import { platform } from '~/platform'

const log = named('account/useDevelopUnlock')
/** Of the device, whoever is signed in. */
const KEY = 'develop'

/** Whether the way to the developer pages shows, and what switches that. */
export function useDevelopUnlock() {
  const [developEnabled, setEnabled] = useState(false)
  useEffect(() => {
    platform.prefs.get(KEY).then(
      (text) => setEnabled(text === 'true'),
      (error) => log.warn('not read', error),
    )
  }, [])
  const unlockDevelop = () => {
    setEnabled(!developEnabled)
    const stored = developEnabled ? platform.prefs.clear(KEY) : platform.prefs.set(KEY, 'true')
    stored.catch((error) => log.warn('not stored', error))
  }
  return { developEnabled, unlockDevelop }
}
