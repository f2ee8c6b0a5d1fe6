import type { ReactNode } from 'react'
import type { Ui } from '~/ui/uiConfig'

/**
 * How a screen drives one value editor. One field of a form is open at a time: a press reports `onEditing(true)`,
 * and the screen answers by setting `editing`.
 */
export interface EditorProps<Value, Changed = Value | null> extends LabelProps {
  /** Absent or null when the field is empty. */
  value?: Value | null | undefined
  /** What an editor shows or starts from while `value` is empty. */
  defaultValue?: Value | null | undefined
  /** Without it the editor only shows its value. */
  onChange?: ((value: Changed) => void) | undefined
  /** True while this field is the open one. */
  editing?: boolean | undefined
  /** Without it the field can't be opened. */
  onEditing?: ((open: boolean) => void) | undefined
  /** Shown in place of an empty value: "Add" unless told otherwise, nothing when null. */
  emptyLabel?: string | null | undefined
  /** The name under which the start of an edit is counted, field and screen joined by an underscore. */
  tagClickEdit?: string | null | undefined
  /** The value is left out of recordings and captures. */
  tagSecret?: boolean | undefined
}

/** What names a field and says what is wrong with it. */
export interface LabelProps {
  label?: string | undefined
  /** A second line under the label. */
  info?: ReactNode
  /** True colours the label red; a text also takes the place of `info`. */
  error?: ReactNode
  /** The row gets it followed by "!editor", the second line by "!error". */
  testID?: string | undefined
  ui?: Ui | undefined
}

/** The text of an error, if it has one. */
export const errorText = (error: ReactNode): ReactNode => (error === true || !error ? undefined : error)
