/*
 * Draws the profile header of the home screen with two extra controls, the summary button and the
 * activity menu. Both lead away through `navigation`, except for editing, which is handed back to
 * the caller. Being memoized, it is drawn again when a prop changes identity, so the caller has to
 * keep `onPressEdit` stable.
 */
import { memo } from 'react'
import { headerButton } from '~/kit/menu/HeaderMenu'
import { Header, HeaderInfoButton, type HeaderProps } from '~/kit/profile'
import { Image, View } from '~/platform/ui'
import { image } from '~/static'
import { useUi } from '~/ui/uiConfig'
import { ActivityMenu } from './ActivityMenu'

interface Props
  extends Pick<HeaderProps, 'childAvatarz' | 'childKey' | 'childz' | 'isPartial' | 'navigation' | 'nowDt'> {
  reminderCount: number
  onPressEdit(): void
}

/** The profile, with today's summary and the menu. A new record doesn't draw it again. */
export const HomeHeader = memo(function HomeHeader({ onPressEdit, reminderCount, ...props }: Props) {
  // Read here for the two buttons, yet still part of `props`, as the header needs it too.
  const { navigation } = props
  const tintColor = useUi().color.kuviBlueWhite
  // The empty flexible view takes up the free width and pushes the controls to the end of the row.
  return (
    <Header
      {...props}
      infoChildren={
        <>
          <View style={{ flex: 1 }} />
          <HeaderInfoButton
            accessibilityLabel="Today’s summary"
            hitSlop={10}
            icon={<Image source={image('symbol_summary')} style={{ height: 20, tintColor, width: 20 }} />}
            onPress={() => navigation.navigate('/activity/todaySummary')}
            style={[headerButton, { marginRight: 12 }]}
            tagClick="todaySummary_activity"
            testID="todaySummary"
          />
          <ActivityMenu
            onPressEdit={onPressEdit}
            onPressReminders={() => navigation.navigate('/activity/reminders')}
            reminderCount={reminderCount}
          />
        </>
      }
    />
  )
})
