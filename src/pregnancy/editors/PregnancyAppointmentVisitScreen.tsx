/*
 * Edits one appointment and, after a save, goes to the tab of appointments with the saved date, by
 * which that screen picks its segment. The support class holds the empty form and the way out;
 * Visit draws the fields.
 */
import { DatetimeEditor, type SubmitKind } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  EditorSupport,
  type OpenEditor,
  WithErrorLine,
  withEditorScreen,
} from '~/kit/editor'

/** An appointment may lie on any day. Wherever it was opened, saving it leads to the list that holds it. */
class PregnancyAppointmentVisitSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    return blankForm({ apptType: null })
  }

  override complete({ beginDt }: EditorForm, kind: SubmitKind, { navigation }: OpenEditor<EditorForm>): boolean {
    // Any other kind of submit returns false before a navigation.
    if (kind !== 'save') return false
    // The form may hold null for the date, while the param is either a date or undefined.
    const params = { savedTrackBeginDt: beginDt ?? undefined }
    navigation.navigate('/pregnancy', { screen: '/pregnancy/appointment', params })
    return true
  }
}

export const PregnancyAppointmentVisitScreen = withEditorScreen(
  Visit,
  'PREGNANCY_APPOINTMENT',
  new PregnancyAppointmentVisitSupport(),
)

function Visit(editor: EditorProps) {
  const { field } = editor
  return (
    <EditorSheet editor={editor} hideCreator>
      <DatetimeEditor {...field('beginDt')} label="Date & time" mayLieAhead />
      <WithErrorLine editor={editor} name="apptType">
        <NoteEditor {...field('apptType')} label="Appt. Type" />
      </WithErrorLine>
      <NoteEditor {...field('note', 'notes')} label="Questions & notes" />
    </EditorSheet>
  )
}
