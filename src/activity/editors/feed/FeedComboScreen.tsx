import { NoteEditor } from '~/kit/detail'
import { type EditorForm, type EditorProps, EditorSheet, withEditorScreen } from '~/kit/editor'
import { isCounting, useWakeLock } from '~/kit/timer'
import { useNow } from '~/platform/ui'
import { ModeRow } from '../ModeRow'
import { BottleRows } from './BottleRows'
import { BreastRows } from './BreastRows'
import { type ComboExtra, FeedComboSupport } from './feedSupports'
import { formulaPage } from './formulaPage'
import { useSuggestions } from './useSuggestions'

// its rows count their clicks with those of the feeds that it combines; saving and closing go by its own name
export const FeedComboScreen = withEditorScreen(FeedCombo, 'FEED.COMBO', new FeedComboSupport(), {
  tagBase: 'feedBreast',
})

function FeedCombo(editor: EditorProps<EditorForm, ComboExtra>) {
  const { field, form, pick } = editor
  const suggestions = useSuggestions(editor)
  const timer = isCounting(form, useNow())
  useWakeLock(timer)
  const showsBreast = form.comboType === 'breastfeed'
  return (
    <EditorSheet editor={editor} hideShortcut={!showsBreast} pages={formulaPage(editor)} timer={timer}>
      <ModeRow
        accessibilityLabel="Part of the feed"
        data={parts}
        onChange={(comboType) => pick('comboType', { comboType })}
        testID="comboType"
        value={form.comboType}
      />
      {showsBreast && <BreastRows editor={editor} />}
      {form.comboType === 'bottle_feed' && <BottleRows editor={editor} suggestions={suggestions} />}
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}

const parts = [
  { label: 'Breastfeed', value: 'breastfeed' },
  { label: 'Bottle Feed', value: 'bottle_feed' },
]
