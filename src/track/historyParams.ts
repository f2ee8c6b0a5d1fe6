/** What the history screens are opened with, for whoever links to them. */
import type { NavContext, ParamsFn } from './types'

type Context = Parameters<ParamsFn>[0]
/** What was given for sure is there for sure, so that the answer fits the route. */
type Params<C extends Context, K extends keyof Context> = { [F in K]: C[F] } & { subtitle?: string | null }
type ByType = 'childKey' | 'familyKey' | 'trackTypeKey'

/** The profile's name, where there is more than one to tell apart. Stands under the screen's title. */
export function toSubtitle({ childKey, childz }: Pick<NavContext, 'childKey' | 'childz'>): string | null | undefined {
  return childz && childz.length > 1 ? childz.find(({ key }) => key === childKey)?.name : null
}

/** For the pages about one profile as a whole: "Notes", "Photos" and "Edit Activities". */
export const toProfilePageParams = <C extends Context>(context: C): Params<C, 'childKey' | 'familyKey'> => ({
  childKey: context.childKey,
  familyKey: context.familyKey,
  subtitle: toSubtitle(context),
})
const byType = <C extends Context>(context: C): Params<C, ByType> => ({
  ...toProfilePageParams(context),
  trackTypeKey: context.trackTypeKey,
})
const byGroup = <C extends Context>(context: C): Params<C, ByType | 'trackGroupKey'> => ({
  ...byType(context),
  trackGroupKey: context.trackGroupKey,
})

export const historyAlbumParamsFn = byType
export const historyGrowMilestoneParamsFn = byType
export const historyMedicalParamsFn = byGroup
export const historyParentNoteParamsFn = byGroup
/** Growth shows the profile that is selected. */
export const historyGrowParamsFn = (context: Context): Params<Context, 'fieldKey'> => ({
  fieldKey: context.fieldKey,
  subtitle: toSubtitle(context),
})
