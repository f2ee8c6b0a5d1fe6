/** What the history screens are opened with, for whoever links to them. */
import type { NavContext, NavParams, ParamsFn } from './types'

type Childz = readonly { readonly key: string; readonly name?: string }[]

/** The profile's name, where there is more than one to tell apart. Stands under the screen's title. */
export function toSubtitle({ childKey, childz }: Pick<NavContext, 'childKey' | 'childz'>): string | null | undefined {
  const all = (childz ?? []) as Childz
  return all.length > 1 ? all.find(({ key }) => key === childKey)?.name : null
}

const byType: ParamsFn = ({ childKey, childz, familyKey, trackTypeKey }): NavParams => ({
  childKey,
  familyKey,
  subtitle: toSubtitle({ childKey, childz }),
  trackTypeKey,
})
const byGroup: ParamsFn = (context) => ({ ...byType(context), trackGroupKey: context.trackGroupKey })

export const historyAlbumParamsFn = byType
export const historyGrowMilestoneParamsFn = byType
export const historyMedicalParamsFn = byGroup
export const historyParentNoteParamsFn = byGroup
/** Growth shows the profile that is selected. */
export const historyGrowParamsFn: ParamsFn = (context) => ({
  fieldKey: context.fieldKey,
  subtitle: toSubtitle(context),
})
