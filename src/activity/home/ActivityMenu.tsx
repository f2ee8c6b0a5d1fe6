import { HeaderMenu } from '~/kit/menu/HeaderMenu'
import { image } from '~/static'
import { useUi } from '~/ui/uiConfig'

interface Props {
  /** How many reminders are active. */
  reminderCount: number
  onPressReminders: () => void
  onPressEdit: () => void
}

/** The menu of the home screen, behind three dots. */
export function ActivityMenu({ onPressEdit, onPressReminders, reminderCount }: Props) {
  const { color } = useUi()
  return (
    <HeaderMenu
      accessibilityLabel="Menu"
      badge={reminderCount}
      badgeStyle={{ backgroundColor: color.kuviBlueLight, borderColor: color.whiteSurface, borderWidth: 1 }}
      items={[
        {
          key: 'reminders',
          name: 'Set Reminders',
          icon: image('symbol_clock'),
          badge: reminderCount,
          onPress: onPressReminders,
        },
        { key: 'editActivities', name: 'Edit Activities', icon: image('symbol_edit'), onPress: onPressEdit },
      ]}
      tagClick="menu_activity"
      testID="menu"
    />
  )
}
