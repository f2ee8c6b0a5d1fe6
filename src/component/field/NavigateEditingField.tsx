/*
 * Shows a labeled value in a row that passes its press to the caller, with a caret at the right
 * end. It has no open state and no input of its own, unlike the editing fields that share
 * `FieldValue` with it.
 */
import type { ReactNode } from 'react'
import { View } from '~/platform/ui'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { Caret } from '../basic/Caret'
import { LabeledRow, type LabeledRowProps } from '../basic/LabeledRow'
import type { ValueEditorProps } from '../protocol'
import { FieldValue } from './FieldValue'
import { withTagClickEdit } from './withTagClickEdit'

export interface NavigateEditingFieldProps
  extends Omit<LabeledRowProps, 'children'>,
    Pick<ValueEditorProps<ReactNode>, 'value' | 'emptyLabel'> {
  accessibilityLabel?: string
  /**
   * Without it the row is disabled and the value takes the read-only color, but the caret stays.
   */
  onPress?: TouchableViewProps['onPress']
  /**
   * The caret is drawn unless this is set, so a row that leads nowhere has to set it.
   */
  hideArrow?: boolean
}

/**
 * `error` and `label` stay inside `row`: the label row receives both, and the value also turns red
 * on an error.
 */
function Field({
  accessibilityLabel,
  emptyLabel,
  hideArrow,
  onPress,
  style,
  value,
  ...row
}: NavigateEditingFieldProps) {
  const ui = useUi()
  return (
    <TouchableView
      accessibilityLabel={row.label ? undefined : accessibilityLabel}
      disabled={!onPress}
      onPress={onPress}
      style={[{ backgroundColor: ui.color.whiteSurface }, style]}
    >
      <LabeledRow {...row}>
        <FieldValue editable={!!onPress} emptyLabel={emptyLabel} error={row.error} value={value} />
        {!hideArrow && (
          <View style={{ marginLeft: 8 }}>
            <Caret color={ui.color.kuviBlueWhite} to="right" />
          </View>
        )}
      </LabeledRow>
    </TouchableView>
  )
}

/** A row whose press leads to a page of its own. */
export const NavigateEditingField = withTagClickEdit(Field)
