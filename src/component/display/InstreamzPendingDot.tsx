/*
 * Tells whether a family has changes waiting to sync, and draws the answer as a colored dot. The
 * hook finds the family's watcher through the root model, subscribes to it as an external store
 * and returns it along with the flag. The component uses the flag alone, for its color and its
 * accessibility label.
 */
import { memo, use, useCallback, useMemo, useSyncExternalStore } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'
import { View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { RootModelContext } from '../model/rootModel'

type FamilyKey = string | null | undefined

/** Whether changes that this user made in a family still wait for the back end. */
export function useInstreamzPending({ familyKey }: { familyKey?: FamilyKey }) {
  const rootModel = use(RootModelContext)
  const watcher = useMemo(() => findWatcher(rootModel, familyKey), [rootModel, familyKey])
  // Memoized because a new `subscribe` identity makes React unsubscribe and subscribe again.
  // Without a watcher it returns an empty function, as React calls the result on cleanup.
  const subscribe = useCallback((handler: () => void) => watcher?.onPendingChange(handler) ?? (() => {}), [watcher])
  const hasPending = () => watcher?.hasPending() ?? false
  const instreamzPending = useSyncExternalStore(subscribe, hasPending, hasPending)
  return { instreamzPending, watcher }
}

/**
 * A missing model, an empty key, an unknown family and a lookup that throws all end as null, which
 * the hook reads as nothing pending.
 */
function findWatcher(rootModel: RootModel | null, familyKey: FamilyKey) {
  try {
    return (familyKey && rootModel?.user().family(familyKey)?.instreamzWatcher) || null
  } catch {
    // what can't be a key names no family
    return null
  }
}

interface Props {
  familyKey?: FamilyKey
  size?: number
  style?: Style
}

/** Shows it as a dot. */
export const InstreamzPendingDot = memo(function InstreamzPendingDot({ familyKey, size = 10, style }: Props) {
  const { color } = useUi()
  const { instreamzPending } = useInstreamzPending({ familyKey })
  const look = {
    alignSelf: 'center',
    backgroundColor: instreamzPending ? color.barnRed : color.kuviBlueLight,
    borderColor: color.whiteSurface,
    borderRadius: size / 2,
    borderWidth: 1,
    height: size,
    width: size,
  } as const
  return (
    <View
      accessibilityLabel={instreamzPending ? 'Pending sync' : 'No pending sync'}
      accessibilityRole="image"
      accessible
      style={[look, style]}
      testID="instreamzPendingDot"
    />
  )
})
