import type { ChildTypeKey, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { ChildUserConfigChange } from '~/model/familyModel/familyUserConfigModel'
import { type TrackGroupPairs, TrackTypeConfig, type TrackTypePairs } from '~/model/userConfigTrack'
import { TrackType } from '~/track'
import { TrackGroup } from '~/track/TrackGroup'

/** A switch: for a track type, or indented below it for a part of it. */
export interface ConfigRow {
  readonly key: string
  readonly label: string
  readonly trackGroupKey: TrackGroupKey
  readonly value: boolean
  readonly trackTypeKey?: TrackTypeKey
  readonly depth?: 1
}

export interface TrackConfigForm {
  readonly enabled: readonly ConfigRow[]
  /** Of the cards. */
  readonly order: readonly TrackGroupKey[]
}

interface Stored {
  readonly trackTypeConfig: TrackTypePairs
  readonly trackGroupConfig: TrackGroupPairs
}

/** What a profile of that type can record, as stored or all of it. `own` also holds the switches below the types. */
export function toForm(childTypeKey: ChildTypeKey | undefined, stored?: Stored, own?: object): TrackConfigForm {
  const types: TrackTypePairs = stored?.trackTypeConfig ?? TrackType.all.map(({ key }) => [key, true])
  const groups = stored?.trackGroupConfig.map(([key]) => key) ?? TrackGroup.all.map(({ key }) => key)
  const extras = new Map(Object.entries(own ?? {}))
  return {
    enabled: types.flatMap(([trackTypeKey, value]): ConfigRow[] => {
      const type = TrackType.byKey[trackTypeKey]
      if (type?.childTypeKey !== childTypeKey || !type) return []
      const { extraConfigz = [], label, labelConfig = label, trackGroupKey } = type
      return [
        { key: trackTypeKey, label: labelConfig, trackGroupKey, trackTypeKey, value },
        ...extraConfigz.map((extra) => {
          const value = extras.get(extra.key)
          return {
            depth: 1,
            key: extra.key,
            label: extra.label,
            trackGroupKey,
            value: typeof value === 'boolean' ? value : extra.defaultValue,
          } as const
        }),
      ]
    }),
    order: groups.filter((key) => TrackGroup.byKey[key]?.childTypeKey === childTypeKey),
  }
}

/** The last type that is on stays on: with nothing to record, the activity tab would be empty. */
export function withSwitched(form: TrackConfigForm, key: string): TrackConfigForm {
  const enabled = form.enabled.map((row) => (row.key === key ? { ...row, value: !row.value } : row))
  return enabled.some(({ trackTypeKey, value }) => trackTypeKey && value) ? { ...form, enabled } : form
}

export function toConfigChange({ enabled, order }: TrackConfigForm): ChildUserConfigChange {
  const types = enabled.flatMap(({ trackTypeKey, value }) => (trackTypeKey ? [[trackTypeKey, value] as const] : []))
  const extras = enabled.flatMap(({ key, trackTypeKey, value }) => (trackTypeKey ? [] : [[key, value] as const]))
  return { trackTypeConfig: TrackTypeConfig.withTrackGroupKeyOrder(types, order), ...Object.fromEntries(extras) }
}
