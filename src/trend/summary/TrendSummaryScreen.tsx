import { memo, useDeferredValue } from 'react'
import { Button } from '~/component'
import { ReadFailure, useChildAvatarz, useChildKey, usePauseOnBlur } from '~/component/model'
import { Header, type HeaderProps } from '~/kit/profile'
import { TrendTimePeriod } from '~/model/trend/timePeriod'
import type { ScreenProps } from '~/navigation'
import { useNow, View } from '~/platform/ui'
import { toProfilePageParams } from '~/track/historyParams'
import { Screen, StatusBar } from '~/ui/Screen'
import { EmptyText } from '~/ui/text'
import { scr } from '~/ui/uiConfig'
import { PillSegmented, PillSegmentedSmall } from '../PillSegmented'
import { type TrendData, useTrendData } from '../useTrendData'
import { TrendSection } from './TrendSection'
import type { TrendRowProps } from './TrendSummaryItem'
import { useTrendRows } from './useTrendRows'

/** The third tab: every trend of what the profile records, over the chosen period. */
export function TrendSummaryScreen({ navigation }: ScreenProps<'/trend'>) {
  return <PausableTrends navigation={navigation} nowDt={useNow()} pauseOnBlur={usePauseOnBlur(navigation)} />
}
TrendSummaryScreen.navigationOptions = { headerShown: false, title: 'Trends' }

interface Props extends Pick<ScreenProps<'/trend'>, 'navigation'> {
  nowDt: Date
  pauseOnBlur: boolean
}

function Trends({ navigation, nowDt }: Props) {
  const { childKey } = useChildKey()
  const { childAvatarz } = useChildAvatarz()
  const data = useTrendData(childKey, nowDt)
  const latest = { ...useTrendRows(data), childAvatarz, childKey, data, navigation }
  // what is in sight comes first: the lower sections, and the whole tab while another screen covers it, follow when there is time
  const later = useDeferredValue<typeof latest | null>(latest, null)
  return <TrendList {...(later && !navigation.isFocused() ? later : latest)} lowerRow={later?.row} />
}

interface ListProps extends ReturnType<typeof useTrendRows>, Pick<HeaderProps, 'childAvatarz' | 'childKey'> {
  data: TrendData
  lowerRow: TrendRowProps | undefined
  navigation: Props['navigation']
}

const TrendList = memo(function TrendList({ data, lowerRow, navigation, read, row, sectionz, ...profile }: ListProps) {
  const { child, childz, nowDt, onChangePeriod, period } = data
  const isEmpty = sectionz.length === 0
  const PeriodControl = scr(PillSegmented, PillSegmentedSmall)

  const editActivities = () => {
    if (child)
      navigation.navigate(
        '/account/family/trackConfig',
        toProfilePageParams({ childKey: child.key, childz, familyKey: child.familyKey }),
      )
  }
  return (
    <Screen statusBar={<StatusBar />}>
      <Header
        {...profile}
        childz={childz}
        infoChildren={
          isEmpty ? null : (
            <View style={{ marginLeft: 'auto' }}>
              <PeriodControl
                data={TrendTimePeriod.allData}
                onChange={onChangePeriod}
                tagClick="timePeriod_trend"
                value={period.key}
              />
            </View>
          )
        }
        isPartial={read.isPartial}
        navigation={navigation}
        nowDt={nowDt}
      />
      <ReadFailure of={read} />
      {isEmpty && <EmptyTrend onPress={editActivities} />}
      <View style={{ gap: 28 }}>
        {sectionz.map(({ key, label, typez }, at) => {
          const shown = at === 0 ? row : lowerRow
          return shown && <TrendSection {...shown} key={key} label={label} tagBase="trend" typez={typez} />
        })}
      </View>
    </Screen>
  )
})

/** While the screen is covered, the clock alone doesn't draw it again. */
const PausableTrends = memo(Trends, (_, next) => next.pauseOnBlur)

function EmptyTrend({ onPress }: { onPress(): void }) {
  return (
    <View style={{ alignItems: 'center', gap: 32, paddingHorizontal: 32 }}>
      <EmptyText lineHeight={38} size={30}>
        There are no trends for the enabled activities
      </EmptyText>
      <Button label="Edit Activities" onPress={onPress} tagClick="empty_trend" testID="emptyTrend" />
    </View>
  )
}
