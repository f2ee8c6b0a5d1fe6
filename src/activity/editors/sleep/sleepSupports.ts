import { isStopped } from '~/commons/stop'
import { blankForm, type EditorForm, keepRunningSession, type OpenEditor, type PartialSave } from '~/kit/editor'
import { loadTimerExtra, type TimerExtra, TimerSupport } from '~/kit/timer'

export class ParentSleepSupport extends TimerSupport {
  protected readonly timerFields = ['beginDt', 'endDt', 'stopped'] as const

  /** An end that was picked waits for Save: whoever enters an earlier nap while the baby sleeps would end the sleep for everybody. */
  protected override isTimerChange(form: EditorForm, prevForm: EditorForm): boolean {
    return super.isTimerChange(form, prevForm) && (!form.endDt || isStopped(form))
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
