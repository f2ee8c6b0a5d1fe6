/*
 * Shows the user's reminders and carries out what is done to them. Loaded waits for both the
 * reminders and the permission state; then either the permission panel appears or the list with
 * the buttons to add more. The rows are worked out anew on each render from the stored reminders,
 * the family's records and the current time. Switching and deleting go through one helper that
 * puts a failure into the form error at the top of the screen.
 */
import { useState } from 'react'
import { tagEvent } from '~/client/tag'
import { handlingFormError, type NavigationOptions, translateFormError } from '~/component'
import {
  Loaded,
  useChildKey,
  useChildz,
  useChildzTrackSummaryDayz,
  useFamilyUserConfigz,
  useNotificationPermissionRequest,
  useReminderz,
} from '~/component/model'
import { Rows } from '~/kit/sheet'
import { askToConfirm } from '~/kit/sheet/askToConfirm'
import type { Reminderz } from '~/model/reminder/reminderzModel'
import type { Navigation, ScreenProps } from '~/navigation'
import { useNow } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { Sep } from '~/ui/Sep'
import { Heading } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import type { FormErrorMap } from '~/util/formError'
import { getAllowedReminderTypeWithChildKeyz } from '../allowedKinds'
import { AddReminderButtons } from './AddReminderButtons'
import { ObstacleNote, PermissionPanel } from './PermissionPanel'
import { ReminderItem } from './ReminderItem'
import { type ReminderRow, toRows } from './rows'

/** All of the user's reminders, once the phone lets them ring. */
export function ReminderListScreen({ navigation }: ScreenProps<'/activity/reminders'>) {
  const reminders = useReminderz()
  const { notificationPermission, onRequestNotificationPermission, pushObstacle } = useNotificationPermissionRequest()
  const [formError, setFormError] = useState<FormErrorMap>()
  // Clears the previous error first, so a message left from an earlier failure doesn't stand
  // beside a change that works.
  const store = (change: () => Promise<unknown>) => {
    setFormError(undefined)
    return handlingFormError(change, setFormError)
  }
  // The row's reminder is what was stored plus its key, not the texts made for display. Saving it
  // with one field replaced therefore leaves the hours, the times and the notification keys as
  // they were.
  const setDisabled = ({ key, reminder }: ReminderRow, disabled: boolean) => {
    tagEvent(disabled ? 'disable_reminders' : 'enable_reminders')
    return store(() => reminders.onSaveReminder(key, { ...reminder, disabled }))
  }
  // Nothing is deleted until the question is answered with yes; a refusal is only recorded as an
  // event.
  const askToDelete = async ({ key, kind, reminder }: ReminderRow) => {
    const body = `Do you want to delete this reminder?\n\n${kind.formatLabel(reminder)}`
    if (!(await askToConfirm({ title: 'Delete Reminder', body, confirmLabel: 'Delete' })))
      return tagEvent('delete_reminders', { result: 'cancel' })
    tagEvent('delete_reminders')
    await store(() => reminders.onDeleteReminder(key))
  }
  // Gives the permission state the same shape as a model, so that Loaded can wait for it together
  // with the reminders and pass alarm and alert on beside reminderz. It counts as loading while
  // there is no value. Since error is null here, retry has nothing to do.
  const permission = {
    error: null,
    isLoading: !notificationPermission,
    loaded: notificationPermission,
    retry: () => undefined,
  }
  return (
    <Screen
      formError={translateFormError(formError)}
      safeAreaInset={belowHeader}
      contentContainerStyle={underHeaderLine}
    >
      <Loaded of={[reminders, permission]}>
        {({ alarm, alert, reminderz }) =>
          alert && alarm ? (
            <>
              {pushObstacle && <ObstacleNote obstacle={pushObstacle} />}
              <Reminders
                navigation={navigation}
                onChangeDisabled={setDisabled}
                onPressDelete={askToDelete}
                reminderz={reminderz}
              />
            </>
          ) : (
            <PermissionPanel
              alarm={alarm}
              alert={alert}
              obstacle={pushObstacle}
              onPress={onRequestNotificationPermission}
            />
          )
        }
      </Loaded>
    </Screen>
  )
}
ReminderListScreen.navigationOptions = { title: 'Reminders', tagBase: 'reminders' } satisfies NavigationOptions

interface RemindersProps {
  navigation: Pick<Navigation, 'navigate'>
  reminderz: Reminderz
  onChangeDisabled(row: ReminderRow, disabled: boolean): void
  onPressDelete(row: ReminderRow): void
}

/**
 * The two callbacks in handlers go on to each row as they are.
 */
function Reminders({ navigation, reminderz, ...handlers }: RemindersProps) {
  const { childz } = useChildz()
  const { childKey } = useChildKey()
  const { childzTrackSummaryDayz } = useChildzTrackSummaryDayz()
  const { familyUserConfigz } = useFamilyUserConfigz()
  // Loaded waited for the reminders and the permission only, so childz and the other records may
  // still be absent here. toRows copes with that, and the buttons below get an empty list instead.
  const rows = toRows(reminderz, { childz, childzTrackSummaryDayz, familyUserConfigz }, useNow(), useUi())
  // The editor gets the key alone and reads the stored reminder itself.
  const open = ({ key, kind }: ReminderRow) => {
    tagEvent('click_item_reminders')
    navigation.navigate(kind.navTarget, { reminderKey: key })
  }
  return (
    <>
      {rows.length > 0 && (
        <>
          <Sep />
          <Rows>
            {rows.map((row) => (
              <ReminderItem {...handlers} key={row.key} onPress={open} row={row} />
            ))}
          </Rows>
          <Heading accessibilityRole="header" size={20} style={heading}>
            Add a new reminder
          </Heading>
        </>
      )}
      <AddReminderButtons
        allowedReminderTypeWithChildKeyz={getAllowedReminderTypeWithChildKeyz(reminderz, childKey, childz ?? [])}
        childKey={childKey ?? undefined}
        navigation={navigation}
      />
    </>
  )
}

const belowHeader = { top: 'skip' } as const
// the first row's line and the header's are one
const underHeaderLine = { marginTop: -1 } as const
const heading = { marginBottom: 12, marginHorizontal: 16, marginTop: 32 } as const
