import { memo } from 'react'
import { RowsSection } from './RowsSection'
import { type SectionCardProps, SummarySection } from './SummarySection'

interface Props extends Omit<SectionCardProps, 'tagBase' | 'testID' | 'onChangeConfigDetail'> {
  onChangeConfig: (patch: { [name: string]: boolean }) => Promise<unknown>
}

const cards = { rows: RowsSection, summary: SummarySection }

/** The card of one group; drawn again only when something in it has changed. */
export const SectionCard = memo(function SectionCard({ onChangeConfig, section, ...props }: Props) {
  const Card = section.sectionType && cards[section.sectionType]
  const { trackGroupKey } = section
  return Card ? (
    <Card
      {...props}
      onChangeConfigDetail={(open) => void onChangeConfig({ [`detail.${trackGroupKey}`]: open })}
      section={section}
      tagBase={trackGroupKey.toLowerCase()}
      testID={`section_${trackGroupKey}`}
    />
  ) : null
})
