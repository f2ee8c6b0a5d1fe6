import type { LabelProps } from '../protocol'

export type ChoiceValue = string | number | boolean | null | undefined
export interface ChoiceItem<V = ChoiceValue> {
  /** The value itself is shown without it. */
  label?: string | number | null
  value: V
}

/** What the labelled choice editors have in common. */
export interface ChoiceProps extends LabelProps {
  accessibilityLabel?: string
  disabled?: boolean
  /** Accepted from every form; a choice has no open state. */
  editing?: boolean
  /** Told before `onChange`, so that the field that is open closes first. */
  onEditing?: (open: boolean) => void
  tagClick?: string | null
  /** Stands in for `tagClick`: a form names the clicks of all its fields alike. */
  tagClickEdit?: string | null
  tagSecret?: boolean
}

export interface TrackColor {
  false: string
  true: string
}

/** The state of a boolean field: its default counts while it has no value. */
export const isOn = (value: boolean | null | undefined, defaultValue: boolean | null | undefined): boolean =>
  value ?? !!defaultValue
