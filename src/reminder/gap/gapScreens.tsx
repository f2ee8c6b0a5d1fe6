import type { Reminder } from '~/commons/reminder/types'
import { DurationEditor, useFormFields } from '~/component'
import { useChildz } from '~/component/model'
import { HOUR, MINUTE } from '~/util/date'
import { RecurringSheet } from '../editor/RecurringSheet'
import { Note } from '../editor/ReminderSheet'
import { type ReminderFormProps, withReminderForm } from '../editor/withReminderForm'
import { feed, type GapKind, GapSupport, pump } from './GapSupport'

export const FeedGapDayReminderScreen = withReminderForm<Reminder>(
  (editor) => <GapSheet editor={editor} gap={feed} />,
  (user, params) => new GapSupport(feed, user, params),
)
export const PumpGapDayReminderScreen = withReminderForm<Reminder>(
  (editor) => <GapSheet editor={editor} gap={pump} />,
  (user, params) => new GapSupport(pump, user, params),
)

function GapSheet({ editor, gap }: { editor: ReminderFormProps<Reminder>; gap: GapKind }) {
  const { hoursInfo, kind, nightOf, note, tagBase } = gap
  const fields = useFormFields(editor, { tagBase })
  return (
    <RecurringSheet
      editor={editor}
      fields={fields}
      footer={<Note>{note}</Note>}
      hours={{ label: 'Reminder Hours', labelInfo: hoursInfo }}
      kind={kind}
      night={nightOf(editor.form, useChildz().childz)}
      switchesAfterHours
    >
      <DurationEditor
        {...fields.field('duration')}
        defaultValue={2 * HOUR}
        emptyLabel="Select"
        label="Time between reminders"
        maximumValue={kind.maxDuration - MINUTE}
      />
    </RecurringSheet>
  )
}
