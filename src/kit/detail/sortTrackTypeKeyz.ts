import type { TrackTypeKey } from '~/commons/types'

const otherFeeds: readonly TrackTypeKey[] = ['FEED.BREAST', 'FEED.BOTTLE', 'FEED.SOLID']

/** A combined feed comes after the feeds that it combines. */
export function sortTrackTypeKeyz(keyz: readonly TrackTypeKey[]): readonly TrackTypeKey[] {
  const last = keyz.findLast((key) => otherFeeds.includes(key))
  if (!last || !keyz.includes('FEED.COMBO')) return keyz
  return keyz.flatMap((key) => (key === 'FEED.COMBO' ? [] : key === last ? [key, 'FEED.COMBO'] : [key]))
}
