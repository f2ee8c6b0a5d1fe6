import { TrackType } from '~/track/TrackType'
import type { Ui } from '~/ui/uiConfig'
import { time } from '~/util/format'
import type { PillInfo } from './layOutPills'

/** What a column of pills shows, for those who can't see it: "Sleep 1:00 PM to 3:00 PM, Diaper 2:30 PM". */
export function describeDay(infoz: readonly PillInfo[], ui: Ui): string {
  const partz = infoz
    .filter(({ include, slicez }) => include !== false || slicez?.some((slice) => slice.include !== false))
    .map(({ track }) => {
      const until = track.endDt ? ` to ${time(track.endDt, ui)}` : ''
      return `${TrackType.byKey[track.trackTypeKey]?.label} ${time(track.beginDt, ui)}${until}`
    })
  return partz.join(', ') || 'No entries'
}
