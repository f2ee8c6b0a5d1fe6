import { NoteEditor } from '~/kit/detail'
import { type EditorForm, type EditorProps, EditorSheet, withEditorScreen } from '~/kit/editor'
import { BottleRows } from './BottleRows'
import type { BottleExtra } from './bottle'
import { FeedBottleSupport } from './feedSupports'
import { formulaPage } from './formulaPage'
import { useSuggestions } from './useSuggestions'

export const FeedBottleScreen = withEditorScreen(FeedBottle, 'FEED.BOTTLE', new FeedBottleSupport())

function FeedBottle(editor: EditorProps<EditorForm, BottleExtra>) {
  const suggestions = useSuggestions(editor)
  return (
    <EditorSheet editor={editor} pages={formulaPage(editor)}>
      <BottleRows editor={editor} suggestions={suggestions} />
      <NoteEditor {...editor.field('note')} label="Notes" />
    </EditorSheet>
  )
}
