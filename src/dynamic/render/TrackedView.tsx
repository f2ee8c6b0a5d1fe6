import { createContext, use, useEffect, useEffectEvent, useRef } from 'react'
import { View, type ViewProps } from '~/platform/ui'
import type { Trigger } from '../document/types'
import { register } from './register'
import type { InViewRegistry } from './ScrollTriggers'

export const InViewRegistryContext = createContext<InViewRegistry | null>(null)

interface Props extends ViewProps {
  sectionId: string | undefined
  triggers: readonly Trigger[] | undefined
}

/** A container that a full page watches, if it has an id and something to do when it comes into view. */
export function TrackedView({ sectionId, triggers = [], ...props }: Props) {
  const registry = use(InViewRegistryContext)
  const view = useRef<View>(null)
  const inView = triggers.filter(({ type }) => type === 'inView')
  const isWatched = inView.length > 0
  // a page that arrives again has equal triggers in new objects, which must not fire again
  const createEntry = useEffectEvent(() => ({ fired: new Set<number>(), triggers: inView, view }))
  useEffect(() => {
    if (isWatched && registry && sectionId) return register(registry, sectionId, createEntry())
  }, [isWatched, registry, sectionId])
  return <View {...props} ref={view} />
}
