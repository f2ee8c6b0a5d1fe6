import type { ReactNode } from 'react'
import { Text, View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { errorText, type LabelProps } from '../protocol'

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
  const message = errorText(error)
  const line = message ?? info
  return (
    <View style={[{ alignItems: 'center', paddingHorizontal: 16, paddingVertical: 32 }, style]}>
      {children}
      {label ? (
        <Text
          style={[
            {
              color: error ? redError : (labelColor ?? kuviBlueWhite),
              fontFamily: ui.fontFamily.serifLt,
              fontSize: 18,
              textAlign: 'center',
            },
            labelStyle,
          ]}
        >
          {label}
        </Text>
      ) : null}
      {line ? (
        <Text
          numberOfLines={1}
          style={{
            color: message ? redError : (infoColor ?? kuviBlueWhite),
            fontFamily: ui.fontFamily.sansSerif,
            fontSize: 14,
            marginTop: 3,
            textAlign: 'center',
          }}
          testID={testID && `${testID}!error`}
        >
          {line}
        </Text>
      ) : null}
    </View>
  )
}
