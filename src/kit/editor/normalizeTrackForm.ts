import { error as logError } from '~/client/log'
import { TrackModel } from '~/model/familyModel/trackModel'
import { type EditorForm, toTrackForm } from './types'

/** The form as it would come back from the store, so that the two compare equal. Fields that only the screen has survive. */
export function normalizeTrackForm<Form extends EditorForm | null>(
  form: Form,
  { trackKey }: { trackKey?: string | null } = {},
): Form {
  if (!form) return form
  try {
    const stored = TrackModel.toDbObj(toTrackForm(form))
    const read = stored && TrackModel.fromDbObj(stored, trackKey ?? form.key ?? '')
    if (!read) return form
    const values = new Map<string, unknown>(Object.entries(read))
    // a timer that hasn't begun has no begin; reading would date it to 1970
    if (!form.beginDt) values.set('beginDt', form.beginDt)
    for (const [name, value] of Object.entries(form))
      if ((values.get(name) ?? null) === null && value !== undefined) values.set(name, value)
    return Object.fromEntries(values) as Form
  } catch (failure) {
    logError('normalizeTrackForm', failure)
    return form
  }
}
