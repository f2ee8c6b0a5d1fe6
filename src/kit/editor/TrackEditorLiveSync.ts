import { fromDbObj, toDbObj } from '~/commons/dispatch'
import { layOver, toEntered, withTheirGroups } from '~/commons/layOver'
import type { Track } from '~/commons/types'
import type { ChildModel } from '~/model/familyModel/childModel/ChildModel'
import { isEqual, omit } from '~/util/value'
import { normalizeTrackForm } from './normalizeTrackForm'
import { type EditorForm, toTrackForm } from './types'

interface Editor<Form> {
  readonly cm: Pick<ChildModel, 'track'>
  getInitialForm(): Form | null
  setInitialForm(form: Form): void
  getCurrentForm(): Form | null
  /** Puts a form on the screen. */
  readonly onFormUpdate?: ((form: Form) => void) | null
  applyDefaults(form: Form): Form
  /** The entry holds something that wasn't entered here. */
  onOthersChange?(): void
}

/**
 * Keeps an open editor current while other caregivers change the same entry. What the user has changed here stays; every other
 * field shows the newest stored value.
 */
export class TrackEditorLiveSync<Form extends EditorForm = EditorForm> {
  trackKey: string | null = null
  private readonly editor: Editor<Form>
  private onFormUpdate: ((form: Form) => void) | null
  private stop: (() => void) | null = null

  constructor(editor: Editor<Form>) {
    this.editor = editor
    this.onFormUpdate = editor.onFormUpdate ?? null
  }

  setTrackKey(trackKey: string | null): void {
    if (trackKey === this.trackKey) return
    this.trackKey = trackKey
    this.dispose()
    if (trackKey) this.stop = this.editor.cm.track(trackKey).onValue((track) => this.handleValue(track))
  }

  updateCallbacks({ onFormUpdate }: Pick<Editor<Form>, 'onFormUpdate'>): void {
    this.onFormUpdate = onFormUpdate ?? null
  }

  dispose(): void {
    this.stop?.()
    this.stop = null
  }

  /** An entry that was deleted elsewhere stays on the screen: whoever edits it may want to keep it. */
  private handleValue(track: Track | null): void {
    const merged = track && this.onFormUpdate && this.mergeIncomingForm(this.editor.getCurrentForm(), track)
    if (merged) this.onFormUpdate?.(merged)
  }

  /** Nothing when the screen already shows it all. */
  mergeIncomingForm(current: Form | null, incoming: Track | null): Form | null {
    if (!current || !incoming) return null
    const { applyDefaults, getInitialForm, onOthersChange, setInitialForm } = this.editor
    const before = getInitialForm() ?? ({} as Form)
    const initial = applyDefaults({ ...omit(before, storedFields(before)), ...incoming } as Form)
    // the value that was loaded or has just been saved here
    if (isEqual(initial, before)) return null
    if (!isEqual(enteredIn(incoming), enteredIn(before))) onOthersChange?.()
    setInitialForm(initial)
    const merged = applyDefaults(normalizeTrackForm(layOver(before, current, initial, true) as Form))
    return isEqual(merged, current) ? null : merged
  }
}

/** What the user has changed, with the fields that belong to it: an amount never gets another caregiver's unit. */
export function changedFields(current: EditorForm, before: EditorForm): string[] {
  const changed = Object.entries(current).flatMap(([name, value]) =>
    isEqual(value, before[name as keyof Track]) ? [] : [name],
  )
  return withTheirGroups(toTrackForm(current), changed, Object.keys({ ...before, ...current }))
}

/** What comes back from the store, without whose it is. */
function enteredIn(form: EditorForm): Track | null {
  const stored = toDbObj(toTrackForm(form))
  return stored && toEntered({ ...stored, childKey: null })
}

/** The fields that come back from the store. One that the incoming entry lacks has been cleared, and isn't kept from before. */
function storedFields(form: EditorForm): string[] {
  const stored = form.trackTypeKey && toDbObj(toTrackForm(form))
  return stored ? Object.keys(fromDbObj(stored, form.key ?? '') ?? {}) : []
}
