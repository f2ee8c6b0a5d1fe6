/*
 * Lays out a titled group: a header, a line, the rows, then the footer. `Section` passes its
 * label, line limit and badge on to `SectionHeader`, which also stands alone and then puts its
 * children after the badge.
 */
import type { ReactNode } from 'react'
import { Rows } from '~/kit/sheet'
import { View, type ViewProps } from '~/platform/ui'
import { Row } from '~/ui/Row'
import { Sep } from '~/ui/Sep'
import { Caption, Heading } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { number as formatNumber } from '~/util/format'

interface HeaderProps extends ViewProps {
  label: string
  numberOfLines?: number
  /** How many things wait here. */
  badge?: number
}
interface SectionProps extends HeaderProps {
  /** Below the last line, e.g. a note. */
  footer?: ReactNode
}

/** A heading and its rows, with a line below each. */
export function Section({ badge, children, footer, label, numberOfLines, style, ...props }: SectionProps) {
  return (
    <View {...props} style={[{ marginBottom: 20 }, style]}>
      <SectionHeader badge={badge} label={label} numberOfLines={numberOfLines} />
      <Sep />
      <Rows>{children}</Rows>
      {footer}
    </View>
  )
}

/**
 * The title keeps to one line unless told otherwise, and 0 lifts the limit. A badge of 0 shows no
 * pill; the ternary matters, since `&&` would leave a bare 0 to be rendered outside a text
 * element.
 */
export function SectionHeader({ badge, children, label, numberOfLines = 1, style, ...props }: HeaderProps) {
  return (
    <Row gap={8} {...props} style={[{ margin: 16 }, style]}>
      <Heading
        accessibilityRole="header"
        maxFontSizeMultiplier={1.25}
        numberOfLines={numberOfLines}
        style={{ flexShrink: 1 }}
      >
        {label}
      </Heading>
      {badge ? <Count value={badge} /> : null}
      {children}
    </Row>
  )
}

function Count({ value }: { value: number }) {
  const ui = useUi()
  const white = ui.std.color.whiteSurface
  return (
    <View style={[pill, { backgroundColor: ui.color.barnRed, borderColor: white }]} testID="badge">
      <Caption style={{ color: white }} weight="medium">
        {formatNumber(value, ui)}
      </Caption>
    </View>
  )
}

/**
 * The radius is half the minimum size, so a short number sits in a circle. Padding and border use
 * up about 14.7 of the 24; text wider than the remaining 9.3 stretches it into a pill.
 */
const pill = {
  alignItems: 'center',
  borderRadius: 12,
  borderWidth: 1.333,
  justifyContent: 'center',
  minHeight: 24,
  minWidth: 24,
  paddingHorizontal: 6,
} as const
