import { useLayoutEffect } from 'react'
import {
  useChildAvatarz,
  useChildKey,
  useChildz,
  useFamilyUserConfig,
  useLocalActivityConfig,
  useLocalConfig,
  useReminderz,
  useTrackSummary,
} from '~/component/model'
import { withTime } from '~/platform/ui'

/** Everything that the home screen shows of the selected profile. */
export function useHomeData(nowDt: Date) {
  const { childz } = useChildz()
  const { child, childKey, familyKey } = useChildKey()
  const { childAvatarz } = useChildAvatarz()
  const { familyUserConfig } = useFamilyUserConfig({ familyKey })
  const { localConfig } = useLocalConfig()
  const { localActivityConfig, onChange_localActivityConfig: changeConfig } = useLocalActivityConfig()
  const { reminderz } = useReminderz()
  const { trackSummary } = useTrackSummary({ childKey, childz, familyKey, localConfig, nowDt })
  return {
    changeConfig,
    child,
    childAvatarz,
    childKey,
    childz,
    familyKey,
    familyUserConfig,
    localActivityConfig,
    reminderz,
    trackSummary,
  }
}

/** Draws nothing; has the data read while the app still decides what to show, so that the home screen comes up filled. */
export const HomeData = withTime(({ nowDt, onRead }: { nowDt: Date; onRead: () => void }) => {
  const { child, familyUserConfig, reminderz, trackSummary } = useHomeData(nowDt)
  const isRead = Boolean(child && familyUserConfig && reminderz && trackSummary)
  useLayoutEffect(() => {
    if (isRead) onRead()
  }, [isRead, onRead])
  return null
})
