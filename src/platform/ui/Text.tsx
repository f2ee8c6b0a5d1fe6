import { createContext, type Ref, use, useImperativeHandle, useRef } from 'react'
import { type TextProps as BaseProps, Text as BaseText } from 'react-native'
import { DEFAULT_FONT_SIZE, scaledFont } from './fontScale'
import { fitted, useFitWidth } from './useFitWidth'

export interface TextProps extends BaseProps {
  ref?: Ref<BaseText>
}

/** A text within a text inherits its size. */
const Nested = createContext(false)

/**
 * Grows with the browser's text size, unless `allowFontScaling` is off, and up to `maxFontSizeMultiplier`. With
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
  const defaultSize = use(Nested) ? undefined : DEFAULT_FONT_SIZE
  const font = scaledFont(style, { allowFontScaling, maxFontSizeMultiplier }, defaultSize)
  const Drawn = adjustsFontSizeToFit ? FittingText : BaseText
  return (
    <Drawn {...props} style={[style, adjustsFontSizeToFit ? fitted(font) : font]}>
      {children && typeof children === 'object' ? <Nested value>{children}</Nested> : children}
    </Drawn>
  )
}

function FittingText({ ref, ...props }: TextProps) {
  const text = useRef<BaseText>(null)
  useImperativeHandle<BaseText | null, BaseText | null>(ref, () => text.current, [])
  useFitWidth(text)
  return <BaseText {...props} numberOfLines={1} ref={text} />
}
