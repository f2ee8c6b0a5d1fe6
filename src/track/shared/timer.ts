import type { Track, TrackForm } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import { duration } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import { hasError, hasScreenError, setErrorInline } from '~/util/formError'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, SectionHeader } from '../types'

/** What all timers share. A timer that reaches its longest duration was forgotten: it stops counting and shows an error. */
export function Timer(Base: TrackTypeBase['TrackTypeItem']) {
  abstract class TimerItem extends Base {
    /** `duration` fills a bar. */
    abstract override graphBase: { duration: number }
    abstract override maxDuration: number
    abstract override unstoppedTimerDuration: number
    abstract override isTimer(track: TrackForm): boolean
    abstract override totalDuration(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): number

    override gteMaxDuration(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): boolean {
      return this.totalDuration(track, nowDt, beginDt, endDt) >= this.maxDuration
    }

    override hasError(track: TrackForm, nowDt: Date): boolean {
      return this.isTimer(track) && this.gteMaxDuration(track, nowDt)
    }

    /** The time to show, and whether the timer was forgotten. */
    protected toTime(track: TrackForm, nowDt: Date): { ms: number; error: true | undefined } {
      return this.hasError(track, nowDt)
        ? { ms: this.maxDuration, error: true }
        : { ms: this.totalDuration(track, nowDt), error: undefined }
    }

    /** What a card's header says while the timer runs. */
    protected toRunningHeader(track: Track, nowDt: Date, trailing: string): SectionHeader {
      const { error, ms } = this.toTime(track, nowDt)
      return {
        error,
        last: duration(ms, { zeroText: 'Just started' }),
        lastGraph: ms / this.graphBase.duration,
        trailing,
      }
    }

    /** The errors while the form is edited: what is still empty is no mistake until somebody tries to save it. */
    override formErrorInline(
      form: TrackForm,
      nowDt: Date,
      overlap?: Track,
      shown?: FormErrorMap,
    ): FormErrorMap | undefined {
      const errors = this.formError(form, nowDt, overlap)
      for (const field of ['beginDt', 'duration'])
        if (errors?.[field] === 'required' && shown?.[field] !== 'required') delete errors[field]
      if (!hasError(errors)) return undefined
      return hasScreenError(shown) ? errors : setErrorInline(errors)
    }

    override toDetailTimer(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...this.toDetail(track, nowDt, ui, options), detail: 'Timer running', graph: undefined, timer: true }
    }
  }
  return TimerItem
}
