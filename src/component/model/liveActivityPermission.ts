/** Whether timers may show on the lock screen, read again each time the app comes back: the user may have been to the settings. */
import { useCallback, useEffect, useRef, useState } from 'react'
import { named } from '~/client/log'
import { type AppState, off, on } from '~/model/util/appState'
import { checkLiveActivityPermissions } from '~/native/liveActivities'
import { platform } from '~/platform'

const log = named('component/model/withLiveActivityPermission')

/** Both values are null until the first check has answered. Asking opens the system's settings: there is no question to show. */
export function useLiveActivityPermission() {
  const [permission, setPermission] = useState<{ enabled: boolean; supported: boolean } | null>(null)
  const check = useCallback(async () => {
    const answer = await checkLiveActivityPermissions()
    log.debug('checkLiveActivityPermissions', answer)
    setPermission(answer)
  }, [])
  useEffect(() => {
    const onChange = (appState: AppState) => void (appState === 'foreground' && check())
    on('change', onChange)
    void check()
    return () => off('change', onChange)
  }, [check])

  const asking = useRef(false)
  const request = useCallback(async () => {
    if (asking.current) return
    asking.current = true
    await platform.host.openSettings().catch((error) => log.error('openSettings errored', error))
    asking.current = false
    await check()
  }, [check])

  return {
    liveActivityPermission: permission,
    hasLiveActivityPermission: permission?.enabled ?? null,
    onRequestLiveActivityPermission: request,
  }
}
