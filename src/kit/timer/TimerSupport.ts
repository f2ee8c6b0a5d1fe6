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
 * and it outlives the sheet.
 */
export abstract class TimerSupport<Extra extends TimerExtra = TimerExtra> extends EditorSupport<EditorForm, Extra> {
  /** What is stored without Save. */
  protected abstract readonly timerFields: readonly (keyof EditorForm)[]
  /** Whether this change of the form can't wait for Save. */
  protected abstract isTimerChange(form: EditorForm, prevForm: EditorForm): boolean

  override savePartialForm(form: EditorForm, prevForm: EditorForm, initialForm: EditorForm): EditorForm | null {
    if (!this.isTimerChange(form, prevForm)) return null
    return { ...initialForm, ...pick(form, this.timerFields) }
  }

  /** A new entry whose timer still runs is never discarded as a whole: the feed or the sleep is going on. */
  override cancelShouldDelete(form: EditorForm, _initial: EditorForm, isCreate: boolean, errors?: FormErrorMap | null) {
    return isCreate && Boolean(form.beginDt) && (hasError(errors) || !isRunning(form))
  }

  override cancelShouldSave(form: EditorForm, initialForm: EditorForm): boolean {
    return Boolean(form.beginDt) && isEqualOmit(form, initialForm, this.timerFields)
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
