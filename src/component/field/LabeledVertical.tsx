/*
 * Stacks the content, a label and one line of small text in a centered column. That line holds
 * either the error's message or the info, and it is left out when there is neither.
 */
import type { ReactNode } from 'react'
import { View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Caption, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { alertIf, errorText, type LabelProps } from '../protocol'

export interface LabeledVerticalProps extends LabelProps {
  labelColor?: string
  labelStyle?: Style
  infoColor?: string
  style?: Style
  children?: ReactNode
}

/** A centred column: the content, and its label below. */
export function LabeledVertical({
  children,
  label,
  labelColor,
  labelStyle,
  info,
  infoColor,
  error,
  testID,
  style,
}: LabeledVerticalProps) {
  const ui = useUi()
  const { kuviBlueWhite, redError } = ui.color
  // The label turns red for any truthy `error`, but the line below depends on the message: if
  // `errorText` gives undefined, `info` stays visible in its own color, without the alert props.
  const message = errorText(error)
  const line = message ?? info
  return (
    <View style={[{ alignItems: 'center', paddingHorizontal: 16, paddingVertical: 32 }, style]}>
      {children}
      {label ? (
        <Title center style={[{ color: error ? redError : (labelColor ?? kuviBlueWhite) }, labelStyle]}>
          {label}
        </Title>
      ) : null}
      {line ? (
        <Caption
          {...alertIf(message)}
          center
          numberOfLines={1}
          style={{ color: message ? redError : (infoColor ?? kuviBlueWhite), marginTop: 3 }}
          testID={testID && `${testID}!error`}
        >
          {line}
        </Caption>
      ) : null}
    </View>
  )
}
