import type { ReactNode } from 'react'
import { omitStyle, type Style, setDisplay } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { LabeledRow, type LabeledRowProps } from '../basic/LabeledRow'
import type { ValueEditorProps } from '../protocol'
import { FieldValue } from './FieldValue'
import { PressShield } from './PressShield'
import { withTagClickEdit } from './withTagClickEdit'

export interface InlineEditingFieldProps
  extends Omit<LabeledRowProps, 'children'>,
    Omit<ValueEditorProps<ReactNode, never>, 'tagClickEdit'> {
  accessibilityLabel?: string
  /** Of the input's own container. */
  containerStyle?: Style
  /** While open, the row grows with the input. */
  fitHeight?: boolean
  /** The input, in place of the value while the field is open. */
  children?: ReactNode
}

function Field({
  accessibilityLabel,
  children,
  containerStyle,
  defaultValue: _,
  editing = false,
  emptyLabel,
  fitHeight,
  onChange,
  onEditing,
  style,
  tagSecret,
  value,
  ...row
}: InlineEditingFieldProps) {
  const ui = useUi()
  const { error, label, testID } = row
  const grows = editing && fitHeight
  return (
    <TouchableView
      accessibilityLabel={label ? undefined : accessibilityLabel}
      // as a button it would hide the input that stands in it from screen readers
      accessibilityRole={editing ? 'none' : onEditing && 'button'}
      focusable={!editing}
      disabled={!onEditing}
      onPress={() => onEditing?.(!editing)}
      style={[{ backgroundColor: ui.color.whiteSurface }, grows ? omitStyle(style, 'height') : style]}
      testID={testID && `${testID}!editor`}
    >
      <LabeledRow {...row} autoHeight={row.autoHeight || grows}>
        <PressShield style={[inputSide, containerStyle, !editing && setDisplay(false)]}>{children}</PressShield>
        {!editing && (
          <FieldValue editable={!!onChange} emptyLabel={emptyLabel} error={error} tagSecret={tagSecret} value={value} />
        )}
      </LabeledRow>
    </TouchableView>
  )
}

const inputSide = {
  alignItems: 'center',
  alignSelf: 'stretch',
  flexDirection: 'row',
  flexShrink: 1,
  justifyContent: 'flex-end',
  marginRight: -16,
  paddingRight: 16,
} as const

/** A field whose input takes the place of its value. */
export const InlineEditingField = withTagClickEdit(Field)
