import { createContext, type Ref, use } from 'react'
import { type TextProps as BaseProps, Text as BaseText } from 'react-native'
import { DEFAULT_FONT_SIZE, scaledFont } from './fontScale'

export interface TextProps extends BaseProps {
  ref?: Ref<BaseText>
}

/** A text within a text inherits its size. */
const Nested = createContext(false)

/** Grows with the browser's text size, unless `allowFontScaling` is off, and up to `maxFontSizeMultiplier`. */
export function Text({ allowFontScaling, children, maxFontSizeMultiplier, style, ...props }: TextProps) {
  const defaultSize = use(Nested) ? undefined : DEFAULT_FONT_SIZE
  return (
    <BaseText {...props} style={[style, scaledFont(style, { allowFontScaling, maxFontSizeMultiplier }, defaultSize)]}>
      {children && typeof children === 'object' ? <Nested value>{children}</Nested> : children}
    </BaseText>
  )
}
