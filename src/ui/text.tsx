/** The voices of the app. Each is one face, size and colour; a property asks for another. */
import { type TextProps as BaseProps, Text, type TextStyle } from '~/platform/ui'
import type { ColorKey } from './palette'
import type { Style } from './style'
import { fontFamily, uiStyle, useUi } from './uiConfig'

const weights = { medium: uiStyle.sansSerifMd, semiBold: uiStyle.sansSerifSemiBold }

export interface TextProps extends Omit<BaseProps, 'style'> {
  size?: number
  lineHeight?: number
  /** Of the sans-serif face; the serif has only one. */
  weight?: keyof typeof weights
  color?: ColorKey
  center?: boolean
  /** Wins over all of these. */
  style?: Style
}

function Voice({ face, size, lineHeight, weight, color, center, style, ...props }: TextProps & { face: TextStyle }) {
  const look: TextStyle = { ...face, ...(weight && weights[weight]), color: useUi().color[color ?? 'kuviBlueWhite'] }
  if (size) look.fontSize = size
  if (lineHeight) look.lineHeight = lineHeight
  if (center) look.textAlign = 'center'
  return <Text {...props} style={[look, style]} />
}

const title = { fontFamily: fontFamily.serifLt, fontSize: 18 }
const body = { fontFamily: fontFamily.sansSerif, fontSize: 16 }
const caption = { ...body, fontSize: 14 }
const empty = { ...uiStyle.heading, marginTop: 64 }

/** Serif, 24: what a card or a screen is about. */
export const Heading = (props: TextProps) => <Voice face={uiStyle.heading} {...props} />
/** Serif, 18: the label of a row or a field. */
export const Title = (props: TextProps) => <Voice face={title} {...props} />
/** Sans serif, 16: sentences and values. */
export const Body = (props: TextProps) => <Voice face={body} {...props} />
/** Sans serif, 14: what is said beside or below something else. */
export const Caption = (props: TextProps) => <Voice face={caption} {...props} />
/** A red caption: why something was refused. */
export const ErrorText = (props: TextProps) => <Caption color="redError" {...props} />
/** A centred heading in the place of a list that holds nothing. */
export const EmptyText = (props: TextProps) => <Voice center face={empty} {...props} />
