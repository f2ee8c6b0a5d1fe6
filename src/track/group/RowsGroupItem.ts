import type { TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { RouteName } from '~/navigation/params'
import type { Ui } from '~/ui/uiConfig'
import type { DetailRecord, NavContext, NavParams, SectionOptions, TrackGroupSection, TrackSummary } from '../types'
import { emptyRow, TrackGroupItem, type TrackGroupProps, typeOf } from './TrackGroupItem'

export interface RowsGroupProps extends TrackGroupProps {
  /** The group's history: its route, and which of the caller's functions gives the route's parameters. */
  link?: { nav: RouteName; paramsFn: Extract<keyof SectionOptions, `history${string}ParamsFn`> }
  /** False: a pressed row opens its own editor instead of the history. */
  itemNavToSection?: false
  /** A lone empty row takes the form of a header with the group's `emptyLabel`. */
  emptyForm?: boolean
}

/** A card with one row a type, each showing the type's newest record. */
export class RowsGroupItem extends TrackGroupItem {
  private readonly rowProps: Pick<RowsGroupProps, 'link' | 'itemNavToSection' | 'emptyForm'>

  constructor(key: TrackGroupKey, { link, itemNavToSection, emptyForm, ...props }: RowsGroupProps) {
    super(key, props)
    this.rowProps = { link, itemNavToSection, emptyForm }
  }

  override toSection(
    summary: TrackSummary | undefined,
    trackTypeKeyz: readonly TrackTypeKey[],
    nowDt: Date,
    ui: Ui,
    options: SectionOptions = {},
  ): TrackGroupSection {
    const { hasMore, itemz } = this.toRowsSection(summary, trackTypeKeyz, nowDt, ui, options)
    const { link, itemNavToSection = true, emptyForm } = this.rowProps
    const [first, second] = itemz
    const isEmptyForm = emptyForm && first?.isEmpty && !second
    return {
      ...super.toSection(summary, trackTypeKeyz, nowDt, ui, options),
      hasMore,
      itemz: isEmptyForm ? [{ ...first, empty: true, trailing: this.emptyLabel }] : itemz,
      itemNavToSection,
      sectionType: 'rows',
      ...(link && {
        nav: link.nav,
        getNavParams: (context: NavContext) =>
          options[link.paramsFn]?.(this.toNavContext(context, trackTypeKeyz)) ?? {},
      }),
    }
  }

  toRowsSection(
    summary: TrackSummary | undefined,
    trackTypeKeyz: readonly TrackTypeKey[],
    nowDt: Date,
    ui: Ui,
    options: SectionOptions,
  ): { hasMore: boolean; itemz: DetailRecord[] } {
    const itemz = trackTypeKeyz.map((trackTypeKey): DetailRecord => {
      const type = typeOf(trackTypeKey)
      const track = options.getFirstTrackFn?.(summary, this.key, [trackTypeKey])
      const detail = track && type.toSectionDetail?.(track, nowDt, ui, options)
      return detail ? { ...detail, trackTypeKey } : emptyRow(trackTypeKey, type)
    })
    return { hasMore: itemz.some((item) => !item.isEmpty), itemz }
  }

  /** What the history is opened with: the pressed row's type, or the first type when no row was pressed. */
  protected toNavContext(
    { childKey, childz, familyKey, trackTypeKey }: NavContext,
    trackTypeKeyz: readonly TrackTypeKey[],
  ): NavParams {
    return { childKey, childz, familyKey, trackGroupKey: this.key, trackTypeKey: trackTypeKey ?? trackTypeKeyz[0] }
  }
}
