import { useMemo } from 'react'
import { nightBeginEnd as usualNight } from '~/client/constants'
import {
  allOf,
  getNightBeginEnd,
  useChildz,
  useLocalConfig,
  useLocalHistoryConfig,
  useTrackTrend,
} from '~/component/model'
import { TrendTimePeriod } from '~/model/trend/timePeriod'
import { lackOf } from '~/model/util/observable'
import type { Maybe } from '~/util/maybe'

/** What every trend of a profile is worked out from. */
export function useTrendData(childKey: Maybe<string>, nowDt: Date) {
  const profiles = useChildz()
  // the key may come from a link: only a profile of the user's is ever asked for
  const child = profiles.childz?.find(({ key }) => key === childKey)
  const config = useLocalConfig()
  const { history, ...periodz } = useTrendPeriod()
  const { period } = periodz
  const days = useTrackTrend({ childKey: child?.key, familyKey: child?.familyKey, nowDt })

  const lack = lackOf(days.trackTrend)
  // before the first sync has ended, a sum isn't early but wrong
  const read = allOf(profiles, config, history, {
    ...days,
    isLoading: days.isLoading || lack === 'past',
    isPartial: Boolean(lack),
  })
  const dayz = read.loaded?.trackTrend
  return {
    ...periodz,
    child,
    childz: profiles.childz,
    /** The profiles are there, and this is none of them. */
    isUnknown: Boolean(profiles.childz) && !child,
    nightBeginEnd: getNightBeginEnd({ child, localConfig: config.localConfig }) ?? usualNight,
    nowDt,
    read,
    /** Absent until everything is read. */
    trendTrackInfo: useMemo(() => period.selectTrackz(dayz), [dayz, period]),
  }
}

export type TrendData = ReturnType<typeof useTrendData>

/** One setting of this device for all trend screens. */
export function useTrendPeriod() {
  const history = useLocalHistoryConfig()
  const storedPeriod = TrendTimePeriod.byKey[history.localHistoryConfig?.trendTimePeriodKey ?? '']
  return {
    history,
    onChangePeriod: (trendTimePeriodKey: string) =>
      void history.rootModel?.user().localHistoryConfig().setItemzAtOnce({ trendTimePeriodKey }),
    period: storedPeriod ?? TrendTimePeriod.initial,
    storedPeriod,
  }
}
