/** What a long press on the app's icon offers: a card's entry, or the entry that is just being edited. */
import { memo, useMemo } from 'react'
import type { TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { ShortcutItem } from '~/platform'
import { ShortcutItems } from '~/platform/ui'
import { TrackType, type TrackTypeItem } from '~/track'
import { TrackGroup } from '~/track/TrackGroup'
import { isEqual } from '~/util/value'

type Childz = readonly Pick<ListedChild, 'key' | 'name' | 'childTypeKey'>[]
interface ShortcutProfile {
  childKey: string
  childz: Childz
  familyKey: string
}
type MaybeProfile = { [K in keyof ShortcutProfile]?: ShortcutProfile[K] | null }

interface EditorItem extends ShortcutProfile {
  trackType: TrackTypeItem
  trackKey?: string | null
  timer?: boolean
  edit?: boolean
}

export function toEditorItem({
  childKey,
  childz,
  familyKey,
  trackType,
  trackKey,
  timer,
  edit = Boolean(trackKey),
}: EditorItem): ShortcutItem {
  const verb = edit ? 'edit' : 'add'
  return {
    type: `${verb}_${trackType.key}`,
    title: `${edit ? 'Edit' : 'Add'} ${trackType.label}`,
    iconType: timer ? 'time' : edit ? 'compose' : undefined,
    subtitle: trackType.isPerChild ? toSubtitle(childz, nameOf(childz, childKey)) : undefined,
    userInfo: { navTarget: trackType.getNavTarget({ childKey, familyKey, ...(trackKey && { trackKey }) }) },
  }
}

export function toTrackGroupItem({
  childKey,
  childz,
  familyKey,
  trackGroup,
}: ShortcutProfile & { trackGroup: (typeof TrackGroup.all)[number] }): ShortcutItem {
  const isPregnancy = childz.find(({ key }) => key === childKey)?.childTypeKey === 'PREGNANCY'
  const name = nameOf(childz, childKey)
  const isPerChild = TrackType.all.some((type) => type.trackGroupKey === trackGroup.key && type.isPerChild)
  return {
    type: `add_${trackGroup.key}`,
    title: `Add ${trackGroup.label}`,
    subtitle: isPerChild ? toSubtitle(childz, name && isPregnancy ? `${name} (pregnancy)` : name) : undefined,
    userInfo: { navTarget: trackGroup.getNavTarget({ childKey, familyKey }) },
  }
}

/** With one profile there is nothing to tell apart. */
const toSubtitle = (childz: Childz, name: string | undefined) => (childz.length > 1 && name ? `for ${name}` : undefined)
const nameOf = (childz: Childz, childKey: string) => childz.find(({ key }) => key === childKey)?.name ?? undefined

export interface SectionInfo {
  trackGroupKey: TrackGroupKey
  /** The rest stands for a running timer. */
  timer?: boolean
  trackKey?: string
  trackTypeKey?: TrackTypeKey
}

/** One item a card of the home screen; a card with a running timer leads to it. */
export const ActivityShortcutItems = memo(function ActivityShortcutItems(
  props: MaybeProfile & { sectionInfoz?: readonly SectionInfo[] | null },
) {
  const { childKey, childz, familyKey, sectionInfoz } = props
  const items = useMemo(() => {
    if (!childKey || !childz || !familyKey || !sectionInfoz) return null
    const profile = { childKey, childz, familyKey }
    return sectionInfoz.map(({ timer, trackGroupKey, trackKey, trackTypeKey }) =>
      timer && trackTypeKey
        ? toEditorItem({ ...profile, edit: true, timer, trackKey, trackType: TrackType.byKey[trackTypeKey] })
        : toTrackGroupItem({ ...profile, trackGroup: TrackGroup.byKey[trackGroupKey] }),
    )
  }, [childKey, childz, familyKey, sectionInfoz])
  return <ShortcutItems items={items} />
}, isEqual)

interface EditorShortcutItemsProps extends MaybeProfile {
  trackTypeKey?: TrackTypeKey | null
  trackKey?: string | null
  timer?: boolean
}

/** The way back into the open editor. */
export const EditorShortcutItems = memo(function EditorShortcutItems(props: EditorShortcutItemsProps) {
  const { childKey, childz, familyKey, timer, trackKey, trackTypeKey } = props
  const items = useMemo(() => {
    if (!childKey || !childz || !familyKey || !trackTypeKey) return null
    return [
      toEditorItem({
        childKey,
        childz,
        familyKey,
        edit: true,
        timer,
        trackKey,
        trackType: TrackType.byKey[trackTypeKey],
      }),
    ]
  }, [childKey, childz, familyKey, timer, trackKey, trackTypeKey])
  return <ShortcutItems items={items} />
}, isEqual)
