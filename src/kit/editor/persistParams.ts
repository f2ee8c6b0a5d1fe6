/** The unsaved form lives in the route, in its stored form: the route outlives the app while an editor is open. */

import { error as logError, named } from '~/client/log'
import { fromDbObj, toDbObj } from '~/commons/dispatch'
import type { TrackDbObj } from '~/commons/types'
import type { Navigation } from '~/navigation'
import { isValidKey } from '~/util/dbKey'
import { isObject, isString, omit } from '~/util/value'
import { type EditorForm, type EditorRoute, toTrackForm } from './types'

const log = named('activity/editor')

/** Returns what the route now holds, as text: the next call takes it as `prevJson`. `marksOf` reads the marks again. */
export function savePersistParams(
  navigation: Pick<Navigation, 'setParams'>,
  childKey: string,
  familyKey: string,
  form: EditorForm,
  trackKey: string | null,
  prevJson: string | null,
  marks?: { changed: readonly string[]; newKey: string; usedMs: number },
): string | null {
  try {
    const stored = toDbObj(toTrackForm(form))
    const params = { childKey, familyKey, form: stored && { ...stored, ...marks }, trackKey }
    const json = JSON.stringify(params)
    if (json !== prevJson) navigation.setParams(params)
    return json
  } catch (failure) {
    log.warn('savePersistParams serialize failed', failure)
    return prevJson
  }
}

/** What goes with the form. */
interface Marks {
  /**
   * The fields that the user had changed. Of a stored entry, only those come back after a restart: another caregiver may have changed the
   * others since, e.g. stopped the timer.
   */
  readonly changed: readonly string[] | null
  /**
   * The key that a new entry gets, or has got already: the app may have been ended after the entry was stored and before its editor
   * closed. Saving it again must not make a second one.
   */
  readonly newKey: string | null
  readonly usedDt: Date | null
}

export function marksOf({ form }: EditorRoute['params']): Marks {
  const { changed, newKey, usedMs } = isObject(form) ? (form as { [mark: string]: unknown }) : {}
  return {
    changed: Array.isArray(changed) ? changed.filter(isString) : null,
    newKey: isString(newKey) && isValidKey(newKey) ? newKey : null,
    usedDt: typeof usedMs === 'number' ? new Date(usedMs) : null,
  }
}

export function restorePersistParams<Form extends EditorForm>(
  route: Pick<EditorRoute, 'params'>,
  fallback: Form | null,
  trackKey: string | null,
): { form: Form | null } {
  const stored = route.params.form
  // a link may carry anything under that name
  if (!isObject(stored)) return { form: fallback }
  try {
    const track = fromDbObj(stored as TrackDbObj, trackKey ?? '')
    if (!track) return { form: null }
    // a timer that hasn't begun has no begin; reading would date it to 1970
    const beginDt = typeof stored.beginDt === 'number' ? track.beginDt : null
    // a picture that was still being made ready went with the app: waiting for it would keep the form from being saved
    const kept = track.photo && !track.photo.uri ? omit(track, ['photo']) : track
    const changed = trackKey ? null : marksOf(route.params).changed
    const supposedBeginDt = changed && !changed.includes('beginDt') ? beginDt : undefined
    return { form: { ...kept, beginDt, key: trackKey ?? undefined, supposedBeginDt } as EditorForm as Form }
  } catch (failure) {
    logError('restorePersistParams', failure)
    return { form: fallback }
  }
}
