import type { ReactNode } from 'react'
import { View } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { Body, Heading, type TextProps } from '~/ui/text'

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
  const [textStyle, boxStyle] = partitionStyle(style, 'text')
  return (
    <View style={[{ marginBottom: 16 }, boxStyle]}>
      <Heading accessibilityRole="header" lineHeight={37} size={30} style={textStyle}>
        {children}
      </Heading>
      {info ? <BodyText style={[{ marginBottom: 0, marginTop: 16 }, textStyle, infoStyle]}>{info}</BodyText> : null}
    </View>
  )
}

/** A paragraph of a column. */
export const BodyText = ({ style, ...props }: TextProps) => (
  <Body lineHeight={23} {...props} style={[{ marginBottom: 12, marginTop: 12 }, style]} />
)
