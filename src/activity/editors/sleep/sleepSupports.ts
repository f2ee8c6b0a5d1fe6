import { blankForm, type EditorForm, keepRunningSession, type OpenEditor, type PartialSave } from '~/kit/editor'
import { loadTimerExtra, type TimerExtra, TimerSupport } from '~/kit/timer'

export class ParentSleepSupport extends TimerSupport {
  protected timerFields() {
    return ['beginDt', 'endDt'] as const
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
