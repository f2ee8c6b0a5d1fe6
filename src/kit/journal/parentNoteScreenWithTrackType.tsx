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

function JournalEntry(editor: EditorProps) {
  const { field } = editor
  return (
    <EditorSheet editor={editor} hideCreator>
      <TextareaEditor {...field('note')} autoCapitalize="sentences" label="Entry" style={{ minHeight: 180 }} />
      <DatetimeEditor {...field('beginDt')} label="Time" />
    </EditorSheet>
  )
}
