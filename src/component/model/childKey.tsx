/** Which profile the tabs show. Baby tabs and pregnancy tabs each remember their own. */

import { createContext, type ReactNode, useCallback, useContext, useEffect, useSyncExternalStore } from 'react'
import type { ChildTypeKey } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Maybe } from '~/util/maybe'
import type { Read } from './read'
import { useRootModel } from './rootModel'
import { useModelValue } from './useModelValue'

export const ActivityScreenType = { Child: 'ChildScreen', Pregnancy: 'PregnancyScreen' } as const
export type ActivityScreenType = (typeof ActivityScreenType)[keyof typeof ActivityScreenType]

/** Set around the pregnancy tabs only. */
export const ActivityScreenTypeContext = createContext<ActivityScreenType | undefined>(undefined)
export const useActivityScreenType = (): ActivityScreenType =>
  useContext(ActivityScreenTypeContext) ?? ActivityScreenType.Child

const ChildKeyContext = createContext<string | null>(null)
/** The selected profile's key, within a `ChildKeyProvider`. */
export const useChildKeyContext = (): string | null => useContext(ChildKeyContext)

export function ChildKeyProvider(props: {
  rootModel: RootModel | null
  screenType: ActivityScreenType
  children?: ReactNode
}) {
  return (
    <ChildKeyContext value={useSelectedChildKey(props.rootModel, props.screenType)}>{props.children}</ChildKeyContext>
  )
}

interface SelectedChild {
  child: ListedChild
  childKey: string
  familyKey: string
}

/** The selected profile of the tabs that the component stands in; loaded once there is one. */
export function useChildKey(): Read<SelectedChild> & {
  childKey: string | null
  familyKey: string | undefined
  child: ListedChild | undefined
} {
  const rootModel = useRootModel()
  const childKey = useSelectedChildKey(rootModel, useActivityScreenType())
  const { childz, error, retry } = useModelValue('childz', rootModel?.user().childz())
  const child = childz?.find(({ key }) => key === childKey)
  const loaded = child ? { child, childKey: child.key, familyKey: child.familyKey } : null
  return { childKey, familyKey: child?.familyKey, child, isLoading: !child, error, retry, loaded }
}

function useSelectedChildKey(rootModel: RootModel | null, screenType: ActivityScreenType): string | null {
  const user = rootModel?.user()
  const model = screenType === ActivityScreenType.Pregnancy ? user?.pregnancyChildKey() : user?.childKey()
  const { childz } = useModelValue('childz', user?.childz())
  // the choice in memory is the newest one, and is there before the stored text is read
  const subscribe = useCallback((redraw: () => void) => model?.onValue(redraw) ?? (() => undefined), [model])
  const stored = useSyncExternalStore(subscribe, () => model?.getInMemoryChildKey() ?? null)
  const selected = selectChildKey(childz, stored, screenType)
  const isParent = childz?.some(({ key, childTypeKey }) => key === selected && childTypeKey === 'PARENT')
  useEffect(() => {
    // kept, or a baby that joins later under an earlier name would take the screen over; from a parent the first baby does
    if (model && selected && !isParent && selected !== model.getInMemoryChildKey()) void model.set(selected)
  }, [model, selected, isParent])
  return selected
}

const order: { readonly [type in ActivityScreenType]: readonly ChildTypeKey[] } = {
  ChildScreen: ['CHILD', 'PARENT'],
  PregnancyScreen: ['PREGNANCY'],
}

/** The stored choice while its profile exists, else the first baby: the list is sorted by name, and a mother may stand before hers. */
export function selectChildKey(
  childz: Maybe<readonly Pick<ListedChild, 'key' | 'childTypeKey'>[]>,
  stored: string | null,
  screenType: ActivityScreenType,
): string | null {
  if (!childz || childz.some(({ key }) => key === stored)) return stored
  const [first] = order[screenType].flatMap((type) => childz.filter(({ childTypeKey }) => childTypeKey === type))
  return first?.key ?? null
}
