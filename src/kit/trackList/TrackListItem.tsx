import { memo } from 'react'
import type { Track } from '~/commons/types'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import type { FormatFn } from '~/track/types'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { time } from '~/util/format'
import { DetailRow } from '../detail'

export interface TrackListItemProps {
  track: Track
  /** Whose photo store holds the photo: a record doesn't know its family. */
  familyKey: string | null | undefined
  nowDt: Date
  onPress?: (track: Track) => void
  onPressPhoto?: (track: Track) => void
  /** Presses are counted as "item_<tagBase>" and "photo_item_<tagBase>". */
  tagBase?: string
}

/** A record under the heading of its day, so with the time alone. */
export const TrackListItem = memo(function TrackListItem(props: TrackListItemProps) {
  const { familyKey, nowDt, onPress, onPressPhoto, tagBase, track } = props
  const ui = useUi()
  const trackType: TrackTypeItem = TrackType.byKey[track.trackTypeKey]
  const tagClick = tagBase && `item_${tagBase}`
  return (
    <TrackRow onPress={onPress && (() => onPress(track))} tagClick={tagClick}>
      <DetailRow
        {...trackType.toDetail(track, nowDt, ui, { fmtTimeFn: timeOfDay })}
        familyKey={familyKey}
        onPressPhoto={onPressPhoto && (() => onPressPhoto(track))}
        tagBase={tagClick}
      />
    </TrackRow>
  )
})

/** The white, pressable ground of a row. */
export function TrackRow({ style, ...props }: TouchableViewProps) {
  const { color } = useUi()
  return <TouchableView testID="trackRow" {...props} style={[{ backgroundColor: color.whiteSurface }, style]} />
}

const timeOfDay: FormatFn = (dt, _nowDt, options) => time(dt, options)
