import { Fragment, useMemo } from 'react'
import { growthMilestoneSourceUrl } from '~/client/constants'
import { Expand, RadioMark } from '~/component'
import { ReadNotice, useTrackHistoryByType } from '~/component/model'
import { TrackRow, useTrackLinks } from '~/kit/trackList'
import { type ScreenProps, useNavigation } from '~/navigation'
import { SafeAreaScrollView, useNow, View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Sep } from '~/ui/Sep'
import { Caption, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { NoData, ProfilePage, type ShownProfile } from '../page/ProfilePage'
import { SourceButton } from '../page/SourceButton'
import { toCurrentCategory, toTrackzByMilestone } from './checklist'
import { milestoneCategoryz } from './milestoneCategoryz'

const milestone = TrackType.byKey['GROW.MILESTONE']

/** What babies learn, by age, with a tick where it is recorded. */
export function HistoryGrowMilestoneScreen({ route }: ScreenProps<'/history/grow/milestone'>) {
  return (
    <ProfilePage childKey={route.params?.childKey}>
      {(profile) => (profile.child.childTypeKey === 'CHILD' ? <Checklist profile={profile} /> : <NoData />)}
    </ProfilePage>
  )
}
HistoryGrowMilestoneScreen.navigationOptions = { title: milestone.label }

function Checklist({ profile }: { profile: ShownProfile }) {
  const { child, childKey, familyKey } = profile
  const ui = useUi()
  const nowDt = useNow()
  const navigation = useNavigation()
  const { openEditor } = useTrackLinks(profile)
  const history = useTrackHistoryByType({ childKey, familyKey, trackTypeKey: milestone.key })
  const recorded = useMemo(() => toTrackzByMilestone(history.trackHistoryByType ?? []), [history.trackHistoryByType])
  const current = toCurrentCategory(child.birthDate, nowDt)

  const toRow = (milestoneName: string) => {
    const track = recorded.get(milestoneName)
    const add = () => navigation.navigate(milestone.nav, { childKey, familyKey, milestoneName })
    const options = { childBirthDate: child.birthDate ?? undefined }
    return (
      <Fragment key={milestoneName}>
        <Sep />
        <Row
          info={track && milestone.toHistoryDetail(track, nowDt, ui, options).detail}
          label={milestoneName}
          onPress={track ? () => openEditor(track) : add}
          value={Boolean(track)}
        />
      </Fragment>
    )
  }
  return (
    <SafeAreaScrollView safeAreaInset={{ top: 'skip' }}>
      <ReadNotice of={history} />
      {milestoneCategoryz.map((category) => (
        <Fragment key={category.ageMonth}>
          <Expand.WithState
            collapsed={category !== current}
            label={category.categoryName}
            labelStyle={[ui.style.actionText, { fontSize: 16 }]}
          >
            {category.itemz.map(toRow)}
          </Expand.WithState>
          <Sep />
        </Fragment>
      ))}
      <SourceButton
        name="CDC"
        size={16}
        style={{ marginHorizontal: 16, marginVertical: 24 }}
        url={growthMilestoneSourceUrl}
      />
    </SafeAreaScrollView>
  )
}

interface RowProps {
  label: string
  info: string | undefined
  value: boolean
  onPress: () => void
}

function Row({ info, label, onPress, value }: RowProps) {
  return (
    <TrackRow accessibilityRole="checkbox" accessibilityState={{ checked: value }} onPress={onPress} style={row}>
      <View style={{ flex: 1, gap: 2 }}>
        <Title lineHeight={22}>{label}</Title>
        {info && <Caption>{info}</Caption>}
      </View>
      <RadioMark value={value} />
    </TrackRow>
  )
}

const row = {
  alignItems: 'center',
  flexDirection: 'row',
  gap: 12,
  minHeight: 64,
  paddingHorizontal: 16,
  paddingVertical: 10,
} as const
