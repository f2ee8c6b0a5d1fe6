import type { ComponentType, Ref } from 'react'
import { assignStatic } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import type { ValueEditorProps } from '../protocol'

type Props = Pick<ValueEditorProps<never>, 'editing' | 'onEditing' | 'testID'> & { style?: Style; ref?: Ref<unknown> }

/** A press on the component opens its field and, unless `toggle` is false, closes it again. */
export function withEditing<P extends object>(Component: ComponentType<P>, toggle = true): ComponentType<P & Props> {
  function WithEditing(props: P & Props) {
    const { editing = false, onEditing, style, testID } = props
    const [outer, inner] = partitionStyle(style, 'layoutOuter', 'touch')
    const handlePress = () => {
      if (toggle || !editing) onEditing?.(!editing)
    }
    return (
      <TouchableView
        {...(!toggle && unseen)}
        disabled={!onEditing}
        onPress={handlePress}
        style={outer}
        testID={testID && `${testID}!editor`}
      >
        <Component {...props} style={inner} />
      </TouchableView>
    )
  }
  return assignStatic(WithEditing, Component)
}

// the control inside takes the focus itself; within a button, a screen reader would not find it
const unseen = { accessibilityRole: 'none', focusable: false } as const
