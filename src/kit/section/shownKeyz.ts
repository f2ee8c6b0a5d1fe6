import type { Track, TrackTypeKey } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import { type ConfigKeyz, FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import { isRunning } from '~/track/group/isRunning'
import { TrackType } from '~/track/TrackType'
import type { TrackSummary } from '~/track/types'

type Config = Parameters<typeof FamilyUserConfigKeyz.from>[0]
interface Shown {
  child: ListedChild | undefined
  childz: readonly ListedChild[] | null | undefined
  familyUserConfig: Config
  nowDt: Date
  trackSummary: TrackSummary | null
  userKey: string | undefined
}

/**
 * What has a card: what is on, and what was switched off while the user's own timer runs, which nobody could stop otherwise. It stands
 * where it stood. Of what others record, the home screen asks whether to show it.
 */
export function shownKeyz({ child, childz, familyUserConfig, nowDt, trackSummary, userKey }: Shown): ConfigKeyz {
  const on = FamilyUserConfigKeyz.from(familyUserConfig, child)
  const all = (on as NonNullable<Config>).trackTypeConfig
  const isOff = (key: TrackTypeKey) => !on.trackTypeKeyz.includes(key)
  // pumping belongs to all babies of a family, and may be off for this one only
  const isElsewhere = (key: TrackTypeKey) =>
    !TrackType.byKey[key].isPerChild &&
    childz?.some(
      (other) =>
        other.familyKey === child?.familyKey &&
        FamilyUserConfigKeyz.from(familyUserConfig, other).trackTypeKeyz.includes(key),
    )
  const kept = Object.values(trackSummary ?? {})
    .flatMap((group) => (group as { trackz?: readonly Track[] } | undefined)?.trackz ?? [])
    .filter((track) => track.createUserKey === userKey && isOff(track.trackTypeKey) && isRunning(track, nowDt))
    .map(({ trackTypeKey }) => trackTypeKey)
    .filter((key) => !isElsewhere(key))
  if (!all || !kept.length) return on
  const shown = FamilyUserConfigKeyz.fromTrackTypeConfig(all.map(([key, isOn]) => [key, isOn || kept.includes(key)]))
  return FamilyUserConfigKeyz.from(shown, { childTypeKey: child?.childTypeKey })
}
