import type { TrackGroupKey } from '~/commons/types'
import type { ConfigKeyz } from '~/model/userConfigTrack'
import { sortBy } from '~/util/list'
import type { TrendTypeItem } from '../sum/TrendTypeItem'
import type { TrendGroupKey } from '../sum/types'
import { TrendType } from './TrendType'

interface TrendGroupItem {
  key: TrendGroupKey
  label?: string
  trackGroupKey?: TrackGroupKey
}

/** The sections of the tab. A parent's profile has just the one, which needs no name. */
const TrendGroup: readonly TrendGroupItem[] = [
  { key: 'FEED', label: 'Feed', trackGroupKey: 'FEED' },
  { key: 'DIAPER', label: 'Diaper', trackGroupKey: 'DIAPER' },
  { key: 'PUMP', label: 'Pump', trackGroupKey: 'PUMP' },
  { key: 'SLEEP', label: 'Sleep', trackGroupKey: 'SLEEP' },
  { key: 'PARENT' },
]

export interface TrendSectionInfo extends TrendGroupItem {
  typez: TrendTypeItem[]
}

/** The trends of what a profile has switched on, in the order that the user gave the cards of the home screen. */
export function toTrendSectionz({ trackGroupKeyz, trackTypeKeyz }: ConfigKeyz): TrendSectionInfo[] {
  const enabled = TrendType.all.filter(
    ({ props }) =>
      trackGroupKeyz.some((key) => key === props.trackGroupKey) ||
      trackTypeKeyz.some((key) => key === props.trackTypeKey),
  )
  const place = ({ trackGroupKey }: TrendGroupItem) =>
    trackGroupKey && trackGroupKeyz.includes(trackGroupKey) ? trackGroupKeyz.indexOf(trackGroupKey) : undefined
  return sortBy(TrendGroup, place)
    .map((group) => ({ ...group, typez: enabled.filter(({ props }) => props.trendGroupKey === group.key) }))
    .filter(({ typez }) => typez.length > 0)
}
