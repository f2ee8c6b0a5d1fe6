/** The keys of all track types and groups, and how they relate. */
import { dict } from '~/util/value'

/** In catalogue order: the order of every catalogue and of the default lists. */
export const allTrackTypeKeyz = [
  'FEED.BREAST',
  'FEED.BOTTLE',
  'FEED.SOLID',
  'FEED.COMBO',
  'PUMP',
  'DIAPER',
  'SLEEP',
  'ROUTINE',
  'ALBUM',
  'GROW',
  'GROW.MILESTONE',
  'MEDICAL.MEDICINE',
  'MEDICAL.VACCINE',
  'PARENT_DRINK',
  'PARENT_FEED',
  'PARENT_MEDICAL',
  'PARENT_MOOD',
  'PARENT_NOTE',
  'PARENT_ROUTINE',
  'PARENT_SLEEP',
  'PREGNANCY_APPOINTMENT',
  'PREGNANCY_HEALTH',
  'PREGNANCY_MEDICINES',
  'PREGNANCY_SYMPTOMS',
  'PREGNANCY_MOOD',
  'PREGNANCY_NOTE',
] as const

export type TrackTypeKey = (typeof allTrackTypeKeyz)[number]
/** What stands before the dot: several types may share a group. */
export type TrackGroupKey = GroupOf<TrackTypeKey>
type GroupOf<Key> = Key extends `${infer Group}.${string}` ? Group : Key

const groupOf = (key: TrackTypeKey) => key.split('.')[0] as TrackGroupKey

export const allTrackGroupKeyz: readonly TrackGroupKey[] = [...new Set(allTrackTypeKeyz.map(groupOf))]

const groupByType = dict(allTrackTypeKeyz.map((key) => [key, groupOf(key)] as const))

const typezByGroup = dict<readonly TrackTypeKey[]>([
  ...allTrackGroupKeyz.map((group) => [group, allTrackTypeKeyz.filter((key) => groupOf(key) === group)] as const),
  // the first type lends the group its colour and icon: a bottle stands for feeding
  ['FEED', ['FEED.BOTTLE', 'FEED.BREAST', 'FEED.SOLID', 'FEED.COMBO']],
])

const datedByDay: readonly string[] = ['ALBUM', 'GROW', 'GROW.MILESTONE', 'MEDICAL.VACCINE'] satisfies TrackTypeKey[]

/** Whether records of the type happen on a calendar day, rather than at an instant. */
export const isDatedByDay = (key: string): boolean => datedByDay.includes(key)

/** The stored `type` values that a track type reads. All kinds of feeding share one; a temperature without medicine has its own. */
export function toDbObjTypez(key: TrackTypeKey): readonly string[] {
  if (groupOf(key) === 'FEED') return ['FEED']
  return key === 'MEDICAL.MEDICINE' ? [key, 'MEDICAL.TEMPERATURE'] : [key]
}

const typezByDbObjType = dict(
  allTrackTypeKeyz
    .flatMap(toDbObjTypez)
    .map((type) => [type, allTrackTypeKeyz.filter((key) => toDbObjTypez(key).includes(type))] as const),
)

/** The track types that may read a record with this stored `type`, in catalogue order. */
export const dbObjTypeToTtKeyz = (type: string): readonly TrackTypeKey[] | undefined => typezByDbObjType[type]

export function ttKeyToTgKey(key: TrackTypeKey): TrackGroupKey
export function ttKeyToTgKey(key: string): TrackGroupKey | undefined
export function ttKeyToTgKey(key: string): TrackGroupKey | undefined {
  return groupByType[key]
}

export const tgKeyzToTtKeyz = (groupKeyz: readonly string[]): TrackTypeKey[] =>
  toKeyz(
    groupKeyz.flatMap((key) => typezByGroup[key] ?? []),
    allTrackTypeKeyz,
  )

/** Reads the older list of enabled types: keys separated by white space, in the user's order. A list without any known key enables all. */
export function fromUserConfigTrack(text: string | null | undefined): {
  trackGroupKeyz: TrackGroupKey[]
  trackTypeKeyz: TrackTypeKey[]
} {
  const chosen = toKeyz((text ?? '').split(/\s+/), allTrackTypeKeyz)
  const trackTypeKeyz = chosen.length > 0 ? chosen : [...allTrackTypeKeyz]
  return { trackGroupKeyz: toKeyz(trackTypeKeyz.map(groupOf), allTrackGroupKeyz), trackTypeKeyz }
}

export const toUserConfigTrack = (trackTypeKeyz: readonly string[]): string =>
  toKeyz(trackTypeKeyz, allTrackTypeKeyz).join(' ')

/** The allowed keys among the given ones, each once, in the given order. */
function toKeyz<K extends string>(keyz: readonly string[], allowed: readonly K[]): K[] {
  return [...new Set(keyz)].filter((key): key is K => (allowed as readonly string[]).includes(key))
}
