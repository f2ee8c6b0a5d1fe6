import { temperature } from '~/commons/unit'
import { DatetimeEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  type OpenEditor,
  withEditorScreen,
} from '~/kit/editor'
import { MedicineRows, medicines, NameRows, namePages, symptoms } from '~/kit/names'
import { AmountEditor, AmountSupport } from '~/kit/unit'

class MedicalSupport extends AmountSupport {
  override createEmptyForm(): EditorForm {
    return blankForm({ medicinez: null, temperature: null })
  }
}

/** Most of a baby's entries are medicines, which tell nothing of the unit. */
class MedicalMedicineSupport extends MedicalSupport {
  override loadExtraData({ cm }: OpenEditor<EditorForm>) {
    return cm.nextPrevTrack('MEDICAL.TEMPERATURE').get()
  }
}

export const MedicalMedicineScreen = withEditorScreen(
  Medical,
  'MEDICAL.MEDICINE',
  new MedicalMedicineSupport('MEDICAL.MEDICINE', ['temperature']),
)
export const ParentMedicalScreen = withEditorScreen(
  Medical,
  'PARENT_MEDICAL',
  new MedicalSupport('PARENT_MEDICAL', ['temperature']),
)

function Medical(editor: EditorProps) {
  const { field, trackTypeKey } = editor
  const isParent = trackTypeKey === 'PARENT_MEDICAL'
  const lists = isParent ? [symptoms, medicines] : [medicines]
  return (
    <EditorSheet editor={editor} hideCreator={isParent} pages={namePages(editor, ...lists)}>
      <DatetimeEditor {...field('beginDt')} label="Time" />
      <AmountEditor digits={digits} editor={editor} label="Temperature" name="temperature" unitType={temperature} />
      {isParent && <NameRows editor={editor} list={symptoms} />}
      <MedicineRows editor={editor} />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}

const digits = { maxFrac: 2, maxWhol: 3 }
