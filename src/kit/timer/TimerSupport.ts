import type { NextPrevTrack } from '~/model/familyModel/trackModel/NextPrevTrackModel'
import { TrackType } from '~/track'
import { type FormErrorMap, hasError } from '~/util/formError'
import { isEqualOmit, pick } from '~/util/value'
import {
  type EditorExtra,
  type EditorForm,
  EditorSupport,
  loadNeighbours,
  type OpenEditor,
  toTrackForm,
} from '../editor'

export interface TimerExtra {
  nextPrevTrack: NextPrevTrack
}

/**
 * For a kind with a timer. A start or a stop is stored at once, without the rest of the form, so that every caregiver sees it
 * and it outlives the sheet. Whatever is typed or picked after that waits for Save.
 */
export abstract class TimerSupport<Extra extends TimerExtra = TimerExtra> extends EditorSupport<EditorForm, Extra> {
  /** What a start and a stop store, also where it was typed or picked before them: the sheet shows it, too. */
  protected abstract readonly timerFields: readonly (keyof EditorForm)[]

  /** Whether a timer has started or stopped. */
  protected isTimerChange(form: EditorForm, prevForm: EditorForm): boolean {
    return isRunning(form) !== isRunning(prevForm)
  }

  override savePartialForm(form: EditorForm, prevForm: EditorForm, initialForm: EditorForm): EditorForm | null {
    // a start that was refused is stored once the mistake is corrected that stood in its way
    const isDue = isRunning(form) && this.isTimerChange(form, initialForm)
    if (!isDue && !this.isTimerChange(form, prevForm)) return null
    return { ...initialForm, ...pick(form, this.timerFields) }
  }

  override hasEnded(form: EditorForm): boolean {
    return !isRunning(form)
  }

  /** A new entry whose timer still runs, here or as it is stored, is never discarded as a whole: the feed or the sleep is going on. */
  override cancelShouldDelete(form: EditorForm, initial: EditorForm, isCreate: boolean, errors?: FormErrorMap | null) {
    return isCreate && Boolean(form.beginDt) && !isRunning(initial) && (hasError(errors) || !isRunning(form))
  }

  /** A start time that is set while the timer runs is part of starting it. */
  override cancelShouldSave(form: EditorForm, initialForm: EditorForm): boolean {
    return isRunning(form) && isEqualOmit(form, initialForm, this.timerFields)
  }
}

export const loadTimerExtra = async (fs: OpenEditor<EditorForm>): Promise<TimerExtra> => ({
  nextPrevTrack: await loadNeighbours(fs),
})

const typeOf = (form: EditorForm) => TrackType.byKey[form.trackTypeKey ?? '']

export const isRunning = (form: EditorForm): boolean =>
  Boolean(form.beginDt && typeOf(form)?.isTimer(toTrackForm(form)))

/** It runs, and hasn't reached the limit at which it counts as forgotten. */
export const isCounting = (form: EditorForm, nowDt: Date): boolean =>
  isRunning(form) && !typeOf(form)?.gteMaxDuration?.(toTrackForm(form), nowDt)

/** An entry with a later one behind it can't be started again. One that still runs keeps its button, or it could never be stopped. */
export function isCompleted(extra: EditorExtra<EditorForm, TimerExtra> | null): boolean {
  return Boolean(extra?.nextPrevTrack?.nextTrack && !isRunning(extra.initialForm))
}
