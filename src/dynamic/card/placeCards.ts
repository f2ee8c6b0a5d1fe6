/** Puts each card before the child that its placement names; all placements count the children as they were before. */
export function placeCards<T>(children: readonly T[], cards: readonly { placement: number; card: T }[]): T[] {
  const count = children.length
  const toIndex = (placement: number) =>
    Math.trunc(placement >= 0 ? Math.min(placement, count) : Math.max(count + 1 + placement, 0))
  const at = (index: number) => cards.filter(({ placement }) => toIndex(placement) === index).map(({ card }) => card)
  return [...children.flatMap((child, index) => [...at(index), child]), ...at(count)]
}
