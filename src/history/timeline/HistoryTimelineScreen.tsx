import { memo, useMemo, useRef, useState } from 'react'
import { Toast } from '~/component'
import {
  getNightBeginEnd,
  Loaded,
  useChildAvatarz,
  useChildKey,
  useChildz,
  useFamilyUserConfig,
  useLocalConfig,
  useLocalHistoryConfig,
  usePauseOnBlur,
} from '~/component/model'
import type { CalendarListRef } from '~/kit/calendar'
import { Header } from '~/kit/profile'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { ScreenProps } from '~/navigation'
import { useNow } from '~/platform/ui'
import { Screen, StatusBar } from '~/ui/Screen'
import { CompareBabyHistoryHint } from '../compare/CompareBabyHistoryHint'
import { CompareTimeline } from '../compare/CompareTimeline'
import { isBaby, toComparison } from '../compare/comparison'
import { applyFilter, readFilter } from '../filter/historyFilter'
import { GeneralTimeline } from './GeneralTimeline'
import { HistoryButtons } from './HistoryButtons'

/** The second tab: the days of a profile side by side, or those of two babies at the same age. */
export function HistoryTimelineScreen(props: ScreenProps<'/history'>) {
  return <PausableHistory {...props} nowDt={useNow()} pauseOnBlur={usePauseOnBlur(props.navigation)} />
}
HistoryTimelineScreen.navigationOptions = { headerShown: false, title: 'History' }

interface Props extends ScreenProps<'/history'> {
  nowDt: Date
  pauseOnBlur: boolean
}

function History({ navigation, nowDt, route }: Props) {
  const selected = useChildKey()
  const { child, childKey, familyKey } = selected
  const { childz } = useChildz()
  const { childAvatarz } = useChildAvatarz()
  const settings = useLocalConfig()
  const historySettings = useLocalHistoryConfig()
  const config = useFamilyUserConfig({ familyKey })
  const { localConfig } = settings

  const { familyUserConfig } = config
  const storedFilter = historySettings.localHistoryConfig?.historyFilter
  const { filterCount, matchTrackInfo, trackTypeKeyz } = useMemo(() => {
    const enabled = FamilyUserConfigKeyz.from(familyUserConfig, child)
    return { ...applyFilter(readFilter(storedFilter), enabled), trackTypeKeyz: enabled.trackTypeKeyz }
  }, [child, familyUserConfig, storedFilter])

  const listRef = useRef<CalendarListRef>(null)
  const scrollIndex = useRef(0)
  const [selectedKey, onChangeSelectedKey] = useState<string | null>(null)

  const hasBabies = (childz?.filter(isBaby).length ?? 0) > 1
  const comparison = toComparison(
    child,
    childz?.find(({ key }) => key === localConfig?.compareBabyKey),
    nowDt,
  )
  const timeline = {
    ...{ navigation, route, nowDt, listRef, matchTrackInfo, trackTypeKeyz },
    ...{ scrollIndex, selectedKey, onChangeSelectedKey },
    nightBeginEnd: getNightBeginEnd({ child, localConfig }),
  }
  return (
    <Screen
      contentContainerStyle={{ flexGrow: 1, paddingBottom: 0 }}
      statusBar={<StatusBar />}
      toast={
        <>
          <CompareBabyHistoryHint hasBabies={hasBabies && child !== undefined} />
          <Toast />
        </>
      }
    >
      <Header
        {...{ childAvatarz, childKey, childz, navigation, nowDt }}
        onPressInfo={() => listRef.current?.scrollToToday()}
        infoChildren={
          <HistoryButtons
            compareFrom={hasBabies && child && isBaby(child) ? child : undefined}
            filterCount={filterCount}
            hasCompareKey={Boolean(localConfig?.compareBabyKey)}
            hasSelection={selectedKey !== null}
            isComparing={comparison !== null}
          />
        }
      />
      <Loaded of={[selected, settings, historySettings, config]}>
        {({ child }) =>
          comparison ? (
            // another pair opens at its own place
            <CompareTimeline
              {...timeline}
              child={child}
              comparison={comparison}
              key={`${child.key} ${comparison.compareChild.key}`}
            />
          ) : (
            <GeneralTimeline {...timeline} child={child} />
          )
        }
      </Loaded>
    </Screen>
  )
}

const PausableHistory = memo(History, (_, next) => next.pauseOnBlur)
