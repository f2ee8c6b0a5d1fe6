import { type Ref, use, useImperativeHandle, useRef } from 'react'
import { type TextProps as BaseProps, Text as BaseText } from 'react-native'
import { DEFAULT_FONT_SIZE, scaledFont } from './fontScale'
import { InText, isPlain, resetStyles, toElementStyle } from './plain'
import { fitted, useFitWidth } from './useFitWidth'

export interface TextProps extends BaseProps {
  ref?: Ref<BaseText>
}

/**
 * Grows with the phone's text size, unless `allowFontScaling` is off, and up to `maxFontSizeMultiplier`. With
 * `adjustsFontSizeToFit` it is one line that shrinks until it fits.
 */
export function Text({
  adjustsFontSizeToFit,
  allowFontScaling,
  children,
  maxFontSizeMultiplier,
  style,
  ...props
}: TextProps) {
  const isInText = use(InText)
  // a text within a text inherits its size
  const defaultSize = isInText ? undefined : DEFAULT_FONT_SIZE
  const font = scaledFont(style, { allowFontScaling, maxFontSizeMultiplier }, defaultSize)
  // mere words need none of the toolkit's work
  if (typeof children === 'string' && !isInText && !adjustsFontSizeToFit && isPlain(props))
    return (
      <div {...toElementStyle([resetStyles.text$raw, style, font])} data-testid={props.testID} dir="auto">
        {children}
      </div>
    )
  const Drawn = adjustsFontSizeToFit ? FittingText : BaseText
  return (
    <Drawn {...props} style={[style, adjustsFontSizeToFit ? fitted(font) : font]}>
      {children && typeof children === 'object' ? <InText value>{children}</InText> : children}
    </Drawn>
  )
}

function FittingText({ ref, ...props }: TextProps) {
  const text = useRef<BaseText>(null)
  useImperativeHandle<BaseText | null, BaseText | null>(ref, () => text.current, [])
  useFitWidth(text)
  return <BaseText {...props} numberOfLines={1} ref={text} />
}
