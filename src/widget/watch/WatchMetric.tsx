import { useEffect } from 'react'
import { named } from '~/client/log'
import { tagEvent } from '~/client/tag'
import { useWatchApplicationContext, useWatchState } from '~/component/watch'
import { LocalStorageMapModel } from '~/model/util'
import { createAsyncQueue } from '~/util/async'
import { type Received, toReceived } from './received'

const log = named('component/watch/WatchMetric')

/** Counts how often the watch's app is installed, removed and opened. */
export function WatchMetric() {
  const state = useWatchState()
  const context = useWatchApplicationContext()
  const isActivated = state?.activationState === 'activated'
  const appInstalled = Boolean(state?.watchAppInstalled)
  const { lastOpenDt } = toReceived(context)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the context changes with every record, which is no opening
  useEffect(() => {
    if (isActivated) reportWatch(appInstalled, toReceived(context)).catch((error) => log.warn('update', error))
  }, [isActivated, appInstalled, lastOpenDt])
  return null
}

interface Reported {
  appInstalled?: boolean
  deviceId?: string
  lastOpenDt?: number
}

// or two reports would both compare with what was stored before either
const inTurn = createAsyncQueue()

/** Tells what is new since the last report. Everything about another watch is new. */
export const reportWatch = (appInstalled: boolean, { deviceKey, deviceFacts, lastOpenDt }: Received): Promise<void> =>
  inTurn.add(async () => {
    const store = new LocalStorageMapModel<Reported>('watchmetric')
    const stored = await store.get()
    const before = deviceKey === null || deviceKey === stored.deviceId ? stored : {}
    if (appInstalled !== Boolean(before.appInstalled))
      tagEvent(appInstalled ? 'watch_install' : 'watch_uninstall', deviceFacts)
    if (lastOpenDt !== null && lastOpenDt !== before.lastOpenDt)
      tagEvent('watch_open', { at: lastOpenDt, ...deviceFacts })
    await store.setItemz({ appInstalled, deviceId: deviceKey, lastOpenDt })
  })
