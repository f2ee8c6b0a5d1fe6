import { uiConfig } from '~/ui/uiConfig'
import type { Card } from '../document/types'
import { loadOnceBack } from '../store/client'
import type { PageSession } from '../store/PageStoreProvider'
import { storeOf } from '../store/usePageStore'

const PATH = 'activity-card'

/** Asks for the home screen's cards, again at nightfall, and tells of them whenever they change. */
export function watchCards(session: PageSession, onCards: (cards: readonly Card[]) => void): () => void {
  const store = storeOf(session)
  let told: readonly Card[] | undefined
  const tell = () => {
    const cards = store.getPages(`${PATH}/`).flatMap(({ card }) => card ?? [])
    if (cards.length === told?.length && cards.every((card, i) => card === told?.[i])) return
    told = cards
    onCards(cards)
  }
  const refresh = () => void store.fetchPage(PATH, { refresh: true })
  // only what never came: the service doesn't know of a card that was closed without a network, and would send it again
  const fetchMissing = () => store.fetchPage(PATH)
  const stops = [store.subscribe(tell), uiConfig.onChange(refresh), loadOnceBack(fetchMissing)]
  tell()
  refresh()
  return () => {
    for (const stop of stops) stop()
  }
}
