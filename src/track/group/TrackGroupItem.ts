import { tgKeyzToTtKeyz } from '~/commons/keyz'
import type { ChildTypeKey, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { ProfileParams } from '~/navigation/params'
import type { NavTarget } from '~/navigation/target'
import type { ColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import { EnumItem } from '~/util/enum'
import { TrackType, type TrackTypeItem } from '../TrackType'
import type { DetailRecord, GetImageProps, SectionOptions, TrackGroupSection, TrackSummary } from '../types'

export interface TrackGroupProps {
  label: string
  /** Shown while nothing was recorded. */
  emptyLabel?: string
  childTypeKey?: ChildTypeKey
  /** A one-time reminder may name the group. */
  reminder?: boolean
  reminderLabel?: string
  inHistory?: boolean
  getReminderImageProps?: GetImageProps
}

/** Track types that share a card, e.g. the four kinds of feeding. The first type lends the group its colour and icon. */
export class TrackGroupItem extends EnumItem {
  declare readonly key: TrackGroupKey
  declare readonly label: string
  declare readonly emptyLabel?: string
  declare readonly childTypeKey: ChildTypeKey
  declare readonly reminder?: boolean
  declare readonly reminderLabel?: string
  declare readonly inHistory?: boolean
  declare readonly getReminderImageProps?: GetImageProps
  declare readonly timelineColorKey?: ColorKey
  readonly trackTypeKeyz: readonly TrackTypeKey[]
  readonly colorKey: ColorKey
  readonly getImageProps: GetImageProps

  constructor(key: TrackGroupKey, props: TrackGroupProps) {
    super(key, { childTypeKey: 'CHILD', ...props })
    this.trackTypeKeyz = tgKeyzToTtKeyz([key])
    const first = typeOf(this.trackTypeKeyz[0] as TrackTypeKey)
    this.colorKey = first.colorKey
    if (first.timelineColorKey) Object.assign(this, { timelineColorKey: first.timelineColorKey })
    this.getImageProps = (ui, options) => first.getImageProps(ui, options)
  }

  /** Where adding a record leads: to the editor, or to the choice of a type. */
  getNavTarget({ childKey, familyKey }: ProfileParams): NavTarget {
    const [first, second] = this.trackTypeKeyz
    if (first && !second) return typeOf(first).getNavTarget({ childKey, familyKey })
    return { routeName: '/select/trackTypeForGroup', params: { childKey, familyKey, trackGroupKey: this.key } }
  }

  /** The content of the group's card, for those of its types that are enabled, in the user's order. */
  toSection(
    _summary: TrackSummary | undefined,
    _trackTypeKeyz: readonly TrackTypeKey[],
    _nowDt: Date,
    _ui: Ui,
    _options?: SectionOptions,
  ): TrackGroupSection {
    return { colorKey: this.colorKey, getImageProps: this.getImageProps, label: this.label }
  }
}

export const typeOf = (key: TrackTypeKey): TrackTypeItem => TrackType.byKey[key]

/** Invites the first entry of a type or of a growth measure. */
export const emptyRow = (
  trackTypeKey: TrackTypeKey,
  { getImageProps, label }: { getImageProps: GetImageProps; label: string },
): DetailRecord => ({
  getImageProps,
  isEmpty: true,
  label,
  trackTypeKey,
})
