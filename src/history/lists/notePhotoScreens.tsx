/** All entries of a profile that have a note, or a photo. */
import { memo, useMemo } from 'react'
import type { Track } from '~/commons/types'
import { Loaded, useTrackHistoryNotez, useTrackHistoryPhotoz } from '~/component/model'
import { DetailRow } from '~/kit/detail'
import { RowList, type TrackLinks, TrackRow, useTrackLinks } from '~/kit/trackList'
import type { ScreenProps } from '~/navigation'
import { useNow } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { useUi } from '~/ui/uiConfig'
import { ProfilePage, type ShownProfile } from '../page/ProfilePage'
import { toNotePhotoRowz } from './listed'

export function HistoryNoteListScreen({ route }: ScreenProps<'/history/notes'>) {
  return <ProfilePage childKey={route.params?.childKey}>{(profile) => <Notes profile={profile} />}</ProfilePage>
}
HistoryNoteListScreen.navigationOptions = { title: 'Notes' }

export function HistoryPhotoListScreen({ route }: ScreenProps<'/history/photos'>) {
  return <ProfilePage childKey={route.params?.childKey}>{(profile) => <Photos profile={profile} />}</ProfilePage>
}
HistoryPhotoListScreen.navigationOptions = { title: 'Photos' }

function Notes({ profile }: { profile: ShownProfile }) {
  return (
    <Loaded of={[useTrackHistoryNotez(profile)]}>
      {({ trackHistoryNotez }) => <Entries list="notes" profile={profile} trackz={trackHistoryNotez} />}
    </Loaded>
  )
}

function Photos({ profile }: { profile: ShownProfile }) {
  return (
    <Loaded of={[useTrackHistoryPhotoz(profile)]}>
      {({ trackHistoryPhotoz }) => <Entries list="photos" profile={profile} trackz={trackHistoryPhotoz} />}
    </Loaded>
  )
}

const { ALBUM: album, PARENT_NOTE: journal } = TrackType.byKey
const lists = {
  notes: { emptyImage: journal.getImageProps, emptyLabel: 'No notes', tagClick: 'item_historyNoteList' },
  photos: { emptyImage: album.getImageProps, emptyLabel: 'No photos', tagClick: 'item_historyPhotoList' },
}

function Entries({
  list,
  profile,
  trackz,
}: {
  list: keyof typeof lists
  profile: ShownProfile
  trackz: readonly Track[]
}) {
  const { familyKey, trackTypeKeyz } = profile
  const { tagClick, ...empty } = lists[list]
  const nowDt = useNow()
  const links = useTrackLinks(profile)
  const rowz = useMemo(() => toNotePhotoRowz(list, trackz, trackTypeKeyz), [list, trackz, trackTypeKeyz])
  return (
    <RowList
      {...empty}
      data={rowz}
      renderItem={({ item }) => <Entry {...{ familyKey, links, nowDt, tagClick }} track={item} />}
    />
  )
}

interface EntryProps {
  familyKey: string
  links: TrackLinks
  nowDt: Date
  tagClick: string
  track: Track
}

const Entry = memo(function Entry({ familyKey, links, nowDt, tagClick, track }: EntryProps) {
  return (
    <TrackRow onPress={() => links.openEditor(track)} tagClick={tagClick}>
      <DetailRow
        {...TrackType.byKey[track.trackTypeKey].toDetailNotePhoto(track, nowDt, useUi())}
        familyKey={familyKey}
        noteStyle={{ marginTop: 6 }}
        onPressPhoto={() => links.openPhoto(track)}
        style={{ paddingTop: 10 }}
        tagBase={tagClick}
      />
    </TrackRow>
  )
})
