import { useRef, useState } from 'react'
import { Image, measureInApp, View, type ViewStyle } from '~/platform/ui'
import { type ImageSource, image } from '~/static'
import { Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { HeaderInfoBadgeWrapper, HeaderInfoButton } from '../profile'
import { DropdownMenu, DropdownMenuItems } from './DropdownMenu'

/** A count, or true for a plain dot. */
type Badge = number | boolean

export interface HeaderMenuItem {
  key: string
  name: string
  icon: ImageSource
  badge?: Badge
  onPress(): void
}

interface Props {
  items: readonly HeaderMenuItem[]
  accessibilityLabel: string
  badge?: Badge
  badgeStyle?: ViewStyle
  tagClick: string
  testID: string
}

/** Three dots in a profile's header, and the menu behind them. */
export function HeaderMenu({ badge, badgeStyle, items, ...props }: Props) {
  const { color } = useUi()
  const button = useRef<View>(null)
  const [place, setPlace] = useState<ViewStyle>()
  const open = () => {
    const edges = measureInApp(button)
    if (edges) setPlace({ right: edges.right - 8, top: edges.top - 24 })
  }
  const close = () => setPlace(undefined)
  const closingItems = items.map((item) => ({
    ...item,
    onPress() {
      close()
      item.onPress()
    },
  }))
  return (
    <View ref={button}>
      <HeaderInfoBadgeWrapper
        badge={badge}
        badgeStyle={[badgeStyle, badge === true && dot]}
        displayCount={badge !== true}
      >
        <HeaderInfoButton
          {...props}
          hitSlop={10}
          icon={
            <Image source={image('symbol_more')} style={{ height: 20, tintColor: color.kuviBlueWhite, width: 24 }} />
          }
          onPress={open}
          style={headerButton}
        />
      </HeaderInfoBadgeWrapper>
      <DropdownMenu onClose={close} style={place} visible={place !== undefined}>
        <DropdownMenuItems
          items={closingItems}
          renderItem={(item) => <MenuRow item={item} badgeStyle={badgeStyle} />}
        />
      </DropdownMenu>
    </View>
  )
}

function MenuRow({ item: { badge, icon, name }, badgeStyle }: { item: HeaderMenuItem; badgeStyle?: ViewStyle }) {
  const ui = useUi()
  return (
    <>
      <Image source={icon} style={{ height: 24, tintColor: ui.color.kuviBlueWhite, width: 24 }} />
      <Title size={20} style={{ flexShrink: 1, marginLeft: 18, marginRight: 16 }}>
        {name}
      </Title>
      <HeaderInfoBadgeWrapper
        badge={badge}
        badgeStyle={[badgeStyle, badge === true && dot, { position: 'relative', right: 0, top: 0 }]}
        displayCount={badge !== true}
      />
    </>
  )
}

/** Of the menu's button and its neighbours. */
export const headerButton = { minHeight: 28, minWidth: 44, paddingHorizontal: 8, paddingVertical: 2 } as const
const dot = { height: 10, width: 10 } as const
