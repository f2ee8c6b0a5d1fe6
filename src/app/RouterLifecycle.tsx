import { useEffect } from 'react'
import { firebase } from '~/client/firebase'
import { dlog } from '~/client/log'
import { type OpenStamps, setShared, shared } from '~/client/openStamps'
import { tagEvent } from '~/client/tag'
import { recordAppOpen } from '~/model/engagement/rateApp'
import { type AppState, off, on } from '~/model/util/appState'
import { useAuth } from '~/session/auth'
import { now } from '~/util/clock'
import { followTimeZone } from './followTimeZone'
import { LazyCompanions } from './LazyCompanions'

/** The invisible parts that run beside the screens. */
export function RouterLifecycle() {
  const { authState } = useAuth()
  const firstAuth = authState !== null
  useEffect(followTimeZone, [])
  return (
    <>
      <AppMetric />
      <AppDataLoadMetric />
      {firstAuth && <LazyCompanions />}
    </>
  )
}

const log = dlog('component/AppMetric')

/** Counts how often the app is opened. */
export function AppMetric() {
  useEffect(() => {
    const onChange = (state: AppState) => {
      log(state)
      if (state !== 'foreground') return
      tagEvent('app_open')
      recordAppOpen()
    }
    on('change', onChange)
    return () => off('change', onChange)
  }, [])
  return null
}

/** Stamps each opening, so that the home screen can report how long its data took. */
export function AppDataLoadMetric() {
  useEffect(() => {
    const openMs = now().getTime()
    let state: AppState | undefined
    const onChange = (next: AppState) => {
      state = next
      if (state === 'foreground' && isLoggedIn()) tagOpen('openWarmDts')
      else clearOpen('openWarmDts')
    }
    on('change', onChange)
    if (isLoggedIn()) tagOpen('openColdDts')
    else {
      // a stored session may still be on its way: who it belongs to was signed in at the opening
      const stop = firebase.auth.onAuthStateChanged((user) => {
        queueMicrotask(() => stop())
        if (!user) return
        if (state === 'foreground') tagOpen('openWarmDts', openMs)
        tagOpen('openColdDts', openMs)
      })
      return () => {
        stop()
        off('change', onChange)
      }
    }
    return () => off('change', onChange)
  }, [])
  return null
}

const isLoggedIn = () => firebase.auth.currentUser !== null
const clearOpen = (name: keyof OpenStamps) => setShared({ [name]: undefined })
/** An opening that nobody has reported yet stays. */
const tagOpen = (name: keyof OpenStamps, at = now().getTime()) => {
  if (!shared[name]) setShared({ [name]: at })
}
