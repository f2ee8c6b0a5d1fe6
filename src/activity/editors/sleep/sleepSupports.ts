import { blankForm, type EditorForm, keepRunningSession, type OpenEditor, type PartialSave } from '~/kit/editor'
import { loadTimerExtra, type TimerExtra, TimerSupport } from '~/kit/timer'
import { isEqualDt } from '~/util/date'

export class ParentSleepSupport extends TimerSupport {
  protected readonly timerFields = ['beginDt', 'endDt'] as const

  override createEmptyForm(): EditorForm {
    return blankForm({ beginDt: null, endDt: null })
  }

  override loadExtraData(fs: OpenEditor<EditorForm>): Promise<TimerExtra> {
    return loadTimerExtra(fs)
  }

  /** A start, or an end that comes or goes while the begin stays. */
  protected isTimerChange({ beginDt, endDt }: EditorForm, prevForm: EditorForm): boolean {
    if (!prevForm.beginDt) return Boolean(beginDt) && !endDt
    return isEqualDt(beginDt, prevForm.beginDt) && !endDt !== !prevForm.endDt
  }

  /** The times of a finished sleep are corrected on purpose, with Save. */
  override cancelShouldSave(form: EditorForm, initialForm: EditorForm): boolean {
    return !form.endDt && super.cancelShouldSave(form, initialForm)
  }
}

/** A baby's sleep also shows outside the app. */
export class SleepSupport extends ParentSleepSupport {
  override afterSavePartial(saved: PartialSave<EditorForm>): Promise<void> {
    return keepRunningSession('sleep', saved)
  }
}
