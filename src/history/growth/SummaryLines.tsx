import { growthSourceUrl } from '~/client/constants'
import { Text } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { SourceButton } from '../page/SourceButton'
import type { Summary } from './measurements'

/** The figures of a measurement, one a line. */
export function SummaryLines({ size, summary: { age, amount, percentilez } }: { size: number; summary: Summary }) {
  const ui = useUi()
  const agez = age ? [{ label: age.startsWith('Birth') ? '' : 'Age', value: age }] : []
  return [amount, ...percentilez, ...agez].map(({ label, value }) => (
    <Body key={label} lineHeight={size + 6} numberOfLines={1} size={size}>
      {label && label + ui.char.nbsp}
      <Text style={ui.style.sansSerifSemiBold}>{value}</Text>
    </Body>
  ))
}

export const GrowthSourceButton = (props: { style?: Style; tagClick?: string }) => (
  <SourceButton {...props} name="WHO" size={10} url={growthSourceUrl} />
)
