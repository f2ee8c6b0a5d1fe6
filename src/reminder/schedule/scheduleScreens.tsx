import { reminderSleepGapDayFaqUrl } from '~/client/constants'
import { TextareaEditor, useFormFields } from '~/component'
import { useChildz } from '~/component/model'
import { openURL } from '~/native/openURL'
import { Caption } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { range } from '~/util/list'
import { ChoiceRow } from '../editor/ChoiceRow'
import { getNightBeginEnd } from '../editor/hours'
import { RecurringSheet } from '../editor/RecurringSheet'
import { type ReminderFormProps, withReminderForm } from '../editor/withReminderForm'
import { ScheduleEditor } from './ScheduleEditor'
import { custom, nap, type ScheduleKind, ScheduleSupport } from './ScheduleSupport'
import { type ScheduleForm, withCount } from './scheduleForm'

export const SleepGapDayReminderScreen = withReminderForm<ScheduleForm>(
  (editor) => <ScheduleSheet editor={editor} schedule={nap} />,
  (user, params) => new ScheduleSupport(nap, user, params),
)
export const CustomGapDayReminderScreen = withReminderForm<ScheduleForm>(
  (editor) => <ScheduleSheet editor={editor} schedule={custom} />,
  (user, params) => new ScheduleSupport(custom, user, params),
)

function ScheduleSheet({ editor, schedule }: { editor: ReminderFormProps<ScheduleForm>; schedule: ScheduleKind }) {
  const { hasFaq, hasName, hours, kind, noun, tagBase } = schedule
  const counts = range(kind.maxSleepCount).map((index) => ({ value: index + 1 }))
  const scheduleTypes = kind.ScheduleType.all.map(({ key, label }) => ({ label, value: key }))
  const { form, onChangeForm } = editor
  const fields = useFormFields(editor, { tagBase })
  const { field, tag } = fields
  const night = getNightBeginEnd(form, useChildz().childz)
  return (
    <RecurringSheet
      editor={editor}
      fields={fields}
      footer={hasFaq && <FaqLink tagClick={tag('faq')} />}
      hours={hours}
      kind={kind}
      nameRow={hasName && <TextareaEditor {...field('name')} autoCapitalize="sentences" label="Name" maxLength={50} />}
      night={night}
    >
      <ChoiceRow
        {...field('sleepCount')}
        data={counts}
        label={`${noun}s per day`}
        onChange={(count) => onChangeForm((before) => withCount(before, count, night))}
      />
      {scheduleTypes.length > 1 && <ChoiceRow {...field('scheduleTypeKey')} data={scheduleTypes} label="Schedule" />}
      {form.sleepCount && form.scheduleTypeKey ? (
        <ScheduleEditor fields={fields} form={form} night={night} onChangeForm={onChangeForm} schedule={schedule} />
      ) : null}
    </RecurringSheet>
  )
}

const FaqLink = ({ tagClick }: { tagClick: string | undefined }) => (
  <TouchableView
    accessibilityRole="link"
    onPress={() => openURL(reminderSleepGapDayFaqUrl)}
    style={{ justifyContent: 'center', marginTop: 8, minHeight: 44, touchColor: 'transparent' }}
    tagClick={tagClick}
  >
    <Caption center style={{ textDecorationLine: 'underline' }}>
      Learn more about nap reminders
    </Caption>
  </TouchableView>
)
