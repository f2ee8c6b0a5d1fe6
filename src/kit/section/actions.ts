/** Where the presses on the home screen lead. */

import type { TrackTypeKey } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { Navigation } from '~/navigation'
import type { RouteName } from '~/navigation/params'
import { type NavTarget, openTarget } from '~/navigation/target'
import { historyGrowMilestoneParamsFn } from '~/track/historyParams'
import { TrackType } from '~/track/TrackType'
import type { DetailRecord } from '~/track/types'
import type { HomeSection } from './sections'

export interface HomeProfile {
  childKey: string
  familyKey: string
  childz: readonly ListedChild[]
}

export interface HomeActions {
  /** The button of a card: the running timer, the only type's editor, or a choice of types. */
  add(section: HomeSection): void
  openItem(item: DetailRecord): void
  openRow(section: HomeSection, row: DetailRecord): void
  openHistory(section: HomeSection): void
  openTarget(target: NavTarget | undefined): void
  openPhoto(trackKey: string | undefined): void
}

/** The functions stay the same while profiles come and go, so that cards needn't be drawn again for them. */
export function createActions(
  navigation: Pick<Navigation, 'navigate'>,
  getProfile: () => HomeProfile | undefined,
): HomeActions {
  // rows and cards name their route apart from its parameters, so the compiler can't check the one against the other here
  const follow = (routeName: RouteName, params: object | undefined) =>
    openTarget(navigation, { routeName, params } as NavTarget)
  const open = (route: RouteName | undefined, { track, trackKey }: DetailRecord = {}) => {
    const profile = getProfile()
    if (route && profile) follow(route, { childKey: profile.childKey, familyKey: profile.familyKey, track, trackKey })
  }
  const addOfType = (key: TrackTypeKey | undefined) => {
    const profile = getProfile()
    const type = key && TrackType.byKey[key]
    if (!type || !profile) return
    if (type.navAdd) follow(type.navAdd, type.getNavParamsAdd?.(profile, { historyGrowMilestoneParamsFn }))
    else open(type.nav)
  }
  const openHistory = ({ getNavParams, nav }: Pick<HomeSection, 'getNavParams' | 'nav'>, row?: DetailRecord) => {
    const profile = getProfile()
    if (nav && profile) follow(nav, getNavParams?.({ ...profile, ...row }))
  }
  return {
    add({ itemz, timer, trackTypeKeyz }) {
      const [running] = itemz ?? []
      if (timer) open(running?.nav, running)
      else if (trackTypeKeyz.length < 2) addOfType(trackTypeKeyz[0])
      else navigation.navigate('/select/trackType', { trackTypeKeyz, onChange: addOfType })
    },
    openItem: (item) => open(item.nav, item),
    openRow(section, row) {
      if (row.nav && row.getNavParams) openHistory(row, row)
      else if (section.nav && (row.itemNavToSection || section.itemNavToSection)) openHistory(section, row)
      else open(row.trackTypeKey && TrackType.byKey[row.trackTypeKey]?.nav, row)
    },
    openHistory: (section) => openHistory(section),
    openTarget: (target) => target && openTarget(navigation, target),
    openPhoto(trackKey) {
      const profile = getProfile()
      if (trackKey && profile)
        navigation.navigate('/activity/photo', { trackKey, childKey: profile.childKey, familyKey: profile.familyKey })
    },
  }
}
