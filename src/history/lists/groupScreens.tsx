/** Health and Journal: all entries of one type by day, with a switch to the other types of its group. */
import { memo, useMemo } from 'react'
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import { Segmented } from '~/component'
import { Loaded, useTrackHistoryByType } from '~/component/model'
import { DetailRow } from '~/kit/detail'
import { type TrackLinks, TrackList, TrackRow, useTrackLinks } from '~/kit/trackList'
import type { ScreenProps } from '~/navigation'
import { useNow, View } from '~/platform/ui'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { datetimeTime } from '~/util/format'
import { NoData, ProfilePage, type ShownProfile } from '../page/ProfilePage'
import { toEmptyLabel, toListedType, toOfferedKeyz } from './listed'
import { StackedHistoryDetailRow } from './StackedHistoryDetailRow'
import { useAddButton } from './useAddButton'

interface Page {
  trackGroupKeyz: readonly TrackGroupKey[]
  tagBase: string
  alignTop: boolean
}

const health: Page = {
  trackGroupKeyz: ['MEDICAL', 'PARENT_MEDICAL'],
  tagBase: 'historyMedical',
  alignTop: true,
}
const journal: Page = { trackGroupKeyz: ['PARENT_NOTE'], tagBase: 'historyNote', alignTop: false }

type Props = ScreenProps<'/history/medical' | '/history/parent/note'>

export const HistoryMedicalScreen = (props: Props) => <GroupScreen {...props} page={health} />
HistoryMedicalScreen.navigationOptions = { title: 'Health' }

export const HistoryParentNoteScreen = (props: Props) => <GroupScreen {...props} page={journal} />
HistoryParentNoteScreen.navigationOptions = { title: 'Journal' }

function GroupScreen({ navigation, page, route: { params } }: Props & { page: Page }) {
  const showType = (trackTypeKey: TrackTypeKey) => navigation.setParams({ trackTypeKey })
  return (
    <ProfilePage childKey={params?.childKey}>
      {(profile) => {
        const type = toListedType(params.trackTypeKey, page.trackGroupKeyz, profile.child)
        return type ? <Entries onChangeType={showType} page={page} profile={profile} type={type} /> : <NoData />
      }}
    </ProfilePage>
  )
}

interface EntriesProps {
  page: Page
  profile: ShownProfile
  type: TrackTypeItem
  onChangeType: (trackTypeKey: TrackTypeKey) => void
}

function Entries({ onChangeType, page, profile, type }: EntriesProps) {
  const { childKey, familyKey, trackTypeKeyz } = profile
  const { color } = useUi()
  const nowDt = useNow()
  const links = useTrackLinks(profile)
  const history = useTrackHistoryByType({ childKey, familyKey, trackTypeKey: type.key })
  const offeredKeyz = useMemo(() => toOfferedKeyz(type, trackTypeKeyz), [type, trackTypeKeyz])
  useAddButton(profile, offeredKeyz)
  return (
    <>
      {offeredKeyz.length > 1 && (
        <View style={{ backgroundColor: color.whiteSurface }}>
          <Segmented
            accessibilityLabel="Type of entry"
            data={offeredKeyz.map((value) => ({ label: TrackType.byKey[value].label, value }))}
            onChange={onChangeType}
            style={{ marginHorizontal: 16, marginVertical: 12 }}
            tagClick={`trackType_${page.tagBase}`}
            testID="trackType"
            value={type.key}
          />
          <Sep />
        </View>
      )}
      <Loaded key={type.key} of={[history]}>
        {({ trackHistoryByType }) => (
          <TrackList
            emptyImage={type.getImageProps}
            emptyLabel={toEmptyLabel(type)}
            familyKey={familyKey}
            nowDt={nowDt}
            renderItem={({ item }) => <Entry {...{ familyKey, links, nowDt, page, type }} track={item} />}
            trackz={trackHistoryByType}
          />
        )}
      </Loaded>
    </>
  )
}

interface EntryProps extends Pick<EntriesProps, 'page' | 'type'> {
  familyKey: string
  links: TrackLinks
  nowDt: Date
  track: Track
}

const Entry = memo(function Entry({ familyKey, links, nowDt, page, track, type }: EntryProps) {
  const detail = type.toHistoryDetail?.(track, nowDt, useUi(), { fmtTimeFn: datetimeTime })
  const Row = detail?.rowType === 'stacked' ? StackedHistoryDetailRow : DetailRow
  const tagClick = `item_${page.tagBase}`
  return (
    <TrackRow onPress={() => links.openEditor(track)} tagClick={tagClick}>
      <Row
        alignTop={page.alignTop}
        {...detail}
        familyKey={familyKey}
        onPressPhoto={() => links.openPhoto(track)}
        tagBase={tagClick}
      />
    </TrackRow>
  )
})
