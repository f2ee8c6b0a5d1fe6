import type { ReactNode } from 'react'
import { View } from '~/platform/ui'
import { ErrorText } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import type { AnyEditor } from './types'

/** Says below a text field why it was refused; by itself the field only turns its label red. */
export function WithErrorLine({ children, editor, name }: { children: ReactNode; editor: AnyEditor; name: string }) {
  const error = editor.errors[name]
  return (
    <View style={{ backgroundColor: useUi().color.whiteSurface }}>
      {children}
      {error ? (
        <ErrorText size={12} style={line} testID={`${name}!error`}>
          {error}
        </ErrorText>
      ) : null}
    </View>
  )
}

const line = { marginBottom: 12, marginHorizontal: 16, marginTop: -8 } as const
