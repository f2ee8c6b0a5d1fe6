import type { ComponentProps } from 'react'
import { TextEditor as Field } from '~/component'
import { errorText } from '~/component/protocol'
import { View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { partitionStyle } from '~/ui/style'
import { Caption, ErrorText } from '~/ui/text'

interface Props extends ComponentProps<typeof Field> {
  hideTopSep?: boolean
  /** A line below, too; an error always has one above it. */
  trailingSep?: boolean
}

/** A line of text in a list, with what is wrong with it, or else its `info`, below. */
export function TextEditor({ hideTopSep, info, style, trailingSep, ...props }: Props) {
  const [margins, rest] = partitionStyle(style, 'margin')
  const { testID } = props
  const message = errorText(props.error)
  return (
    <View style={margins}>
      {!hideTopSep && <Sep />}
      <Field {...props} style={rest} />
      {trailingSep || message ? <Sep /> : null}
      <View accessibilityLiveRegion="polite">
        {message ? (
          <ErrorText style={line} testID={testID && `${testID}!error`}>
            {message}
          </ErrorText>
        ) : null}
      </View>
      {info && !message ? <Caption style={line}>{info}</Caption> : null}
    </View>
  )
}

const line = { marginBottom: 12, marginHorizontal: 16, marginTop: 4 } as const
