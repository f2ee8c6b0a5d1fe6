import { memo, startTransition, use, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { Button, Toast } from '~/component'
import { ReadFailure, usePauseOnBlur, useRootModel } from '~/component/model'
import { ChildSwitcherHint, ChildTypeGuard } from '~/kit/profile'
import { createActions, type HomeProfile } from '~/kit/section/actions'
import { SectionCard } from '~/kit/section/SectionCard'
import { type HomeSection, keepUnchanged, toHomeSections } from '~/kit/section/sections'
import { ActivityShortcutItems } from '~/kit/sheet'
import { ReminderType } from '~/model/reminder/type'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { ScreenProps } from '~/navigation'
import { useNow, usePainted, useWindowDimensions, View } from '~/platform/ui'
import { PartsContext } from '~/router/parts'
import { toProfilePageParams } from '~/track/historyParams'
import { Screen, StatusBar } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import { cardsInSight } from './cardsInSight'
import { HiddenTracksWarning } from './HiddenTracksWarning'
import { HomeHeader } from './HomeHeader'
import { RateAppOverlay, RateAppSpace } from './RateAppOverlay'
import { useHomeData } from './useHomeData'
import { useLoadReport } from './useLoadReport'
import { usePumpTrackz } from './usePumpTrackz'

/** The first tab: a card for each kind of activity, with what happened last. */
export function ActivityScreen(props: ScreenProps<'/activity'>) {
  const nowDt = useNow()
  const pauseOnBlur = usePauseOnBlur(props.navigation)
  return (
    <ChildTypeGuard allowed={['CHILD', 'PARENT']}>
      <PausableHome {...props} nowDt={nowDt} pauseOnBlur={pauseOnBlur} />
    </ChildTypeGuard>
  )
}
ActivityScreen.navigationOptions = { headerShown: false, title: 'Activity' }

interface Props extends ScreenProps<'/activity'> {
  nowDt: Date
  /** Another screen covers this one, on a phone with little memory. */
  pauseOnBlur: boolean
}

function Home({ navigation, nowDt }: Props) {
  const ui = useUi()
  const { ActivityCardList } = use(PartsContext)
  const {
    cards,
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
  } = useHomeData(nowDt)
  const isReady = !cards.isLoading
  useLoadReport(isReady)
  const isWhole = useSecondStep(isReady)

  const pumpTrackz = usePumpTrackz(childz, reminderz)
  const userKey = useRootModel()?.user().userKey
  const data = { child, childz, familyUserConfig, nowDt, pumpTrackz, reminderz, trackSummary, ui, userKey }
  const sections = useSections(isReady ? data : { ...data, child: undefined, reminderz: null, trackSummary: null })
  const sectionInfoz = useMemo(() => sections.map(toSectionInfo), [sections])
  const detailOf = ({ trackGroupKey }: HomeSection) => localActivityConfig?.[`detail.${trackGroupKey}`]
  const inSight = cardsInSight(sections, useWindowDimensions().height, (section) => detailOf(section) === false)

  const profile = useRef<HomeProfile>(undefined)
  profile.current = child && childz ? { childKey: child.key, childz, familyKey: child.familyKey } : undefined
  const actions = useMemo(() => createActions(navigation, () => profile.current), [navigation])

  const editActivities = useCallback(() => {
    if (profile.current) navigation.navigate('/account/family/trackConfig', toProfilePageParams(profile.current))
  }, [navigation])
  const reminderCount = isReady
    ? Object.values(reminderz ?? {}).filter((reminder) => ReminderType.of(reminder)?.inActiveCount(reminder, nowDt))
        .length
    : 0
  return (
    <Screen
      statusBar={<StatusBar />}
      toast={
        <>
          <ChildSwitcherHint isReady={isReady} />
          <Toast />
          <RateAppOverlay />
        </>
      }
    >
      <ActivityShortcutItems
        childKey={childKey}
        childz={childz}
        familyKey={familyKey}
        sectionInfoz={isReady ? sectionInfoz : null}
      />
      <HomeHeader
        {...{ childAvatarz, childKey, childz, navigation, nowDt, reminderCount }}
        isPartial={sections.some(({ isPartial }) => isPartial)}
        onPressEdit={editActivities}
      />
      <ReadFailure of={cards} />
      {isReady && (
        <HiddenTracksWarning
          childKey={child?.key}
          familyKey={familyKey}
          familyUserConfig={familyUserConfig}
          nowDt={nowDt}
          trackSummary={trackSummary}
          trackTypeKeyz={FamilyUserConfigKeyz.from(familyUserConfig, child).trackTypeKeyz}
        />
      )}
      <View style={{ gap: 16, paddingHorizontal: 16 }}>
        <ActivityCardList>
          {(isWhole ? sections : sections.slice(0, inSight)).map((section) => (
            <SectionCard
              actions={actions}
              configDetail={detailOf(section)}
              familyKey={familyKey}
              // a panel that was opened for one baby says nothing about the next one's
              key={`${child?.key} ${section.trackGroupKey}`}
              loading={!isReady}
              onChangeConfig={changeConfig}
              section={section}
            />
          ))}
        </ActivityCardList>
      </View>
      {isWhole && (
        <Button
          label="Edit Activities"
          onPress={editActivities}
          secondary
          style={{
            alignSelf: 'center',
            backgroundColor: ui.color.whiteSurface,
            borderColor: ui.config.dark ? ui.color.kuviBlueSurface2 : ui.color.kuviBlueWhite,
            borderRadius: 22,
            borderWidth: 1,
            color: ui.color.kuviBlueWhite,
            marginVertical: 24,
          }}
          tagClick="trackConfig_activity"
          testID="trackConfig"
        />
      )}
      <RateAppSpace />
    </Screen>
  )
}

/** True a moment after the screen has first filled: what lies below its edge needn't hold up the rest. */
function useSecondStep(isFilled: boolean): boolean {
  const [isDue, setDue] = useState(false)
  const isPainted = usePainted(isFilled)
  useEffect(() => {
    if (isPainted) startTransition(() => setDue(true))
  }, [isPainted])
  return isDue
}

/** While the screen is covered, the clock alone doesn't draw it again. */
const PausableHome = memo(Home, (_, next) => next.pauseOnBlur)

function useSections(data: Parameters<typeof toHomeSections>[0]): readonly HomeSection[] {
  const last = useRef<readonly HomeSection[]>([])
  const { child, childz, familyUserConfig, nowDt, pumpTrackz, reminderz, trackSummary, ui, userKey } = data
  return useMemo(() => {
    last.current = keepUnchanged(
      toHomeSections({ child, childz, familyUserConfig, nowDt, pumpTrackz, reminderz, trackSummary, ui, userKey }),
      last.current,
    )
    return last.current
  }, [child, childz, familyUserConfig, nowDt, pumpTrackz, reminderz, trackSummary, ui, userKey])
}

const toSectionInfo = ({ itemz, timer, trackGroupKey }: HomeSection) => ({
  trackGroupKey,
  timer,
  ...(timer && { trackKey: itemz?.[0]?.trackKey, trackTypeKey: itemz?.[0]?.trackTypeKey }),
})
