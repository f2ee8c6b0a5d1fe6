import type { ReactNode } from 'react'
import { shadow } from '~/component/basic/shadow'
import { Image, Text, type TextStyle, View, type ViewProps } from '~/platform/ui'
import type { ImageSource } from '~/static'
import { moon } from '~/static/logoPath'
import { Sep } from '~/ui/Sep'
import { partitionStyle, type Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { sans, serif } from '../detail/text'

interface Props extends Omit<ViewProps, 'style'> {
  style?: Style
}

/** The ground of a picture that is shared: a card, and below it whose app it comes from. */
export function SocialShareFrame({ children, style, ...props }: Props) {
  const ui = useUi()
  const { barnRed, creamDark, kuviBlueWhite, warmNeutral } = ui.color
  return (
    <View {...props} style={[ground, { backgroundColor: creamDark }, style]}>
      <View style={[card, { backgroundColor: warmNeutral }, shadow(ui, 0.08, 2, 8)]}>{children}</View>
      <View style={{ alignItems: 'center', flexDirection: 'row', gap: 6, justifyContent: 'center', marginTop: 16 }}>
        <Image source={makerMark} style={{ height: 17, tintColor: barnRed, width: 27 }} />
        <Text
          allowFontScaling={false}
          numberOfLines={1}
          style={[wordMark, { color: kuviBlueWhite, fontFamily: ui.fontFamily.serif }]}
        >
          Kuvi Baby
        </Text>
      </View>
    </View>
  )
}

const makerMark: ImageSource = {
  name: 'maker_mark',
  width: 74,
  height: 74,
  svg: `<path fill="currentColor" fill-rule="evenodd" d="${moon}"/>`,
}
const wordMark = { fontSize: 19, lineHeight: 24, marginVertical: -3, textAlign: 'center', width: 91 } as const

interface CardBodyProps extends Props {
  label?: string
  headline?: string
  /** The footer. */
  info?: string
}

/** What stands on the card: title, headline, the shared content, a footer. */
export function SocialShareCardBody({ children, headline, info, label, style, ...props }: CardBodyProps) {
  const ui = useUi()
  const [inner, outer] = partitionStyle(style, 'layoutInner')
  const heading = { fontFamily: ui.fontFamily.serif }
  return (
    <View {...props} style={[{ flex: 1 }, outer]}>
      <View style={{ flex: 1, minHeight: 0, paddingBottom: 12, paddingHorizontal: 12, paddingTop: 24 }}>
        {label && (
          <FittedText size={16} style={[serif(ui, 16), heading]}>
            {label}
          </FittedText>
        )}
        {headline && (
          <FittedText size={24} style={[serif(ui, 24), heading, label ? { marginTop: 6 } : null]}>
            {headline}
          </FittedText>
        )}
        <View style={[{ flex: 1, marginTop: label || headline ? 20 : 0, minHeight: 0 }, inner]}>{children}</View>
      </View>
      {info && (
        <>
          <Sep />
          <FittedText size={12} style={[sans(ui, 12), { paddingHorizontal: 12, paddingVertical: 10 }]}>
            {info}
          </FittedText>
        </>
      )}
    </View>
  )
}

/** What the frame and the margins leave of a picture 360 points wide. A letter takes a little less than half its height. */
const WIDTH = 288

/** One line that shrinks until it fits: a picture can't be scrolled, nor its text pressed to see the rest. */
function FittedText({
  children,
  size,
  style,
}: {
  children: string
  size: number
  style: readonly (TextStyle | null)[]
}): ReactNode {
  const fitting = Math.min(size, WIDTH / (0.46 * Math.max(1, children.length)))
  return (
    <Text
      allowFontScaling={false}
      numberOfLines={1}
      style={[style, { fontSize: fitting, lineHeight: size * 1.25, textAlign: 'center' }]}
    >
      {children}
    </Text>
  )
}

const ground = { flex: 1, paddingBottom: 20, paddingHorizontal: 24, paddingTop: 24 } as const
const card = { borderRadius: 8, flex: 1, minHeight: 0, overflow: 'hidden' } as const
