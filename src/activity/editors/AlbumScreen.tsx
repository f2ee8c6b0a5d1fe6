import { DateEditor, TextareaEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankDayForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  EditorSupport,
  withEditorScreen,
} from '~/kit/editor'
import { View } from '~/platform/ui'
import { ErrorText } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

class AlbumSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    return blankDayForm({ albumName: null })
  }
}

export const AlbumScreen = withEditorScreen(Album, 'ALBUM', new AlbumSupport())

function Album(editor: EditorProps) {
  const { errors, field } = editor
  const { color } = useUi()
  return (
    <EditorSheet editor={editor}>
      <DateEditor {...field('beginDt')} label="Date" />
      <View style={{ backgroundColor: color.whiteSurface }}>
        <TextareaEditor {...field('albumName')} autoCapitalize="sentences" label="Baby First" />
        {errors.albumName ? (
          <ErrorText
            size={12}
            style={{ marginBottom: 12, marginHorizontal: 16, marginTop: -8 }}
            testID="albumName!error"
          >
            {errors.albumName}
          </ErrorText>
        ) : null}
      </View>
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}
