import { memo } from 'react'
import type { Track } from '~/commons/types'
import { shadow } from '~/component/basic/shadow'
import { Loaded, useTrackHistoryByType } from '~/component/model'
import { Photo } from '~/kit/detail'
import { RowList, type TrackLinks, TrackRow, useTrackLinks } from '~/kit/trackList'
import type { ScreenProps } from '~/navigation'
import { useNow, View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Body, Caption, Heading } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { NoData, ProfilePage, type ShownProfile } from '../page/ProfilePage'
import { toEmptyLabel, toListedType } from './listed'
import { useAddButton } from './useAddButton'

const { ALBUM: album } = TrackType.byKey
const offeredKeyz = [album.key]

/** A baby's firsts, as a column of cards. */
export function HistoryAlbumScreen({ route: { params } }: ScreenProps<'/history/album'>) {
  return (
    <ProfilePage childKey={params?.childKey}>
      {(profile) =>
        toListedType(params.trackTypeKey, [album.trackGroupKey], profile.child) ? (
          <Cards profile={profile} />
        ) : (
          <NoData />
        )
      }
    </ProfilePage>
  )
}
HistoryAlbumScreen.navigationOptions = { title: album.labelHistory }

function Cards({ profile }: { profile: ShownProfile }) {
  const nowDt = useNow()
  const links = useTrackLinks(profile)
  const history = useTrackHistoryByType({ ...profile, trackTypeKey: album.key })
  useAddButton(profile, offeredKeyz)
  return (
    <Loaded of={[history]}>
      {({ trackHistoryByType }) => (
        <RowList
          contentContainerStyle={{ paddingVertical: 8 }}
          data={trackHistoryByType}
          emptyImage={album.getImageProps}
          emptyLabel={toEmptyLabel(album)}
          lined={false}
          renderItem={({ item }) => <Card {...{ links, nowDt, profile }} track={item} />}
        />
      )}
    </Loaded>
  )
}

interface CardProps {
  links: TrackLinks
  nowDt: Date
  profile: ShownProfile
  track: Track
}

const Card = memo(function Card({ links, nowDt, profile: { child }, track }: CardProps) {
  const ui = useUi()
  const childBirthDate = child.birthDate ?? undefined
  const { detail, label, note, photo } = album.toHistoryDetail(track, nowDt, ui, { childBirthDate })
  return (
    <TrackRow
      onPress={() => links.openEditor(track)}
      style={[card, shadow(ui, 0.12, 2, 8)]}
      tagClick="item_historyAlbum"
    >
      {photo && (
        <Photo.Fit
          familyKey={child.familyKey}
          frameless
          onPress={() => links.openPhoto(track)}
          photo={photo}
          style={{ width: '100%' }}
          tagClick="photo_historyAlbum"
        />
      )}
      <View style={{ gap: 8, padding: 16 }}>
        {label ? <Heading>{label}</Heading> : null}
        {note ? <Body lineHeight={22}>{note}</Body> : null}
        <Caption size={13}>{detail}</Caption>
      </View>
    </TrackRow>
  )
})

const card = { borderRadius: 8, marginHorizontal: 20, marginVertical: 6, overflow: 'hidden' } as const
