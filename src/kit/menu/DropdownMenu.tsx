import { type ReactNode, useEffect } from 'react'
import { backHandler, Modal, Pressable, useWindowDimensions, View, type ViewStyle } from '~/platform/ui'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

interface DropdownMenuProps {
  visible: boolean
  onClose: () => void
  /** Where it stands. */
  style?: ViewStyle
  children: ReactNode
}

/** A small menu over the screen, beside the button that opened it. */
export function DropdownMenu({ children, onClose, style, visible }: DropdownMenuProps) {
  const { color } = useUi()
  useEffect(() => {
    if (!visible) return
    return backHandler.add(() => {
      onClose()
      return true
    })
  }, [onClose, visible])
  if (!visible) return null
  return (
    <Modal aria-label="Menu" animationType="fade" onRequestClose={onClose} transparent visible>
      <View role="menu" style={[box, { backgroundColor: color.whiteSurface, borderColor: color.warmNeutral }, style]}>
        {children}
      </View>
      {/* after the menu, whose first item takes the focus */}
      <Pressable
        accessibilityLabel="Close"
        accessibilityRole="button"
        onPress={onClose}
        style={{ bottom: 0, left: 0, position: 'absolute', right: 0, top: 0 }}
      />
    </Modal>
  )
}

interface MenuItem {
  key: string
  onPress: () => void
}

export function DropdownMenuItems<T extends MenuItem>({
  items,
  renderItem,
}: {
  items: readonly T[]
  renderItem: (item: T) => ReactNode
}) {
  const { color } = useUi()
  const { width } = useWindowDimensions()
  return items.map((item) => (
    <TouchableView
      accessibilityRole="menuitem"
      key={item.key}
      onPress={item.onPress}
      style={[row, { paddingHorizontal: width < 280 ? 12 : 28, touchColor: color.grayLight }]}
      testID={item.key}
    >
      {renderItem(item)}
    </TouchableView>
  ))
}

const box = {
  borderRadius: 12,
  borderWidth: 1,
  boxShadow: '0 3px 12px #0000001f',
  maxWidth: '94%',
  overflow: 'hidden',
  position: 'absolute',
  zIndex: 1,
} as const
const row = {
  alignItems: 'center',
  flexDirection: 'row',
  minHeight: 56,
  paddingVertical: 16,
} as const
