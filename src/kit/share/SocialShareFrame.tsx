/*
 * Lays out a picture for sharing in two layers: a frame with a card and a brand line, and a body
 * that fills the card with title, headline, content and footer. The frame hands the standard
 * configuration down through `Themed`, so what stands inside takes its colours from the same
 * source. Height is given out from the outside in: ground, card and body stretch, and the content
 * gets what the texts leave over. The texts drawn here ignore the device's font scaling, which
 * would upset a layout of fixed size.
 */
import { moon } from '~/commons/logoPath'
import { shadow } from '~/component/basic/shadow'
import { Image, View, type ViewProps } from '~/platform/ui'
import type { ImageSource } from '~/static'
import { Row } from '~/ui/Row'
import { Sep } from '~/ui/Sep'
import { partitionStyle, type Style } from '~/ui/style'
import { Body, Heading, type TextProps, Title } from '~/ui/text'
import { Themed, uiConfig } from '~/ui/uiConfig'

interface Props extends Omit<ViewProps, 'style'> {
  style?: Style
}

/** The ground of a picture that is shared: a card, and below it whose app it comes from. It is light also at night. */
export function SocialShareFrame({ children, style, ...props }: Props) {
  // Serves the frame's own colours and the `Themed` around its children alike, so ground and
  // content can't end up in different themes.
  const ui = uiConfig.std
  const { barnRed, creamDark, warmNeutral } = ui.color
  return (
    <Themed ui={ui}>
      <View {...props} style={[ground, { backgroundColor: creamDark }, style]}>
        <View style={[card, { backgroundColor: warmNeutral }, shadow(ui, 0.08, 2, 8)]}>{children}</View>
        <Row gap={6} justify="center" style={{ marginTop: 16 }}>
          <Image source={makerMark} style={{ height: 17, tintColor: barnRed, width: 27 }} />
          <Title allowFontScaling={false} center lineHeight={24} numberOfLines={1} size={19} style={wordMark}>
            Kuvi Baby
          </Title>
        </Row>
      </View>
    </Themed>
  )
}

const makerMark: ImageSource = {
  name: 'maker_mark',
  width: 74,
  height: 74,
  svg: `<path fill="currentColor" fill-rule="evenodd" d="${moon}"/>`,
}
/**
 * The margins take 3 off the line height of 24 at the top and at the bottom: 18 remain, close to
 * the 17 of the mark beside it.
 */
const wordMark = { marginVertical: -3, width: 91 } as const

interface CardBodyProps extends Props {
  label?: string
  headline?: string
  /** The footer. */
  info?: string
}

/** What stands on the card: title, headline, the shared content, a footer. */
export function SocialShareCardBody({ children, headline, info, label, style, ...props }: CardBodyProps) {
  // The `layoutInner` part goes to the box around the children, everything else to the body as a
  // whole.
  const [inner, outer] = partitionStyle(style, 'layoutInner')
  return (
    <View {...props} style={[{ flex: 1 }, outer]}>
      <View style={{ flex: 1, minHeight: 0, paddingBottom: 12, paddingHorizontal: 12, paddingTop: 24 }}>
        {label && (
          <FittedText as={Heading} size={16}>
            {label}
          </FittedText>
        )}
        {headline && (
          <FittedText as={Heading} size={24} style={label ? { marginTop: 6 } : null}>
            {headline}
          </FittedText>
        )}
        <View style={[{ flex: 1, marginTop: label || headline ? 20 : 0, minHeight: 0 }, inner]}>{children}</View>
      </View>
      {info && (
        <>
          <Sep />
          <FittedText as={Body} size={12} style={{ paddingHorizontal: 12, paddingVertical: 10 }}>
            {info}
          </FittedText>
        </>
      )}
    </View>
  )
}

interface FittedTextProps extends Pick<TextProps, 'style'> {
  as: typeof Body
  children: string
  /**
   * Sets the line height too, at 1.25 times the size: 12 gives 15, 16 gives 20, 24 gives 30.
   */
  size: number
}

/** One line that shrinks until it fits: a picture can't be scrolled, nor its text pressed to see the rest. */
function FittedText({ as: Voice, size, ...props }: FittedTextProps) {
  return <Voice {...props} adjustsFontSizeToFit allowFontScaling={false} center lineHeight={size * 1.25} size={size} />
}

const ground = { flex: 1, paddingBottom: 20, paddingHorizontal: 24, paddingTop: 24 } as const
/**
 * `minHeight: 0` lets the card become smaller than its content, and `overflow` then cuts off what
 * sticks out, also at the round corners.
 */
const card = { borderRadius: 8, flex: 1, minHeight: 0, overflow: 'hidden' } as const
