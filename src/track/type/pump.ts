import { type Amount, amountOf } from '~/commons/fields'
import type { Track, TrackForm } from '~/commons/types'
import { volume } from '~/commons/unit'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { addDuration, duration as between, HOUR, MINUTE, maxDt, minDt } from '~/util/date'
import type { Decimal } from '~/util/decimal'
import { duration } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import {
  addAmounts,
  addUnits,
  formatAmount,
  sumAmounts,
  toGraph,
  toHeaderTotal,
  toSumItemz,
  toTrend,
} from '../shared/amount'
import { joinErrors, volumeError } from '../shared/formErrors'
import { sideDuration, unstoppedBeginEndDt } from '../shared/sideTimer'
import { Timer } from '../shared/timer'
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

/** Pumping belongs to the family, not to a child. Its only stopwatch uses the fields of the left side. */
export function toPumpTrackTypeItem({ TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class PumpTrackTypeItem extends Timer(WatchSupport(TrackTypeItem)) {
    override label = 'Pump'
    override labelConfig = 'Pumping'
    override labelOnboard = 'Pumping'
    override labelLast = 'Last session'
    override readonly colorKey = 'dustyRose'
    override readonly colorIconBg = 'dustyRoseIcon'
    override readonly nav = '/activity/pump'
    override isPerChild = false
    override graphBase = { duration: 20 * MINUTE, breastVolume: 12 }
    override maxDuration = 24 * HOUR
    override unstoppedTimerDuration = 45 * MINUTE
    override icons = layers('section/sectionicon_pump')

    constructor() {
      super('PUMP')
    }

    override isTimer(track: TrackForm): boolean {
      return Boolean(track.breastLeftBeginDt)
    }

    override sideDuration(sideBeginDt?: Date, earlier?: number, nowDt?: Date, beginDt?: Date, endDt?: Date): number {
      return sideDuration(this.maxDuration, sideBeginDt, earlier, nowDt, beginDt, endDt)
    }

    /** The stopwatch's time laid out from the begin of the session, as far as it lies in the window. */
    override totalDuration(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): number {
      const ms = this.sideDuration(track.breastLeftBeginDt, track.breastLeftDuration, nowDt, beginDt, endDt)
      if (!track.beginDt) return ms
      const from = maxDt(track.beginDt, beginDt) ?? track.beginDt
      const to = minDt(addDuration(track.beginDt, ms), endDt) ?? from
      return Math.max(0, between(from, to))
    }

    override gteMaxDuration(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): boolean {
      return (
        this.sideDuration(track.breastLeftBeginDt, track.breastLeftDuration, nowDt, beginDt, endDt) >= this.maxDuration
      )
    }

    override getUnstoppedTimerBeginEndDt(track: TrackForm): { beginDt: Date; endDt: Date } | undefined {
      return (
        track.breastLeftBeginDt &&
        unstoppedBeginEndDt(this.unstoppedTimerDuration, track.breastLeftBeginDt, track.breastLeftDuration)
      )
    }

    override inDt(track: Track, beginDt: Date, endDt?: Date): boolean {
      const reachesIn = track.endDt !== undefined && track.endDt >= beginDt
      return (track.beginDt >= beginDt || reachesIn) && (!endDt || track.beginDt < endDt)
    }

    override totalVolume(track: TrackForm): [Decimal, string] | undefined {
      const { both, left, right } = toVolumes(track)
      return track.breastBoth ? sumAmounts(volume, both) : sumAmounts(volume, left, right)
    }

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      return joinErrors(super.formError(form, nowDt), {
        breastLeftDuration: this.gteMaxDuration(form, nowDt) ? 'outOfRange' : undefined,
        breastBothVolume: form.breastBoth ? volumeError(form.breastBothVolume) : undefined,
        breastLeftVolume: form.breastBoth ? undefined : volumeError(form.breastLeftVolume),
        breastRightVolume: form.breastBoth ? undefined : volumeError(form.breastRightVolume),
      })
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      const total = this.totalVolume(track)
      const time = track.endDt && duration(between(track.beginDt, track.endDt))
      return {
        ...super.toDetail(track, nowDt, ui, options),
        amount: total ? formatAmount(volume, total, ui) : time,
        // an amount shows beside its bar, which a time has none of
        detail: total || time === '0m' ? undefined : time,
        error: this.hasError(track, nowDt) ? true : undefined,
        graph: total && toGraph(volume, total, this.graphBase.breastVolume),
      }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      return {
        ...super.toSectionHeader(track, nowDt, ui, options),
        ...toHeaderTotal(volume, this.totalVolume(track), ui),
        ...(this.isTimer(track) && this.toRunningHeader(track, nowDt, 'Pumping')),
      }
    }

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      const { both, left, right } = toVolumes(track)
      addAmounts(volume, summary, 'pumpVolume', both, left, right)
      addAmounts(volume, summary, 'pumpLeftVolume', left)
      addAmounts(volume, summary, 'pumpRightVolume', right)
      addUnits(volume, summary, 'pumpVolumeUnit', both, left, right)
      return summary
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      if (!summary?.pumpVolume) return []
      return toSumItemz(volume, summary.pumpVolumeUnit, ui, [
        { label: 'Amount', labelEnd: 'total', sum: summary.pumpVolume },
        { label: 'Left Volume', labelEnd: 'left', sum: summary.pumpLeftVolume },
        { label: 'Right Volume', labelEnd: 'right', sum: summary.pumpRightVolume },
      ])
    }

    override extractSummaryTrend(summary: TrackTypeSummary | undefined, options?: TrendUnits): SummaryTrend {
      return toTrend(volume, summary, options, 'pumpVolumeUnit', ['pumpVolume', 'pumpLeftVolume', 'pumpRightVolume'])
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return {
        ...super.watchConfig(spec),
        breastBoth: spec.plain,
        breastBothVolume: spec.dec,
        breastBothVolumeUnitKey: spec.plain,
        breastLeftVolume: spec.dec,
        breastLeftVolumeUnitKey: spec.plain,
        breastRightVolume: spec.dec,
        breastRightVolumeUnitKey: spec.plain,
        breastLeftDuration: spec.plain,
        breastLeftBeginDt: spec.dt,
        endDt: spec.dt,
      }
    }
  }
}

const toVolumes = (track: TrackForm): { both: Amount; left: Amount; right: Amount } => ({
  both: amountOf(track, 'breastBothVolume'),
  left: amountOf(track, 'breastLeftVolume'),
  right: amountOf(track, 'breastRightVolume'),
})
