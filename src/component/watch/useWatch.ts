/** The session with the companion watch as screens see it. Where a phone has no watch, there are no values. */
import { useEffect, useState } from 'react'
import { platform, type Watch } from '~/platform'
import { isObject } from '~/util/value'

export const isSupported = platform.watch?.isSupported === true

export const useWatchState = () => useWatch('state', toState)
export const useWatchApplicationContext = () => useWatch('applicationContext', toContext)
export const useWatchDeviceInfo = () => useWatch('applicationContext', toDeviceInfo)

/** Reads the watch now, and again after each such event. `read` must be the same function at every draw. */
function useWatch<T>(event: 'state' | 'applicationContext', read: (watch: Watch) => T): T | undefined {
  const [value, setValue] = useState(() => platform.watch && read(platform.watch))
  useEffect(() => {
    const { watch } = platform
    if (!watch) return
    const update = () => setValue(read(watch))
    update()
    return watch.on(event, update)
  }, [event, read])
  return value
}

const toState = ({
  activationState,
  complicationEnabled,
  paired,
  reachable,
  watchAppInstalled,
  watchDeviceId,
}: Watch) => ({
  activationState,
  complicationEnabled,
  paired,
  reachable,
  watchAppInstalled,
  watchDeviceId,
})

const toContext = (watch: Watch) => watch.receivedApplicationContext

function toDeviceInfo({ receivedApplicationContext }: Watch) {
  const device = receivedApplicationContext?.device
  if (!isObject(device)) return undefined
  return { model: text(device.model), name: text(device.name), osVersion: text(device.osVersion) }
}

const text = (value: unknown) => (typeof value === 'string' ? value : undefined)
