import { ChildType, type ListedChild } from '~/model/childType'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Navigation } from '~/navigation'

export interface SwitchOptions {
  childz: readonly ListedChild[] | null | undefined
  navigation: Pick<Navigation, 'navigate'>
  rootModel: RootModel | null
  /** The profile on display; without it the app always moves to the tabs of the new one. */
  from?: string | null
  to: string
  /** Where it was picked, when not in the app. */
  source?: string
}

/** Shows another profile, under other tabs when it is of another kind. */
export function switchChild({ childz, from, navigation, rootModel, source, to }: SwitchOptions): void {
  const target = childz?.find(({ key }) => key === to)
  const previous = childz?.find(({ key }) => key === from)
  if (!target) return
  void rootModel?.user().selectChild(target, { source })
  const host = hostOf(target)
  if (previous && hostOf(previous) === host) return
  navigation.navigate(host, { childKey: target.key, familyKey: target.familyKey })
}

const hostOf = (child: ListedChild) => ChildType.of(child).activityNavTarget().screen
