import { Body, type TextProps } from '~/ui/text'

/** A paragraph between rows; `size={13}` is the small print. */
export const BodyText = ({ size = 16, style, ...props }: TextProps) => (
  <Body
    lineHeight={Math.round(size * 1.45)}
    size={size}
    {...props}
    style={[{ marginHorizontal: 16, marginVertical: 12 }, style]}
  />
)
