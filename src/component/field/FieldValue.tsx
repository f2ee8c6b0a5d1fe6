/*
 * Renders the value of a closed field on one line, or a prompt when the value is absent.
 * `ActionText` is the shared look for such prompts, used by other fields too.
 */
import type { ReactNode } from 'react'
import type { TextStyle } from '~/platform/ui'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { isAbsent } from '~/util/maybe'
import { SecretBody } from '../basic/withTagSecret'
import type { ValueEditorProps } from '../protocol'

interface Props extends Pick<ValueEditorProps<ReactNode>, 'value' | 'emptyLabel' | 'error' | 'tagSecret'> {
  editable: boolean
}

/** The right side of a closed field: its value, or the invitation to add one. */
export function FieldValue({ value, emptyLabel, error, editable, tagSecret }: Props) {
  const ui = useUi()
  // A null `emptyLabel` asks for nothing at all, whereas undefined or an empty string gives "Add".
  if (isAbsent(value)) return emptyLabel === null ? null : <ActionText>{emptyLabel || 'Add'}</ActionText>
  // An error outranks editability, so a read-only field with an error is still red.
  const color = error ? ui.color.redError : editable ? ui.color.kuviBlueWhite : ui.color.grayMedium
  return (
    <SecretBody ellipsizeMode="tail" numberOfLines={1} style={[text, { color }]} tagSecret={tagSecret}>
      {value}
    </SecretBody>
  )
}

export function ActionText({ children }: { children: ReactNode }) {
  return (
    <Body numberOfLines={1} weight="medium">
      {children}
    </Body>
  )
}

const text = { flexShrink: 1, fontVariant: ['tabular-nums'] } satisfies TextStyle
