import type { ReactNode } from 'react'

/**
 * How a screen drives one value editor. One field of a form is open at a time: a press reports `onEditing(true)`,
 * and the screen answers by setting `editing`.
 */
export interface ValueEditorProps<Value, Changed = Value | null> extends LabelProps {
  /** Absent or null when the field is empty. */
  value?: Value | null
  /** What an editor shows or starts from while `value` is empty. */
  defaultValue?: Value | null
  /** Without it the editor only shows its value. */
  onChange?: (value: Changed) => void
  /** True while this field is the open one. */
  editing?: boolean
  /** Without it the field can't be opened. */
  onEditing?: (open: boolean) => void
  /** Shown in place of an empty value: "Add" unless told otherwise, nothing when null. */
  emptyLabel?: string | null
  /** The name under which the start of an edit is counted, field and screen joined by an underscore. */
  tagClickEdit?: string | null
  /** The value is left out of recordings and captures. */
  tagSecret?: boolean
}

/** What names a field and says what is wrong with it. */
export interface LabelProps {
  label?: string
  /** A second line under the label. */
  info?: ReactNode
  /** True colours the label red; a text also takes the place of `info`. */
  error?: ReactNode
  /** The row gets it followed by "!editor", the second line by "!error". */
  testID?: string
}

/** The text of an error, if it has one. */
export const errorText = (error: ReactNode): ReactNode => (error === true || !error ? undefined : error)

/** For the line that holds such a text: a screen reader says it as it appears. Spread, since a property that is there for nothing costs each row. */
export const alertIf = (message: ReactNode) => (message ? ({ role: 'alert' } as const) : undefined)
