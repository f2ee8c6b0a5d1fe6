import type { ReactNode } from 'react'
import { omitStyle, partitionStyle, pickStyle } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import type { ValueEditorProps } from '../protocol'
import { LabeledVertical, type LabeledVerticalProps } from './LabeledVertical'
import { PressShield } from './PressShield'
import { withTagClickEdit } from './withTagClickEdit'

export interface VerticalEditingFieldProps
  extends LabeledVerticalProps,
    Omit<ValueEditorProps<ReactNode, never>, 'tagClickEdit'> {
  accessibilityLabel?: string
  /** While open, the column grows with its content. */
  fitHeight?: boolean
  /** Shows the value, and is the input while the field is open. */
  children?: ReactNode
}

function Field({
  accessibilityLabel,
  children,
  defaultValue: _,
  editing = false,
  emptyLabel: __,
  fitHeight,
  onChange: ___,
  onEditing,
  style,
  tagSecret: ____,

  value: _____,
  ...column
}: VerticalEditingFieldProps) {
  const ui = useUi()
  const [outer, inner] = partitionStyle(style, 'layoutOuter', 'touch')
  return (
    <TouchableView
      accessibilityLabel={column.label ? undefined : accessibilityLabel}
      // as a button it would hide the input that stands in it from screen readers
      accessibilityRole={editing ? 'none' : onEditing && 'button'}
      disabled={!onEditing}
      focusable={!editing}
      onPress={() => onEditing?.(!editing)}
      style={[{ backgroundColor: ui.color.whiteSurface }, outer]}
    >
      <LabeledVertical {...column} style={editing && fitHeight ? omitStyle(inner, 'height') : inner}>
        <PressShield
          on={editing}
          style={[
            { alignItems: 'center', justifyContent: 'center', maxWidth: '100%' },
            pickStyle(style, 'layoutInner'),
          ]}
        >
          {children}
        </PressShield>
      </LabeledVertical>
    </TouchableView>
  )
}

/** A field with its large value, or its input, above the label. */
export const VerticalEditingField = withTagClickEdit(Field)
