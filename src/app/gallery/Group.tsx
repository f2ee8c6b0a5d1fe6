import { Children, type ReactNode } from 'react'
import { Text, View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'

interface Props {
  title: string
  /** Rows with lines between them; otherwise loose parts on the screen's ground. */
  rows?: boolean
  children: ReactNode
}

/** One kind of control in all its states. */
export function Group({ title, rows, children }: Props) {
  const ui = useUi()
  return (
    <View style={{ marginTop: 28 }}>
      <Text
        accessibilityRole="header"
        style={[ui.style.heading, { color: ui.color.kuviBlueWhite, marginBottom: 12, marginHorizontal: 16 }]}
      >
        {title}
      </Text>
      {rows
        ? Children.toArray(children).map((child, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the order never changes
            <View key={index}>
              <Sep />
              {child}
            </View>
          ))
        : children}
      {rows && <Sep />}
    </View>
  )
}

export function Loose({ children }: { children: ReactNode }) {
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, marginHorizontal: 16 }}>
      {children}
    </View>
  )
}
