import type { ReactNode } from 'react'
import { Text, type TextStyle } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { SecretText } from '../basic/withTagSecret'
import type { ValueEditorProps } from '../protocol'

interface Props extends Pick<ValueEditorProps<ReactNode>, 'value' | 'emptyLabel' | 'error' | 'tagSecret'> {
  editable: boolean
}

/** The right side of a closed field: its value, or the invitation to add one. */
export function FieldValue({ value, emptyLabel, error, editable, tagSecret }: Props) {
  const ui = useUi()
  if (value === null || value === undefined)
    return emptyLabel === null ? null : <ActionText>{emptyLabel || 'Add'}</ActionText>
  const color = error ? ui.color.redError : editable ? ui.color.kuviBlueWhite : ui.color.grayMedium
  return (
    <SecretText
      ellipsizeMode="tail"
      numberOfLines={1}
      style={[text, { color, fontFamily: ui.fontFamily.sansSerif }]}
      tagSecret={tagSecret}
    >
      {value}
    </SecretText>
  )
}

export function ActionText({ children }: { children: ReactNode }) {
  const ui = useUi()
  return (
    <Text numberOfLines={1} style={[ui.style.sansSerifMd, { color: ui.color.kuviBlueWhite, fontSize: 16 }]}>
      {children}
    </Text>
  )
}

const text = { flexShrink: 1, fontSize: 16, fontVariant: ['tabular-nums'] } satisfies TextStyle
