/*
 * Shows a labeled row whose press opens or closes an input in a sliding area below it. The open
 * state belongs to the parent: a press only reports the wanted state through `onEditing`, and the
 * change comes back as `editing`. While open, the row shows "Done" in place of the value.
 */
import type { ReactNode, Ref } from 'react'
import { type AccessibilityState, View, withScrollToViewAfterExpanded } from '~/platform/ui'
import { pickStyle } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { LabeledRow, type LabeledRowProps } from '../basic/LabeledRow'
import { SlideOpenView } from '../basic/SlideOpenView'
import type { ValueEditorProps } from '../protocol'
import { ActionText, FieldValue } from './FieldValue'
import { withTagClickEdit } from './withTagClickEdit'

export interface BottomEditingFieldProps
  extends Omit<LabeledRowProps, 'tagSecret' | 'children'>,
    // only the presence of `onChange` counts here
    Omit<ValueEditorProps<ReactNode, never>, 'tagClickEdit'> {
  /**
   * Used only when there is no `label`.
   */
  accessibilityLabel?: string
  accessibilityState?: AccessibilityState
  /**
   * Reaches the row only where `tagSecret` is null or undefined; the value itself is given
   * `tagSecret` alone.
   */
  tagSecretLabel?: boolean
  onAfterExpanded?: () => void
  /** The input, below the row while the field is open. */
  children?: ReactNode
  ref?: Ref<View>
}

/**
 * `defaultValue` and `onChange` are taken out here so that they don't get into `row`, which is
 * spread onto `LabeledRow`. `onChange` is never called: its presence makes the value look
 * editable, while `onEditing` decides whether the row can be pressed.
 */
function Field({
  accessibilityLabel,
  accessibilityState,
  children,
  defaultValue: _,
  editing = false,
  emptyLabel,
  onAfterExpanded,
  onChange,
  onEditing,
  ref,
  style,
  tagSecret,
  tagSecretLabel,
  value,
  ...row
}: BottomEditingFieldProps) {
  const ui = useUi()
  // Read without being removed, so `LabeledRow` still receives all three through `row`.
  const { error, label, testID } = row
  return (
    <View
      ref={ref}
      style={[{ backgroundColor: ui.color.whiteSurface }, pickStyle(style, 'border', 'bg', 'layout', 'margin')]}
    >
      <TouchableView
        // the row reads out its own texts, the value among them
        accessibilityLabel={label ? undefined : accessibilityLabel}
        accessibilityState={{ expanded: editing, ...accessibilityState }}
        disabled={!onEditing}
        onPress={() => onEditing?.(!editing)}
        testID={testID && `${testID}!editor`}
      >
        <LabeledRow {...row} style={pickStyle(style, 'padding', 'size')} tagSecret={tagSecret ?? tagSecretLabel}>
          {editing ? (
            <ActionText>Done</ActionText>
          ) : (
            <FieldValue
              editable={!!onChange}
              emptyLabel={emptyLabel}
              error={error}
              tagSecret={tagSecret}
              value={value}
            />
          )}
        </LabeledRow>
      </TouchableView>
      <SlideOpenView collapsed={!editing} onAfterExpanded={onAfterExpanded}>
        {children}
      </SlideOpenView>
    </View>
  )
}

/** A field whose input opens below its row. */
export const BottomEditingField = withScrollToViewAfterExpanded(withTagClickEdit(Field))
