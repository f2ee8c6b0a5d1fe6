/*
 * Edits a PARENT_DRINK record: a time, the amount drunk and a note. AmountSupport is told which
 * field is an amount, and AmountEditor edits that field.
 */
import { volumeDrink } from '~/commons/unit'
import { DatetimeEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import { blankForm, type EditorForm, type EditorProps, EditorSheet, withEditorScreen } from '~/kit/editor'
import { AmountEditor, AmountSupport } from '~/kit/unit'

class ParentDrinkSupport extends AmountSupport {
  override createEmptyForm(): EditorForm {
    return blankForm({ drinkVolume: null })
  }
}

/**
 * The name drinkVolume has to agree in three places: this list, the blank form and the
 * AmountEditor.
 */
export const ParentDrinkScreen = withEditorScreen(
  ParentDrink,
  'PARENT_DRINK',
  new ParentDrinkSupport('PARENT_DRINK', ['drinkVolume']),
)

function ParentDrink(editor: EditorProps) {
  // The amount's edit click gets its name through tag, so it is counted for this editor.
  const { field, tag } = editor
  return (
    <EditorSheet editor={editor} hideCreator>
      <DatetimeEditor {...field('beginDt')} label="Time" />
      <AmountEditor
        editor={editor}
        label="Amount"
        name="drinkVolume"
        tagClickEdit={tag('volume')}
        unitType={volumeDrink}
      />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}
