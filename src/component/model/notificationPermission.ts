/** Whether notifications may be shown, read again each time the app comes back: the user may have been to the settings. */
import { useCallback, useEffect, useRef, useState } from 'react'
import { named } from '~/client/log'
import type { RootModel } from '~/model/rootModel/RootModel'
import { type AppState, off, on } from '~/model/util/appState'
import { checkPermissions, type PermissionState, requestPermissions } from '~/native/notification'
import { platform } from '~/platform'
import { useRootModel } from './rootModel'

const log = named('component/model/withNotificationPermission')

export function useNotificationPermission(): { notificationPermission: PermissionState | null; isLoading: boolean } {
  const [notificationPermission] = useChecked()
  return { notificationPermission, isLoading: notificationPermission === null }
}

function useChecked() {
  const [permission, setPermission] = useState<PermissionState | null>(null)
  useEffect(() => {
    let gone = false
    const check = async () => {
      const permission = await checkPermissions()
      if (gone) return
      log.debug('checkPermissions', permission)
      setPermission((old) => (old && isSame(old, permission) ? old : permission))
    }
    const onChange = (appState: AppState) => void (appState === 'foreground' && check())
    on('change', onChange)
    const offObstacle = platform.notifications.onObstacleChange(check)
    // in the background no event has asked yet
    if (platform.host.appState() === 'background') void check()
    return () => {
      gone = true
      off('change', onChange)
      offObstacle()
    }
  }, [])
  return [permission, setPermission] as const
}

const isSame = (a: PermissionState, b: PermissionState) =>
  a.alert === b.alert && a.alarm === b.alarm && a.prompted === b.prompted && a.obstacle?.reason === b.obstacle?.reason

/**
 * The permission, the function that asks for it, and `pushObstacle`: why nothing can ring here while the app is closed, with the
 * sentence to show. There may be one although the permission is given.
 */
export function useNotificationPermissionRequest(given?: RootModel | null) {
  const context = useRootModel()
  const rootModel = given ?? context
  const [permission, setPermission] = useChecked()
  const asking = useRef(false)
  const mounted = useRef(false)
  useEffect(() => {
    mounted.current = true
    return () => {
      mounted.current = false
    }
  }, [])
  const request = useCallback(async () => {
    if (asking.current) return
    asking.current = true
    const answer = await requestPermissions()
    asking.current = false
    log.debug('onRequestNotificationPermission', answer)
    if (!mounted.current) return
    setPermission(answer)
    const granted = answer.alert && answer.alarm
    // refused without a question: only the system's settings can change it now
    if (!granted && 'skipped' in answer && answer.skipped)
      await platform.host.openSettings(answer.alert ? undefined : 'notifications')
    else if (answer.alert) await rootModel?.user().pushTokenManager().updateToken()
  }, [rootModel, setPermission])
  return {
    notificationPermission: permission,
    onRequestNotificationPermission: request,
    pushObstacle: permission?.obstacle,
  }
}
