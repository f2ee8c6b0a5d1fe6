import type { ReactNode } from 'react'
import { Text, type TextProps, View } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'

interface HeaderProps {
  title?: ReactNode
  /** In place of `title`. */
  children?: ReactNode
  info?: ReactNode
  infoStyle?: Style
  /** Its text part is for both texts. */
  style?: Style
}

export function ColumnHeader({ title, children = title, info, infoStyle, style }: HeaderProps) {
  const ui = useUi()
  const [textStyle, boxStyle] = partitionStyle(style, 'text')
  return (
    <View style={[{ marginBottom: 16 }, boxStyle]}>
      <Text
        accessibilityRole="header"
        style={[
          { color: ui.color.kuviBlueWhite, fontFamily: ui.fontFamily.serifLt, fontSize: 30, lineHeight: 37 },
          textStyle,
        ]}
      >
        {children}
      </Text>
      {info ? <BodyText style={[{ marginBottom: 0, marginTop: 16 }, textStyle, infoStyle]}>{info}</BodyText> : null}
    </View>
  )
}

interface BodyTextProps extends Omit<TextProps, 'style'> {
  style?: Style
}

export function BodyText({ style, ...props }: BodyTextProps) {
  const ui = useUi()
  return (
    <Text {...props} style={[body, { color: ui.color.kuviBlueWhite, fontFamily: ui.fontFamily.sansSerif }, style]} />
  )
}

const body = { fontSize: 16, lineHeight: 23, marginBottom: 12, marginTop: 12 } as const
