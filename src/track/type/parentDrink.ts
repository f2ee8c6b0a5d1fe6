import { type Amount, amountOf } from '~/commons/fields'
import type { Track, TrackForm } from '~/commons/types'
import { volumeDrink } from '~/commons/unit'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import type { FormErrorMap } from '~/util/formError'
import { addAmounts, addUnits, formatAmount, toGraph, toSumItemz, toTrend } from '../shared/amount'
import { joinErrors, volumeError } from '../shared/formErrors'
import type { TrackTypeBase } from '../trackTypeBase'
import type {
  DetailOptions,
  DetailRecord,
  SectionHeader,
  SummaryItem,
  SummaryTrend,
  TrackTypeSummary,
  TrendUnits,
} from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

export function toParentDrinkTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class ParentDrinkTrackTypeItem extends WatchSupport(PerChild(TrackTypeItem)) {
    override label = 'Hydration'
    override labelLast = 'Last drink'
    override readonly colorKey = 'dayflower'
    override readonly colorIconBg = 'parentDrinkIcon'
    override readonly nav = '/parent/activity/drink'
    override graphBase = { drinkVolume: 12 }
    override historyTimelineMinSmall = true
    override icons = layers('section/sectionicon_parentdrink')

    constructor() {
      super('PARENT_DRINK', { childTypeKey: 'PARENT' })
    }

    volume(track: TrackForm): Amount | undefined {
      return track.drinkVolume && amountOf(track, 'drinkVolume')
    }

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      return joinErrors(super.formError(form, nowDt), { drinkVolume: volumeError(form.drinkVolume) })
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      const amount = this.volume(track)
      return {
        ...super.toDetail(track, nowDt, ui, options),
        amount: amount && formatAmount(volumeDrink, amount, ui),
        graph: amount && toGraph(volumeDrink, amount, this.graphBase.drinkVolume),
      }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      const total =
        track.drinkVolume && volumeDrink.byKey[track.drinkVolumeUnitKey ?? '']?.formatInfo(track.drinkVolume, ui)
      return {
        ...super.toSectionHeader(track, nowDt, ui, options),
        lastTotal: total?.value,
        lastTotalUnit: total?.unitLabel,
      }
    }

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      const amount = amountOf(track, 'drinkVolume')
      addAmounts(volumeDrink, summary, 'parentDrinkVolume', amount)
      addUnits(volumeDrink, summary, 'parentDrinkVolumeUnit', amount)
      return summary
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      return toSumItemz(volumeDrink, summary?.parentDrinkVolumeUnit, ui, [
        { label: 'Volume', labelEnd: 'total', sum: summary?.parentDrinkVolume },
      ])
    }

    override extractSummaryTrend(summary: TrackTypeSummary | undefined, options?: TrendUnits): SummaryTrend {
      return toTrend(volumeDrink, summary, options, 'parentDrinkVolumeUnit', ['parentDrinkVolume'])
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), drinkVolume: spec.dec, drinkVolumeUnitKey: spec.plain }
    }
  }
}
