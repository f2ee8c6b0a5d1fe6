import { useMemo } from 'react'
import { Segmented } from '~/component'
import { useChildKey, useChildz, useFamilyUserConfig, useLocalActivityConfig, useTrackzChunk } from '~/component/model'
import { DaySummary } from '~/kit/detail'
import { ScreenSheet } from '~/kit/sheet'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { ScreenProps } from '~/navigation'
import { View, withTime } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { beginOfDay } from '~/util/date'
import { TodaySummaryPeriod } from './todaySummaryPeriod'

/** The sums of today, or of the last 24 hours. */
export const TodaySummaryScreen = (props: ScreenProps<'/activity/todaySummary'>) => <Timed {...props} />
TodaySummaryScreen.navigationOptions = { headerShown: false }

const Timed = withTime(TodaySummary)

function TodaySummary({ navigation, nowDt }: ScreenProps<'/activity/todaySummary'> & { nowDt: Date }) {
  const ui = useUi()
  const { color } = ui
  const { childz } = useChildz()
  const { child, childKey, familyKey } = useChildKey()
  const { familyUserConfig } = useFamilyUserConfig({ familyKey })
  const { localActivityConfig, onChange_localActivityConfig: change } = useLocalActivityConfig()
  const today = beginOfDay(nowDt).getTime()
  const date = useMemo(() => new Date(today), [today])
  const { trackzChunk } = useTrackzChunk({ childKey, date, familyKey })

  const period = TodaySummaryPeriod.of(localActivityConfig?.todaySummaryPeriodKey)
  const { dDate, dNextDate } = period.getDateNextDate(date, nowDt)
  const isReady = child && childz && localActivityConfig && trackzChunk && familyUserConfig
  const trackTypeKeyz = FamilyUserConfigKeyz.from(familyUserConfig, child).trackTypeKeyz.filter(
    (key) => TrackType.byKey[key].inToday,
  )
  const trackz = isReady
    ? trackzChunk.filter(
        (track) =>
          trackTypeKeyz.includes(track.trackTypeKey) &&
          TrackType.byKey[track.trackTypeKey].inDt(track, dDate, dNextDate),
      )
    : []
  const close = () => navigation.goBack()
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
          onChange={(key) => void change({ todaySummaryPeriodKey: key })}
          testID="period"
          value={period.key}
        />
      </View>
      <Sep />
      {/* "No activity" would be wrong for as long as nobody knows */}
      {isReady && (
        <DaySummary
          beginDts={dDate.getTime()}
          endDts={dNextDate.getTime()}
          nowDt={nowDt}
          trackTypeKeyz={trackTypeKeyz}
          trackz={trackz}
        />
      )}
    </ScreenSheet>
  )
}
