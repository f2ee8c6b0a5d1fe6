/*
 * Edits an ALBUM record: a day, a name and a note. The support class supplies the blank form, and
 * withEditorScreen joins it with the component.
 */
import { DateEditor, TextareaEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankDayForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  EditorSupport,
  WithErrorLine,
  withEditorScreen,
} from '~/kit/editor'

class AlbumSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    // The key must match the name given to field and WithErrorLine below.
    return blankDayForm({ albumName: null })
  }
}

/**
 * The function Album is hoisted but a class is not, so AlbumSupport has to stand above this line.
 */
export const AlbumScreen = withEditorScreen(Album, 'ALBUM', new AlbumSupport())

function Album(editor: EditorProps) {
  const { field } = editor
  return (
    <EditorSheet editor={editor}>
      <DateEditor {...field('beginDt')} label="Date" />
      <WithErrorLine editor={editor} name="albumName">
        <TextareaEditor {...field('albumName')} autoCapitalize="sentences" label="Baby First" />
      </WithErrorLine>
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}
