import { useCallback, useEffect, useState } from 'react'
import { HomeData } from '~/activity/home/useHomeData'
import { ActivityCardList } from '~/dynamic/card/ActivityCardList'
import { PageStoreProvider } from '~/dynamic/store/PageStoreProvider'
import './features'
import { PartsContext, plainParts } from '~/router/parts'
import { RouterOf } from '~/router/RouterOf'
import { useSession } from './useSession'

/** Reading takes a few milliseconds; whatever holds it up longer must not hold up the app. */
const LONGEST_READ_MILLIS = 500

const parts = { ...plainParts, ActivityCardList, PageStoreProvider }

/** All screens of the app. */
export function Router() {
  const session = useSession()
  const [isHomeRead, setHomeRead] = useState(false)
  const onRead = useCallback(() => setHomeRead(true), [])
  // drawing the home screen empty first takes longer than reading what fills it
  const isReadingHome = !isHomeRead && session.isOnboarded && Boolean(session.profiles.childz?.length)
  useEffect(() => {
    if (!isReadingHome) return
    const timer = setTimeout(onRead, LONGEST_READ_MILLIS)
    return () => clearTimeout(timer)
  }, [isReadingHome, onRead])
  return (
    <PartsContext value={parts}>
      <HomeData onRead={onRead} />
      <RouterOf session={{ ...session, isReadingHome }} />
    </PartsContext>
  )
}
