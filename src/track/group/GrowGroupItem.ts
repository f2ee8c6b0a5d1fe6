import type { TrackTypeKey } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import { TrackType } from '../TrackType'
import type { DetailRecord, NavContext, NavParams, SectionOptions, TrackSummary } from '../types'
import { RowsGroupItem } from './RowsGroupItem'
import { emptyRow } from './TrackGroupItem'

/** Growth has one row a measure, each with the newest record that holds it, before the rows of the other types. */
export class GrowGroupItem extends RowsGroupItem {
  override toRowsSection(
    summary: TrackSummary | undefined,
    trackTypeKeyz: readonly TrackTypeKey[],
    nowDt: Date,
    ui: Ui,
    options: SectionOptions,
  ): { hasMore: boolean; itemz: DetailRecord[] } {
    const measures = trackTypeKeyz.includes('GROW') ? this.toMeasureRows(summary, nowDt, ui, options) : []
    const others = super.toRowsSection(
      summary,
      trackTypeKeyz.filter((key) => key !== 'GROW'),
      nowDt,
      ui,
      options,
    )
    // "Show All" leads to the measures, so milestones alone don't offer it
    return { hasMore: measures.some((item) => !item.isEmpty), itemz: [...measures, ...others.itemz] }
  }

  private toMeasureRows(
    summary: TrackSummary | undefined,
    nowDt: Date,
    ui: Ui,
    options: SectionOptions,
  ): DetailRecord[] {
    const { GROW } = TrackType.byKey
    return GROW.fieldInfoz.map((field): DetailRecord => {
      const track = options.getFirstTrackFn?.(summary, this.key, [field.key])
      const detail = track && GROW.toSectionDetail(track, field, nowDt, ui, options)
      return { ...(detail ?? emptyRow('GROW', field)), fieldKey: field.key }
    })
  }

  protected override toNavContext({ childKey, childz, fieldKey }: NavContext): NavParams {
    return { childKey, childz, fieldKey }
  }
}
