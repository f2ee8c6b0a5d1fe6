import { Children, type ReactNode } from 'react'
import { View } from '~/platform/ui'
import { Row } from '~/ui/Row'
import { Sep } from '~/ui/Sep'
import { Heading } from '~/ui/text'

interface Props {
  title: string
  /** Rows with lines between them; otherwise loose parts on the screen's ground. */
  rows?: boolean
  children: ReactNode
}

/** One kind of control in all its states. */
export function Group({ title, rows, children }: Props) {
  return (
    <View style={{ marginTop: 28 }}>
      <Heading accessibilityRole="header" style={{ marginBottom: 12, marginHorizontal: 16 }}>
        {title}
      </Heading>
      {rows
        ? Children.toArray(children).map((child, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the order never changes
            <View key={index}>
              <Sep />
              {child}
            </View>
          ))
        : children}
      {rows && <Sep />}
    </View>
  )
}

export function Loose({ children }: { children: ReactNode }) {
  return (
    <Row gap={12} style={{ flexWrap: 'wrap', marginHorizontal: 16 }}>
      {children}
    </Row>
  )
}
