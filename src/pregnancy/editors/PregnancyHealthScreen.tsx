/*
 * Edits the health measurements of a pregnancy, each optional at the start because the support
 * begins them as null. The name of each row must be one of the measures listed in
 * PregnancyHealthSupport, which compares just those amounts for changes.
 */
import { glucose, mass, pressure, temperature } from '~/commons/unit'
import { DatetimeEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import { type EditorProps, EditorSheet, withEditorScreen } from '~/kit/editor'
import { AmountEditor } from '~/kit/unit'
import { PregnancyHealthSupport } from './PregnancyHealthSupport'

export const PregnancyHealthScreen = withEditorScreen(Vitals, 'PREGNANCY_HEALTH', new PregnancyHealthSupport())

function Vitals(editor: EditorProps) {
  const { field } = editor
  const measure = { digits: decimal, editor }
  // Both pressures share one unit, so it is set here; the other rows bring their own.
  const bloodPressure = { digits: whole, editor, unitType: pressure }
  return (
    <EditorSheet editor={editor} hideCreator>
      <DatetimeEditor {...field('beginDt')} label="Time" />
      <AmountEditor {...measure} label="Weight" name="weight" singleField unitType={mass} />
      <AmountEditor {...measure} label="Temperature" name="temperature" unitType={temperature} />
      <AmountEditor {...measure} label="Blood Glucose" name="glucose" unitType={glucose} />
      <AmountEditor {...bloodPressure} label="Systolic Blood Pressure" name="systolic" />
      <AmountEditor {...bloodPressure} label="Diastolic Blood Pressure" name="diastolic" />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}

/**
 * Read only when Vitals draws, so it may stand below the call of withEditorScreen.
 */
const decimal = { maxFrac: 2, maxWhol: 3 }
const whole = { maxFrac: 0, maxWhol: 3 }
