import type { ComponentType } from 'react'
import { type FormScreenProps, type NavigationOptions, withFormScreen } from '~/component'
import { useRootModel } from '~/component/model'
import type { Navigation } from '~/navigation'
import type { ReminderOwner, ReminderParams, ReminderSupport } from './ReminderSupport'

interface ScreenProps {
  navigation: Navigation
  route: { params: ReminderParams | undefined }
}
export interface ReminderFormProps<Form extends object> extends FormScreenProps<Form>, ScreenProps {
  user: ReminderOwner
}

/** The editor of one kind of reminder: `Sheet` draws it, the support loads, checks and stores it. */
export function withReminderForm<Form extends object>(
  Sheet: ComponentType<ReminderFormProps<Form>>,
  makeSupport: (user: ReminderOwner, params: ReminderParams) => ReminderSupport<Form>,
) {
  const ReminderForm = withFormScreen<Form, unknown, ReminderFormProps<Form>>(Sheet, ({ route, user }) =>
    makeSupport(user, route.params ?? {}),
  )
  function ReminderScreen({ navigation, route }: ScreenProps) {
    const user = useRootModel()?.user()
    return user && <ReminderForm navigation={navigation} route={route} user={user} />
  }
  return Object.assign(ReminderScreen, { navigationOptions: { headerShown: false } satisfies NavigationOptions })
}

/** Whether the editor makes a new reminder. */
export const isCreateNav = ({ route }: Pick<ScreenProps, 'route'>): boolean => !route.params?.reminderKey
