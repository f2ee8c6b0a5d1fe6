import type { HomeSection } from '~/kit/section/sections'

// the least that they take with the gap below them, in points
const CARD = 130
const SUMMARY = 160
const ROW = 60

interface Card extends Pick<HomeSection, 'sectionType'> {
  itemz?: readonly unknown[]
}

/** How many of the cards can at most be seen on a screen of that height before it is scrolled. */
export function cardsInSight<T extends Card>(
  cards: readonly T[],
  height: number,
  isFolded: (card: T) => boolean,
): number {
  let top = 0
  for (const [index, card] of cards.entries()) {
    if (top >= height) return index
    if (!card.sectionType) continue
    const hasRows = card.sectionType === 'summary' && !isFolded(card)
    top += (card.sectionType === 'summary' ? SUMMARY : CARD) + (hasRows ? ROW * (card.itemz?.length ?? 0) : 0)
  }
  return cards.length
}
