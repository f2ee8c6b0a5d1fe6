/*
 * Picks the card component by `sectionType` and binds the home screen's actions to this one
 * section. The memo compares props shallowly, so it relies on callers passing the same `section`
 * and `actions` objects while nothing has changed.
 */
import { memo } from 'react'
import type { HomeActions } from './actions'
import type { SectionCardProps } from './card'
import { RowsSection } from './RowsSection'
import { SummarySection } from './SummarySection'
import type { HomeSection } from './sections'

interface Props extends Pick<SectionCardProps, 'familyKey' | 'loading'> {
  section: HomeSection
  actions: HomeActions
  configDetail?: unknown
  onChangeConfig: (patch: { [name: string]: boolean }) => Promise<unknown>
}

const cards = { rows: RowsSection, summary: SummarySection }

/** The card of one group; drawn again only when something in it has changed. */
export const SectionCard = memo(function SectionCard({ actions, onChangeConfig, section, ...props }: Props) {
  // A section without a `sectionType` has no card and draws nothing.
  const Card = section.sectionType && cards[section.sectionType]
  const { trackGroupKey } = section
  return Card ? (
    <Card
      {...props}
      actions={{
        ...actions,
        // These three must follow the spread: the originals expect the section as first argument,
        // and cards don't pass it.
        add: () => actions.add(section),
        openHistory: () => actions.openHistory(section),
        openRow: (row) => actions.openRow(section, row),
      }}
      onChangeConfigDetail={(open) => void onChangeConfig({ [`detail.${trackGroupKey}`]: open })}
      section={section}
      tagBase={trackGroupKey.toLowerCase()}
      testID={`section_${trackGroupKey}`}
    />
  ) : null
})
