/** This file is part of the first download; the store comes once the home screen is drawn, the renderer with the first card. */
import { Children, lazy, memo, type ReactNode, Suspense, startTransition, use, useEffect, useState } from 'react'
import { named } from '~/client/log'
import { useNavigation } from '~/navigation'
import { platform } from '~/platform'
import type { Card } from '../document/types'
import { LeftOutOnError } from '../render/LeftOutOnError'
import { PageSessionContext } from '../store/PageStoreProvider'
import { placeCards } from './placeCards'

const log = named('dynamic/cards')
const SectionsView = lazy(() => import('../render/SectionsView').then((m) => ({ default: memo(m.SectionsView) })))

/** The home screen's own cards, with those of the page service among them. */
export function ActivityCardList({ children }: { children: ReactNode }) {
  const navigation = useNavigation()
  const cards = useDynamicActivityCards().map(({ path, placement, sections }) => ({
    placement,
    card: (
      <LeftOutOnError key={`dynamic-card-${path}`} of={sections}>
        <Suspense>
          <SectionsView navigation={navigation} sections={sections} />
        </Suspense>
      </LeftOutOnError>
    ),
  }))
  return placeCards<ReactNode>(Children.toArray(children), cards)
}

function useDynamicActivityCards(): readonly Card[] {
  const session = use(PageSessionContext)
  const [cards, setCards] = useState<readonly Card[]>([])
  useEffect(() => {
    if (!session) return
    let stop: (() => void) | undefined
    let isGone = false
    platform.host
      .afterFirstScreen()
      .then(() => import('./watchCards'))
      .then(({ watchCards }) => {
        if (!isGone) stop = watchCards(session, (next) => startTransition(() => setCards(next)))
      })
      .catch((error: unknown) => log.warn('[ActivityCard] fetch error', error))
    return () => {
      isGone = true
      stop?.()
    }
  }, [session])
  return cards
}
