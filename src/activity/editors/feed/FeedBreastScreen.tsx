import { NoteEditor } from '~/kit/detail'
import { type EditorForm, type EditorProps, EditorSheet, withEditorScreen } from '~/kit/editor'
import { isCounting, type TimerExtra, useWakeLock } from '~/kit/timer'
import { useNow } from '~/platform/ui'
import { BreastRows } from './BreastRows'
import { FeedBreastSupport } from './feedSupports'

export const FeedBreastScreen = withEditorScreen(FeedBreast, 'FEED.BREAST', new FeedBreastSupport())

function FeedBreast(editor: EditorProps<EditorForm, TimerExtra>) {
  const timer = isCounting(editor.form, useNow())
  useWakeLock(timer)
  return (
    <EditorSheet editor={editor} timer={timer}>
      <BreastRows editor={editor} />
      <NoteEditor {...editor.field('note')} label="Notes" />
    </EditorSheet>
  )
}
