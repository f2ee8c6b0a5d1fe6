import type { Track, TrackForm } from '~/commons/types'
import type { SubmitKind } from '~/component'
import { blankForm, type EditorForm, EditorSupport, type OpenEditor } from '~/kit/editor'
import { getStartEndOfPregnancyWeek } from '~/model/familyModel/read/pregnancyWeek'
import { TrackType } from '~/track/TrackType'
import type { FormErrorMap } from '~/util/formError'

export interface PregnancyExtra {
  /** As it was when the editor opened. */
  dueDate?: Date | null
  /** For a kind that takes something over from the entry before. */
  prevTrack?: Track | null
}

/** For the entries of the weekly log: none lies before the pregnancy, and a save leads to its week. */
export class PregnancyEditorSupport extends EditorSupport<EditorForm, PregnancyExtra> {
  private readonly fields: EditorForm

  /** With the empty fields of the kind. */
  constructor(fields: EditorForm = {}) {
    super()
    this.fields = fields
  }

  override createEmptyForm(): EditorForm {
    return blankForm(this.fields)
  }

  override async loadExtraData({ cm }: OpenEditor<EditorForm>): Promise<PregnancyExtra> {
    return { dueDate: (await cm.get())?.dueDate }
  }

  override formError(form: TrackForm, nowDt: Date, overlap: Track | undefined, { dueDate }: PregnancyExtra) {
    const errors: FormErrorMap | undefined = TrackType.byKey[form.trackTypeKey].formError(form, nowDt, overlap)
    // a due date is an estimate, so the week before the first is let in
    const isEarly = dueDate && form.beginDt && form.beginDt < getStartEndOfPregnancyWeek(dueDate, -1)[0]
    return isEarly ? { ...errors, beginDt: 'pregnancyEarly' } : errors
  }

  override complete({ beginDt }: EditorForm, kind: SubmitKind, { navigation, route }: OpenEditor<EditorForm>): boolean {
    if (kind !== 'save' || !route.params.passBeginDtOnSave) return false
    const params = { savedTrackBeginDt: beginDt?.toISOString() }
    navigation.navigate('/pregnancy', { screen: '/pregnancy/activity', params })
    return true
  }
}
