/*
 * Joins the measured trends with the user's configuration: what is switched on becomes sections,
 * and all rows share one props object. Both are memoized, so a render that changes none of their
 * inputs hands out the same objects again. The combined read covers the data and the
 * configuration, so a caller has one state to wait for.
 */
import { useCallback, useMemo, useRef } from 'react'
import { allOf, useFamilyUserConfig } from '~/component/model'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import { useNavigation } from '~/navigation'
import { toSubtitle } from '~/track/historyParams'
import type { TrendTypeItem } from '../sum/TrendTypeItem'
import { toTrendSectionz } from '../type/TrendGroup'
import type { TrendData } from '../useTrendData'
import type { TrendRowProps } from './TrendSummaryItem'

/** The sections of a profile's trends, and what all their rows get. */
export function useTrendRows(data: TrendData) {
  const { child, nightBeginEnd, nowDt } = data
  const navigation = useNavigation()
  const config = useFamilyUserConfig({ familyKey: child?.familyKey })
  const { familyUserConfig } = config
  const read = allOf(data.read, config)

  // Renewed on each render, so that a press finds the current child, profiles and period without
  // having them as dependencies. onPress then changes only with navigation and doesn't by itself
  // give the rows new props.
  const latest = useRef(data)
  latest.current = data
  const onPress = useCallback(
    (type: TrendTypeItem) => {
      const { child, childz, period } = latest.current
      if (!child) return
      navigation.navigate('/trend/detail', {
        childKey: child.key,
        familyKey: child.familyKey,
        subtitle: toSubtitle({ childKey: child.key, childz }),
        title: type.title,
        trendTimePeriodKey: period.key,
        trendTypeKey: type.key,
      })
    },
    [navigation],
  )
  const { isPartial } = data.read
  // Held back while the configuration is still loading, even if the data is there.
  const trendTrackInfo = read.isLoading ? undefined : data.trendTrackInfo
  const row: TrendRowProps = useMemo(
    () => ({ isPartial, nightBeginEnd, nowDt, onPress, trendTrackInfo }),
    [isPartial, nightBeginEnd, nowDt, onPress, trendTrackInfo],
  )
  const sectionz = useMemo(
    () => toTrendSectionz(FamilyUserConfigKeyz.from(familyUserConfig, child)),
    [child, familyUserConfig],
  )
  return { read, row, sectionz }
}
