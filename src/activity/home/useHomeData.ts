import { useLayoutEffect, useRef } from 'react'
import {
  allOf,
  type Read,
  useChildAvatarz,
  useChildKey,
  useChildz,
  useFamilyUserConfig,
  useLocalActivityConfig,
  useLocalConfig,
  useReminderz,
  useTrackSummary,
} from '~/component/model'
import { useNow } from '~/platform/ui'

/** Everything that the home screen shows of the selected profile. */
export function useHomeData(nowDt: Date) {
  const profile = useChildKey()
  const { childz } = useChildz()
  const { child, childKey, familyKey } = profile
  const { childAvatarz } = useChildAvatarz()
  const config = useFamilyUserConfig({ familyKey })
  const { localConfig } = useLocalConfig()
  const { localActivityConfig, onChange_localActivityConfig: changeConfig } = useLocalActivityConfig()
  const reminders = useReminderz()
  const newest = useTrackSummary({ childKey, childz, familyKey, localConfig, nowDt })
  const summary = useSteady(newest, newest.rootModel, familyKey, childKey)
  return {
    /** What the cards can't do without. */
    cards: allOf(profile, config, reminders, summary),
    changeConfig,
    child,
    childAvatarz,
    childKey,
    childz,
    familyKey,
    familyUserConfig: config.familyUserConfig,
    localActivityConfig,
    reminderz: reminders.reminderz,
    trackSummary: summary.trackSummary,
  }
}

/**
 * The summary begins anew each morning, evening and midnight. Until the next one is read, the last one of the same profile stands:
 * all cards would go empty for a moment. After a failure it doesn't, since nothing keeps it up to date any more.
 */
function useSteady<R extends Read>(read: R, ...of: readonly unknown[]): R {
  const last = useRef({ of, read })
  const isSame = of.every((each, at) => each === last.current.of[at])
  if (isSame && last.current.read.loaded && read.isLoading && !read.error) return last.current.read
  last.current = { of, read }
  return read
}

/** Draws nothing; has the data read while the app still decides what to show, so that the home screen comes up filled. */
export function HomeData({ onRead }: { onRead: () => void }) {
  const { error, isLoading } = useHomeData(useNow()).cards
  const isOver = !isLoading || error !== null
  useLayoutEffect(() => {
    if (isOver) onRead()
  }, [isOver, onRead])
  return null
}
