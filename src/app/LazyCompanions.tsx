import { type ComponentType, useEffect, useState } from 'react'
import { named } from '~/client/log'
import { useRootModel } from '~/component/model'
import { useWatchState } from '~/component/watch'

const log = named('app/LazyCompanions')

/** The watch and the widgets still show what they were last sent, and somebody waits for the home screen. */
const DELAY_MILLIS = 1000

/** Brings in what serves the watch and the widgets, on a phone that has them, once there is something to tell them. It then stays. */
export function LazyCompanions() {
  const watch = useWatchState()
  const isSignedIn = useRootModel() !== null
  const [loaded, setLoaded] = useState<{ Companions: ComponentType }>()
  const isDue = !loaded && watch !== undefined && (isSignedIn || watch.paired)
  useEffect(() => {
    if (!isDue) return
    const load = () => import('~/widget/Companions').then(setLoaded, (error) => log.error('could not load', error))
    const timer = setTimeout(load, DELAY_MILLIS)
    return () => clearTimeout(timer)
  }, [isDue])
  return loaded && <loaded.Companions />
}
