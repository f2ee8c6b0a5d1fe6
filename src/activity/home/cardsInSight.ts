import type { HomeSection } from '~/kit/section/sections'

// the least that these take, in points
const HEADER_AND_TABS = 149
/** The coloured band of a card, and the gap below it. */
const FRAME = 64
const SUMMARY = 132
const BUTTON = 48
const ENTRY = 60
const LATEST = 70

interface Card extends Pick<HomeSection, 'prevHint' | 'sectionType'> {
  itemz?: readonly unknown[]
}

/** How many of the cards can at most be seen on a screen of that height before it is scrolled. */
export function cardsInSight<T extends Card>(
  cards: readonly T[],
  height: number,
  isFolded: (card: T) => boolean,
): number {
  let bottom = HEADER_AND_TABS
  for (const [index, card] of cards.entries()) {
    if (bottom >= height) return index
    bottom += heightOf(card, isFolded(card))
  }
  return cards.length
}

function heightOf({ itemz = [], prevHint, sectionType }: Card, isFolded: boolean): number {
  if (!sectionType) return 0
  if (sectionType === 'rows') return FRAME + LATEST * itemz.length
  const older = prevHint ? BUTTON : 0
  if (!itemz.length) return FRAME + SUMMARY + older
  return FRAME + SUMMARY + BUTTON + (isFolded ? 0 : ENTRY * itemz.length + older)
}
