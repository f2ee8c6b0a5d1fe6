import { DatetimeEditor, TextareaEditor } from '~/component'
import {
  blankForm,
  type EditorForm,
  type EditorProps,
  type EditorScreen,
  EditorSheet,
  EditorSupport,
  withEditorScreen,
} from '../editor'

class ParentNoteSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    return blankForm()
  }
}

/** The editor of a journal entry, after the birth or before it. */
export function parentNoteScreenWithTrackType(
  trackTypeKey: 'PARENT_NOTE' | 'PREGNANCY_NOTE',
  tagBase: string,
  makeSupport: () => EditorSupport = () => new ParentNoteSupport(),
): EditorScreen {
  return withEditorScreen(JournalEntry, trackTypeKey, makeSupport(), { tagBase })
}

/** The text stands at its foot, and so does the label until there is one. */
const HEIGHT = 180

function JournalEntry(editor: EditorProps) {
  const { field } = editor
  return (
    <EditorSheet editor={editor} hideCreator>
      <TextareaEditor
        {...field('note')}
        autoCapitalize="sentences"
        label="Entry"
        placeholderStyle={{ top: HEIGHT - 33 }}
        style={{ minHeight: HEIGHT }}
      />
      <DatetimeEditor {...field('beginDt')} label="Time" />
    </EditorSheet>
  )
}
