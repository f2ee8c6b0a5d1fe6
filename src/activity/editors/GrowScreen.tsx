/*
 * Edits a GROW record: weight, height and head size on one day, plus a note. The amounts are
 * handled by AmountSupport and AmountEditor, and a child without a gender gets a prompt that leads
 * to its basic data.
 */
import { length, mass } from '~/commons/unit'
import { DateEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import { blankDayForm, type EditorForm, type EditorProps, EditorSheet, withEditorScreen } from '~/kit/editor'
import { GenderPrompt } from '~/kit/share/GenderPrompt'
import { AmountEditor, AmountSupport } from '~/kit/unit'

class GrowSupport extends AmountSupport {
  override createEmptyForm(): EditorForm {
    return blankDayForm({ headSize: null, height: null, weight: null })
  }
}

/**
 * The names listed here must be those of the AmountEditors below and of the keys in the blank
 * form.
 */
export const GrowScreen = withEditorScreen(Grow, 'GROW', new GrowSupport('GROW', ['weight', 'height', 'headSize']))

function Grow(editor: EditorProps) {
  const { childKey, childz, familyKey, field, form, navigation, tag } = editor
  // Undefined while the children are not there or the key matches none; the prompt then stays
  // away.
  const child = childz?.find(({ key }) => key === childKey)
  // Shared by all three amounts. Height and head size each take the other's unit as their default,
  // so a length entered in one unit suggests it for the second.
  const measure = { clearable: true, editor }
  return (
    <EditorSheet editor={editor}>
      {child && !child.genderKey && (
        <GenderPrompt
          onPressAdd={() => navigation.navigate('/account/family/child/basic', { childKey, familyKey })}
          tagClick={tag('addGender')}
        />
      )}
      <DateEditor {...field('beginDt')} label="Date" />
      <AmountEditor {...measure} label="Weight" name="weight" unitType={mass} />
      <AmountEditor {...measure} defaultUnitKey={form.headSizeUnitKey} label="Height" name="height" unitType={length} />
      <AmountEditor
        {...measure}
        defaultUnitKey={form.heightUnitKey}
        label="Head Size"
        name="headSize"
        unitType={length}
      />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}
