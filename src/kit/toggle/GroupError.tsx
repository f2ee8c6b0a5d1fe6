import type { ReactNode } from 'react'
import type { Style } from '~/ui/style'
import { ErrorText } from '~/ui/text'

/** What is wrong with a choice, below it; nothing while all is well. */
export function GroupError({ children, style }: { children: ReactNode; style?: Style }) {
  return children ? (
    <ErrorText center style={[{ marginTop: 8 }, style]}>
      {children}
    </ErrorText>
  ) : null
}
