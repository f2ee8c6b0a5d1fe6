import { openURL } from '~/native/openURL'
import { Body } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'

interface Props extends Omit<TouchableViewProps, 'children'> {
  /** Whose figures they are. */
  name: string
  size: number
  url: string
}

/** Leads to where a page's figures come from. */
export function SourceButton({ name, size, style, url, ...props }: Props) {
  return (
    <TouchableView
      accessibilityRole="link"
      hitSlop={slop}
      onPress={() => openURL(url)}
      testID="source"
      {...props}
      style={[{ alignSelf: 'flex-start' }, style]}
    >
      <Body size={size}>Source: {name}</Body>
    </TouchableView>
  )
}

const slop = { bottom: 20, left: 10, right: 10, top: 20 }
