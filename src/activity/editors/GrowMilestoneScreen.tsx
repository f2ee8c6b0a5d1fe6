/*
 * Edits the date and note of a GROW.MILESTONE record. For a new one the milestone's name comes
 * from the route, and the form shows it as a heading, with no field to change it.
 */
import { DateEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankDayForm,
  type EditorForm,
  type EditorProps,
  type EditorRouteParams,
  EditorSheet,
  EditorSupport,
  withEditorScreen,
} from '~/kit/editor'
import { Title } from '~/ui/text'
import { isString } from '~/util/value'

class GrowMilestoneSupport extends EditorSupport {
  /**
   * A number or a list under milestoneName becomes null, and the editor opens without a heading.
   */
  override createEmptyForm({ milestoneName }: EditorRouteParams): EditorForm {
    // a link may carry anything under that name
    return blankDayForm({ milestoneName: isString(milestoneName) ? milestoneName : null })
  }
}

export const GrowMilestoneScreen = withEditorScreen(GrowMilestone, 'GROW.MILESTONE', new GrowMilestoneSupport())

function GrowMilestone(editor: EditorProps) {
  // An empty name passes the string test above, but it is falsy and so gives no heading either.
  const { field, form } = editor
  return (
    <EditorSheet editor={editor}>
      {form.milestoneName ? (
        <Title accessibilityRole="header" center style={{ padding: 24 }}>
          {form.milestoneName}
        </Title>
      ) : null}
      <DateEditor {...field('beginDt')} label="Date" />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}
