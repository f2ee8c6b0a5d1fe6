import { error as logError } from '~/client/log'
import { TrackModel } from '~/model/familyModel/trackModel'
import { isEqual } from '~/util/value'
import { type EditorForm, toTrackForm } from './types'

/**
 * The form as it would come back from the store, so that the two compare equal. Fields that only the screen has survive, and what is
 * equal stays the same object, by which an amount is known as one that was just typed.
 */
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
    for (const [name, value] of Object.entries(form)) {
      const readValue = values.get(name) ?? null
      if (value !== undefined && (readValue === null || isEqual(value, readValue))) values.set(name, value)
    }
    return Object.fromEntries(values) as Form
  } catch (failure) {
    logError('normalizeTrackForm', failure)
    return form
  }
}
