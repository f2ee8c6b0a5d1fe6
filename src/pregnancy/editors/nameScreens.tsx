/** The two editors whose entries are names picked from a list. */
import { DatetimeEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import { type EditorProps, EditorSheet, withEditorScreen } from '~/kit/editor'
import { MedicineRows, medicines, NameRows, namePages, symptoms } from '~/kit/names'
import { PregnancyEditorSupport } from './PregnancyEditorSupport'

/**
 * Names can be used above its declaration because function declarations are hoisted.
 */
export const PregnancyMedicinesScreen = withEditorScreen(
  Names,
  'PREGNANCY_MEDICINES',
  new PregnancyEditorSupport({ medicinez: null }),
)
export const PregnancySymptomsScreen = withEditorScreen(
  Names,
  'PREGNANCY_SYMPTOMS',
  new PregnancyEditorSupport({ symptomz: null }),
)

/**
 * Serves both screens and tells them apart by the track type alone.
 */
function Names(editor: EditorProps) {
  const { field, trackTypeKey } = editor
  // Any other type counts as symptoms, so a third kind of names needs a case of its own. The pages
  // and the rows both follow this flag and have to agree on the list.
  const isMedication = trackTypeKey === 'PREGNANCY_MEDICINES'
  return (
    <EditorSheet editor={editor} hideCreator pages={namePages(editor, isMedication ? medicines : symptoms)}>
      <DatetimeEditor {...field('beginDt')} label="Time" />
      {isMedication ? <MedicineRows editor={editor} /> : <NameRows editor={editor} list={symptoms} />}
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}
