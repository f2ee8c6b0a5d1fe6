/*
 * Shows the totals of one child for a period that the user can switch. The stored period key gives
 * the bounds, the config gives the kinds to count, and both narrow the loaded records before
 * `DaySummary` adds them up. The choice is written back to the local settings, from which the next
 * render takes it.
 */
import { Segmented } from '~/component'
import { Loaded, useChildKey, useFamilyUserConfig, useLocalActivityConfig, useTrackzChunk } from '~/component/model'
import { DaySummary } from '~/kit/detail'
import { ScreenSheet } from '~/kit/sheet'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import { lackOf } from '~/model/util/observable'
import type { ScreenProps } from '~/navigation'
import { useNow, View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { beginOfDay } from '~/util/date'
import { isInPeriod, TodaySummaryPeriod } from './todaySummaryPeriod'

/** The sums of today, or of the last 24 hours. */
export function TodaySummaryScreen({ navigation }: ScreenProps<'/activity/todaySummary'>) {
  const { color } = useUi()
  const nowDt = useNow()
  const date = beginOfDay(nowDt)
  const profile = useChildKey()
  const { childKey, familyKey } = profile
  const config = useFamilyUserConfig({ familyKey })
  const records = useTrackzChunk({ childKey, date, familyKey })
  const settings = useLocalActivityConfig()
  // A missing or unknown key falls back to the first period, today.
  const period = TodaySummaryPeriod.of(settings.localActivityConfig?.todaySummaryPeriodKey)
  // At 15:00 the 24-hour period runs from 15:01 yesterday to 15:01 today, the end excluded.
  const { dDate, dNextDate } = period.getDateNextDate(date, nowDt)
  const keyz = FamilyUserConfigKeyz.from(config.familyUserConfig, profile.child).trackTypeKeyz.filter(
    (key) => TrackType.byKey[key].inToday,
  )
  // Stays undefined while there are no records to filter, which is different from an empty list.
  const trackz = records.trackzChunk?.filter(
    (track) => keyz.includes(track.trackTypeKey) && isInPeriod(track, dDate, dNextDate),
  )
  // the entries of other days say nothing about this one
  const isUnknown = trackz?.length === 0 && lackOf(records.trackzChunk) !== undefined
  const close = () => navigation.goBack()
  // The period switch lies outside `Loaded`, so it doesn't wait for the records. An empty result
  // that can't be relied on yet is passed on as loading, so that it isn't shown as a day without
  // activity.
  return (
    <ScreenSheet
      headerBackOnPress={close}
      headerStyle={{ backgroundColor: color.dandelionDark, color: color.kuviBlueWhite }}
      headerTitleStyle={{ color: color.kuviBlueWhite }}
      navigation={navigation}
      onDismiss={close}
      title="Summary"
    >
      <Sep />
      <View style={{ backgroundColor: color.whiteSurface, padding: 16 }}>
        <Segmented
          accessibilityLabel="Period"
          data={TodaySummaryPeriod.all.map(({ key, label }) => ({ label, value: key }))}
          onChange={(key) => void settings.onChange_localActivityConfig({ todaySummaryPeriodKey: key })}
          testID="period"
          value={period.key}
        />
      </View>
      <Sep />
      <Loaded of={[profile, config, isUnknown ? { ...records, isLoading: true } : records, settings]}>
        {() => (
          <DaySummary
            beginDts={dDate.getTime()}
            endDts={dNextDate.getTime()}
            nowDt={nowDt}
            trackTypeKeyz={keyz}
            trackz={trackz}
          />
        )}
      </Loaded>
    </ScreenSheet>
  )
}
// The sheet draws its own header, so the navigator's would be a second one.
TodaySummaryScreen.navigationOptions = { headerShown: false }
