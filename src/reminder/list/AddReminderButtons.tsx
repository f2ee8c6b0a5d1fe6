/*
 * Draws the two rows below the reminder list that lead to adding one: the first opens the sheet of
 * recurring kinds, the second the editor of a one-time reminder. Both only navigate, and nothing
 * is stored here. The allowed kinds travel to the sheet as route parameters, each kind cut down to
 * its key, by which the sheet looks it up again.
 */
import { ActionText } from '~/component/field/FieldValue'
import { Rows } from '~/kit/sheet'
import type { Navigation } from '~/navigation'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import type { AllowedKind } from '../allowedKinds'
import { KindRow } from '../KindRow'
import { layeredIcon } from '../layeredIcon'

interface Props {
  allowedReminderTypeWithChildKeyz: readonly AllowedKind[]
  childKey: string | undefined
  navigation: Pick<Navigation, 'navigate'>
}

export function AddReminderButtons({ allowedReminderTypeWithChildKeyz: allowed, childKey, navigation }: Props) {
  const ui = useUi()
  const colorKey = ui.config.dark ? 'cornflowerIcon' : 'dandelion'
  // Each entry keeps its own childKey beside the selected one, because a kind may be offered for
  // another baby when the selected one already has it.
  const addRecurring = () =>
    navigation.navigate('/activity/recurringReminders', {
      childKey,
      // parameters are plain data
      allowedReminderTypeWithChildKeyz: allowed.map((each) => ({
        ...each,
        reminderType: { key: each.reminderType.key },
      })),
    })
  return (
    <>
      <Sep />
      <Rows>
        <KindRow
          imageProps={layeredIcon('reminder/reminder_recurring', colorKey, ui)}
          label="Recurring Reminder"
          onPress={addRecurring}
          tagClick="add_RECURRING_reminders"
        >
          <ActionText>Add</ActionText>
        </KindRow>
        <KindRow
          imageProps={layeredIcon('reminder/reminder_simple', colorKey, ui)}
          label="One-time Reminder"
          onPress={() => navigation.navigate('/activity/reminder', { childKey })}
          tagClick="add_SIMPLE_reminders"
        >
          <ActionText>Add</ActionText>
        </KindRow>
      </Rows>
    </>
  )
}
