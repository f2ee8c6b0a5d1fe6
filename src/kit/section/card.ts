/** What a card is given, on whichever tab it stands. */
import type { NavTarget } from '~/navigation/target'
import type { DetailRecord, TrackGroupSection } from '~/track/types'

export interface SectionCardProps {
  section: Pick<TrackGroupSection, 'colorKey' | 'label'> & Partial<TrackGroupSection>
  actions: CardActions
  /** Whose photo store holds the photos of the rows. */
  familyKey?: string
  loading?: boolean
  tagBase: string
  testID: string
}

/** A card without entries needs only the first. */
export interface CardActions {
  add(): void
  openItem?(item: DetailRecord): void
  openRow?(row: DetailRecord): void
  openHistory?(): void
  openTarget?(target: NavTarget | undefined): void
  openPhoto?(trackKey: string | undefined): void
}
