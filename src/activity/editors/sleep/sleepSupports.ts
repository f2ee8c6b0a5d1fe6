import { blankForm, type EditorForm, keepRunningSession, type OpenEditor, type PartialSave } from '~/kit/editor'
import { loadTimerExtra, type TimerExtra, TimerSupport } from '~/kit/timer'
import { isEqualDt } from '~/util/date'

export class ParentSleepSupport extends TimerSupport {
  protected timerFields() {
    return ['beginDt', 'endDt'] as const
  }

  /** An end that was picked waits for Save: whoever enters an earlier nap while the baby sleeps would end the sleep for everybody. */
  protected override isTimerChange(form: EditorForm, prevForm: EditorForm): boolean {
    return super.isTimerChange(form, prevForm) && (!form.endDt || isEqualDt(form.endDt, form.stoppedDt))
  }
  override savePartialForm(form: EditorForm, prevForm: EditorForm, initialForm: EditorForm): EditorForm | null {
    const partial = super.savePartialForm(form, prevForm, initialForm)
    return partial && { ...partial, stoppedDt: form.stoppedDt }
  }

  override createEmptyForm(): EditorForm {
    return blankForm({ beginDt: null, endDt: null })
  }

  override loadExtraData(fs: OpenEditor<EditorForm>): Promise<TimerExtra> {
    return loadTimerExtra(fs)
  }
}

/** A baby's sleep also shows outside the app. */
export class SleepSupport extends ParentSleepSupport {
  override afterSavePartial(saved: PartialSave<EditorForm>): Promise<void> {
    return keepRunningSession('sleep', saved)
  }
}
