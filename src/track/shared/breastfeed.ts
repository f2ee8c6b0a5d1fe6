import { isBreastTimer } from '~/commons/breast'
import type { Side, Track, TrackForm } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import { addDuration, MINUTE } from '~/util/date'
import { duration } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, SectionHeader, SummaryItem, TrackTypeSummary, Window } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'
import { joinErrors } from './formErrors'
import { sideDuration, unstoppedBeginEndDt } from './sideTimer'
import { Timer } from './timer'

const NON_TIMER = '.nonTimer'

/** A stopwatch for each side: the whole of a breastfeed, and the first half of a combined feed. */
export function Breastfeed(Base: TrackTypeBase['TrackTypeItem']) {
  abstract class BreastfeedItem extends Timer(Base) {
    override labelLast = 'Last feeding'
    override graphBase: { duration: number; bottleVolume?: number } = { duration: 20 * MINUTE }
    /** Of each side. */
    override maxDuration = 99 * MINUTE
    override unstoppedTimerDuration = 45 * MINUTE

    override isTimer(track: TrackForm): boolean {
      return isBreastTimer(track)
    }

    override sideDuration(sideBeginDt?: Date, earlier?: number, nowDt?: Date, beginDt?: Date, endDt?: Date): number {
      return sideDuration(this.maxDuration, sideBeginDt, earlier, nowDt, beginDt, endDt)
    }

    sideDurations(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): { left: number; right: number } {
      return {
        left: this.sideDuration(track.breastLeftBeginDt, track.breastLeftDuration, nowDt, beginDt, endDt),
        right: this.sideDuration(track.breastRightBeginDt, track.breastRightDuration, nowDt, beginDt, endDt),
      }
    }

    override totalDuration(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): number {
      const { left, right } = this.sideDurations(track, nowDt, beginDt, endDt)
      return left + right
    }

    override gteMaxDuration(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): boolean {
      const { left, right } = this.sideDurations(track, nowDt, beginDt, endDt)
      return Math.max(left, right) >= this.maxDuration
    }

    override getUnstoppedTimerBeginEndDt(track: TrackForm): { beginDt: Date; endDt: Date } | undefined {
      const { breastLeftBeginDt, breastLeftDuration, breastRightBeginDt, breastRightDuration } = track
      if (breastLeftBeginDt)
        return unstoppedBeginEndDt(this.unstoppedTimerDuration, breastLeftBeginDt, breastLeftDuration)
      return (
        breastRightBeginDt && unstoppedBeginEndDt(this.unstoppedTimerDuration, breastRightBeginDt, breastRightDuration)
      )
    }

    override getDtz(track: Track): { beginDt: Date; endDt: Date } {
      const { beginDt } = track
      return { beginDt, endDt: this.isTimer(track) ? addDuration(beginDt, this.maxDuration) : beginDt }
    }

    /** A running feed may reach into the window from before it, at most one side after the other. */
    override inDt(track: Track, beginDt: Date, endDt?: Date): boolean {
      const reachesIn = this.isTimer(track) && addDuration(track.beginDt, 2 * this.maxDuration) > beginDt
      return (track.beginDt >= beginDt || reachesIn) && (!endDt || track.beginDt < endDt)
    }

    /** The side that the feed ended on, whether its time was taken or typed. */
    override breastEndSide(track: TrackForm | undefined): Side | undefined {
      const side = track?.breastEndSide?.replace(NON_TIMER, '')
      return track && (side === 'LEFT' || side === 'RIGHT') ? (this.onlySide(track) ?? side) : undefined
    }
    /** When a single side has any time, be it seconds: the other one may have been started, but by mistake. */
    onlySide(track: TrackForm): Side | undefined {
      const hasLeft = Boolean(track.breastLeftDuration || track.breastLeftBeginDt)
      const hasRight = Boolean(track.breastRightDuration || track.breastRightBeginDt)
      if (hasLeft === hasRight) return undefined
      return hasLeft ? 'LEFT' : 'RIGHT'
    }
    isBreastEndSideTimer(value: string | undefined): boolean {
      return value === 'LEFT' || value === 'RIGHT'
    }
    toBreastEndSideNonTimer(side: Side): string {
      return side + NON_TIMER
    }

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      const { left, right } = this.sideDurations(form, nowDt)
      const check = (ms: number) => (ms >= this.maxDuration ? 'outOfRange' : undefined)
      return joinErrors(super.formError(form, nowDt), {
        breastLeftDuration: check(left),
        breastRightDuration: check(right),
      })
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      const { error, ms } = this.toTime(track, nowDt)
      return {
        ...super.toDetail(track, nowDt, ui, options),
        amount: duration(ms),
        error,
        graph: ms / this.graphBase.duration,
      }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      const header = super.toSectionHeader(track, nowDt, ui, options)
      if (this.isTimer(track)) return { ...header, ...this.toRunningHeader(track, nowDt, 'Feeding') }
      const side = this.breastEndSide(track)
      return {
        ...header,
        lastTotal: side?.toLowerCase(),
        lastTotalLabel: side && 'last side',
      }
    }

    override reduceSummary(
      summary: TrackTypeSummary = {},
      track: Track,
      nowDt: Date,
      window?: Window,
    ): TrackTypeSummary {
      const { left, right } = this.sideDurations(track, nowDt, window?.beginDt, window?.endDt)
      summary.feedBreastDuration = (summary.feedBreastDuration ?? 0) + left + right
      summary.feedBreastLeftDuration = (summary.feedBreastLeftDuration ?? 0) + left
      summary.feedBreastRightDuration = (summary.feedBreastRightDuration ?? 0) + right
      return summary
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return {
        ...super.watchConfig(spec),
        breastBeginSide: spec.plain,
        breastEndSide: spec.plain,
        breastLeftDuration: spec.plain,
        breastRightDuration: spec.plain,
        breastLeftBeginDt: spec.dt,
        breastRightBeginDt: spec.dt,
      }
    }
  }
  return BreastfeedItem
}

/** The three sums of breastfeeding; with `zero`, times of zero are listed too. */
export function breastItemz(summary: TrackTypeSummary | undefined, { zero }: { zero: boolean }): SummaryItem[] {
  if (summary?.feedBreastDuration === undefined) return []
  const rows = [
    { label: 'Breast', labelEnd: 'total', ms: summary.feedBreastDuration },
    { label: 'Left Breast', labelEnd: 'left', ms: summary.feedBreastLeftDuration ?? 0 },
    { label: 'Right Breast', labelEnd: 'right', ms: summary.feedBreastRightDuration ?? 0 },
  ]
  return rows.filter(({ ms }) => zero || ms > 0).map(({ ms, ...row }) => ({ ...row, value: duration(ms) }))
}
