import { useLayoutEffect } from 'react'
import {
  allOf,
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
  const summary = useTrackSummary({ childKey, childz, familyKey, localConfig, nowDt })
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

/** Draws nothing; has the data read while the app still decides what to show, so that the home screen comes up filled. */
export function HomeData({ onRead }: { onRead: () => void }) {
  const { error, isLoading } = useHomeData(useNow()).cards
  const isOver = !isLoading || error !== null
  useLayoutEffect(() => {
    if (isOver) onRead()
  }, [isOver, onRead])
  return null
}
