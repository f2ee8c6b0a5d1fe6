/*
 * Edits a MEDICAL.VACCINE record: a day, the vaccines given and a note.
 */
import { DateEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankDayForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  EditorSupport,
  withEditorScreen,
} from '~/kit/editor'
import { NameRows, namePages, vaccines } from '~/kit/names'
import { dict } from '~/util/value'

class MedicalVaccineSupport extends EditorSupport {
  /**
   * Makes a new dict for each blank form, so two forms never share their selection.
   */
  override createEmptyForm(): EditorForm {
    return blankDayForm({ vaccinez: dict() })
  }
}

export const MedicalVaccineScreen = withEditorScreen(MedicalVaccine, 'MEDICAL.VACCINE', new MedicalVaccineSupport())

function MedicalVaccine(editor: EditorProps) {
  // The sheet's pages and the rows must get the same list, vaccines, since both work on one
  // selection in this editor.
  const { field } = editor
  return (
    <EditorSheet editor={editor} pages={namePages(editor, vaccines)}>
      <DateEditor {...field('beginDt')} label="Date" />
      <NameRows editor={editor} list={vaccines} />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}
