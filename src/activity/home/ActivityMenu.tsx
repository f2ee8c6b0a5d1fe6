import { useRef, useState } from 'react'
import { DropdownMenu, DropdownMenuItems } from '~/kit/menu/DropdownMenu'
import { HeaderInfoBadgeWrapper, HeaderInfoButton } from '~/kit/profile'
import { Image, useWindowDimensions, View, type ViewStyle } from '~/platform/ui'
import { image } from '~/static'
import { Title } from '~/ui/text'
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
  const button = useRef<View>(null)
  const { width: windowWidth } = useWindowDimensions()
  const [place, setPlace] = useState<ViewStyle>()
  const open = () =>
    button.current?.measureInWindow((x, y, width) => setPlace({ right: windowWidth - (x + width) - 8, top: y - 24 }))
  const closeAnd = (next: () => void) => () => {
    setPlace(undefined)
    next()
  }
  const badgeStyle = { backgroundColor: color.kuviBlueLight, borderColor: color.whiteSurface, borderWidth: 1 }
  const items = [
    {
      key: 'reminders',
      name: 'Set Reminders',
      icon: image('symbol_clock'),
      badge: reminderCount,
      onPress: closeAnd(onPressReminders),
    },
    {
      key: 'editActivities',
      name: 'Edit Activities',
      icon: image('symbol_edit'),
      badge: 0,
      onPress: closeAnd(onPressEdit),
    },
  ]
  return (
    <View ref={button}>
      <HeaderInfoBadgeWrapper badge={reminderCount} badgeStyle={badgeStyle}>
        <HeaderInfoButton
          accessibilityLabel="Menu"
          hitSlop={10}
          icon={
            <Image source={image('symbol_more')} style={{ height: 20, tintColor: color.kuviBlueWhite, width: 24 }} />
          }
          onPress={open}
          style={headerButton}
          tagClick="menu_activity"
          testID="menu"
        />
      </HeaderInfoBadgeWrapper>
      <DropdownMenu onClose={() => setPlace(undefined)} style={place} visible={place !== undefined}>
        <DropdownMenuItems items={items} renderItem={(item) => <MenuRow {...item} badgeStyle={badgeStyle} />} />
      </DropdownMenu>
    </View>
  )
}

function MenuRow({
  badge,
  badgeStyle,
  icon,
  name,
}: {
  badge: number
  badgeStyle: ViewStyle
  icon: ReturnType<typeof image>
  name: string
}) {
  const ui = useUi()
  return (
    <>
      <Image source={icon} style={{ height: 24, tintColor: ui.color.kuviBlueWhite, width: 24 }} />
      <Title size={20} style={{ marginLeft: 18, marginRight: 16 }}>
        {name}
      </Title>
      <HeaderInfoBadgeWrapper badge={badge} badgeStyle={[badgeStyle, { position: 'relative', right: 0, top: 0 }]} />
    </>
  )
}

export const headerButton = { minHeight: 28, minWidth: 44, paddingHorizontal: 8, paddingVertical: 2 } as const
