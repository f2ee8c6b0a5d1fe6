import { memo } from 'react'
import type { Track } from '~/commons/types'
import { DetailRowBase, NoteIndicator, Photo } from '~/kit/detail'
import { type TrackLinks, TrackList, TrackRow, useTrackLinks } from '~/kit/trackList'
import type { ProfileParams } from '~/navigation/params'
import { View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Caption } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { type Growth, toSummary } from './measurements'
import { GrowthSourceButton, SummaryLines } from './SummaryLines'

interface Props {
  growth: Growth
  profile: ProfileParams
}

/** The measurements by day, each with its percentile. */
export const HistoryGrowList = memo(function HistoryGrowList({ growth, profile }: Props) {
  const { fieldInfo, nowDt, trackz } = growth
  const links = useTrackLinks(profile)
  return (
    <TrackList
      emptyImage={TrackType.byKey.GROW.getImageProps}
      emptyLabel={`No ${fieldInfo.label} measurements have been recorded`}
      familyKey={profile.familyKey}
      ListFooterComponent={trackz.length > 0 ? <GrowthSourceButton style={{ margin: 16 }} /> : null}
      nowDt={nowDt}
      renderItem={({ item }) => <Cell {...{ growth, links, profile }} track={item} />}
      trackz={trackz}
    />
  )
})

const Cell = memo(function Cell({ growth, links, profile, track }: Props & { links: TrackLinks; track: Track }) {
  const { note, photo } = track
  return (
    <TrackRow onPress={() => links.openEditor(track)} tagClick="item_historyGrow">
      <DetailRowBase alignTop>
        <View style={{ flex: 1, minWidth: 0, paddingVertical: 8 }}>
          <SummaryLines size={16} summary={toSummary(track, growth, useUi())} />
          {note ? <Caption style={{ marginTop: 6 }}>{note}</Caption> : null}
          {photo && (
            <Photo.Fit
              familyKey={profile.familyKey}
              onPress={() => links.openPhoto(track)}
              photo={photo}
              style={{ alignSelf: 'flex-start', marginTop: 12, maxHeight: 200 }}
              tagClick="photo_item_historyGrow"
            />
          )}
        </View>
        {note ? <NoteIndicator /> : null}
      </DetailRowBase>
    </TrackRow>
  )
})
