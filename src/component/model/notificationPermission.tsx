/** Whether notifications may be shown, read again each time the app comes back: the user may have been to the settings. */
import { type ComponentType, useCallback, useEffect, useRef, useState } from 'react'
import { named } from '~/client/log'
import type { RootModel } from '~/model/rootModel/RootModel'
import { type AppState, off, on } from '~/model/util/appState'
import { ModelStatus } from '~/model/util/observable'
import { checkPermissions, type PermissionState, requestPermissions } from '~/native/notification'
import { platform } from '~/platform'
import { assignStatic } from '~/platform/ui'
import { useRootModel } from './rootModel'
import type { PropNames } from './withModel'

const log = named('component/model/withNotificationPermission')

/**
 * Starts a check of its own through `useChecked`, so two components using this hook each hold
 * their own answer. Null means no answer yet: `isLoading` turns false with the first one, even if
 * it refuses everything.
 */
export function useNotificationPermission(): { notificationPermission: PermissionState | null; isLoading: boolean } {
  const [notificationPermission] = useChecked()
  return { notificationPermission, isLoading: notificationPermission === null }
}

/**
 * Shared by both hooks. It asks `checkPermissions` when the app turns to the foreground, when an
 * obstacle changes, and at mount if the app is in the background. The setter goes out as well, so
 * that the answer to a request can be stored without another check.
 */
function useChecked() {
  const [permission, setPermission] = useState<PermissionState | null>(null)
  useEffect(() => {
    // Belongs to this run of the effect. A check still waiting when the component goes away finds
    // it true and leaves the state alone.
    let gone = false
    const check = async () => {
      const permission = await checkPermissions()
      if (gone) return
      log.debug('checkPermissions', permission)
      // Returning the old object lets React skip the redraw, and keeps its identity for anything
      // that depends on it.
      setPermission((old) => (old && isSame(old, permission) ? old : permission))
    }
    const onChange = (appState: AppState) => void (appState === 'foreground' && check())
    on('change', onChange)
    const offObstacle = platform.notifications.onObstacleChange(check)
    // in the background no event has asked yet
    if (platform.host.appState() === 'background') void check()
    return () => {
      gone = true
      // Needs the very function that `on` was given, hence the constant.
      off('change', onChange)
      offObstacle()
    }
  }, [])
  return [permission, setPermission] as const
}

/**
 * Of an obstacle only the reason counts: a new object with the same reason keeps the old state.
 * Two missing obstacles are equal too, as undefined equals undefined.
 */
const isSame = (a: PermissionState, b: PermissionState) =>
  a.alert === b.alert && a.alarm === b.alarm && a.prompted === b.prompted && a.obstacle?.reason === b.obstacle?.reason

/**
 * The permission, the function that asks for it, and `pushObstacle`: why nothing can ring here while the app is closed, with the
 * sentence to show. There may be one although the permission is given.
 */
export function useNotificationPermissionRequest(given?: RootModel | null) {
  const context = useRootModel()
  // A null given from outside also falls back to the context.
  const rootModel = given ?? context
  const [permission, setPermission] = useChecked()
  // A ref changes at once, without waiting for a redraw, so a second tap while the question is
  // open returns before it asks again.
  const asking = useRef(false)
  const mounted = useRef(false)
  useEffect(() => {
    // Set in the effect and not just at the start, because React's strict mode runs cleanup and
    // effect once more, which would otherwise leave it false.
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
    // Once the component is gone, the answer opens no settings and updates no token.
    if (!mounted.current) return
    setPermission(answer)
    // Both are needed. With alert true, alarm false and skipped true, the settings open without a
    // section; with alert false and skipped true, at 'notifications'. With alert true and nothing
    // skipped, the push token is updated even if alarm is false.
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

type Asking = { onRequestNotificationPermission?: () => Promise<void> }

/** Passes the permission under one name, or with its status under two, and `onRequestNotificationPermission`. */
export function withNotificationPermission<
  P extends object,
  Value extends string = 'notificationPermission',
  Status extends string = never,
>(
  Component: ComponentType<P>,
  names: Value | Partial<PropNames<Value, Status>> = 'notificationPermission' as Value,
): ComponentType<Omit<P, Value | Status | keyof Asking | 'rootModel'> & Asking & { rootModel?: RootModel | null }> {
  // A plain string names only the value, so no status is passed. A pair without `value` passes the
  // status alone.
  const { status, value }: Partial<PropNames> = typeof names === 'string' ? { value: names } : names
  type Outer = Omit<P, Value | Status | keyof Asking | 'rootModel'> & Asking & { rootModel?: RootModel | null }
  function WithNotificationPermission(props: Outer) {
    const { notificationPermission, onRequestNotificationPermission } = useNotificationPermissionRequest(
      props.rootModel,
    )
    // Spreading an undefined name adds nothing. The status is LOADED as soon as there is an
    // answer, also when it is a refusal.
    const given = {
      ...(status && { [status]: notificationPermission ? ModelStatus.LOADED : ModelStatus.LOADING }),
      ...(value && { [value]: notificationPermission }),
    }
    // The order decides: a request function from outside replaces the hook's, while the permission
    // read here replaces a property of the same name.
    return <Component onRequestNotificationPermission={onRequestNotificationPermission} {...(props as P)} {...given} />
  }
  return assignStatic(WithNotificationPermission, Component)
}

/** Also passes `hasNotificationPermission`: null until it is known. */
export function withHasNotificationPermission<P extends object>(Component: ComponentType<P>) {
  function WithHasNotificationPermission(props: P & { notificationPermission?: PermissionState | null }) {
    // Comes from the wrapper put around this one below, under its default name. Alert true with
    // alarm false gives false; no answer yet gives null, so that waiting doesn't look like a
    // refusal.
    const { notificationPermission } = props
    return (
      <Component
        {...props}
        hasNotificationPermission={
          notificationPermission ? notificationPermission.alert && notificationPermission.alarm : null
        }
      />
    )
  }
  return withNotificationPermission<Omit<P, 'hasNotificationPermission'>>(
    assignStatic(WithHasNotificationPermission, Component) as ComponentType<Omit<P, 'hasNotificationPermission'>>,
  )
}
