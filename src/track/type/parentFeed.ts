import { layers } from '~/static'
import { ParentFoodDetailType } from '../enum/foodDetailType'
import { ParentFood, ParentFoodCategory, ParentMealType } from '../enum/parentFood'
import { Meal } from '../shared/meal'
import type { TrackTypeBase } from '../trackTypeBase'

const words = { foodDetails: ParentFoodDetailType, mealTypes: ParentMealType }

export function toParentFeedTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class ParentFeedTrackTypeItem extends Meal(WatchSupport(PerChild(TrackTypeItem)), words) {
    readonly ParentFood = ParentFood
    readonly ParentFoodCategory = ParentFoodCategory
    readonly ParentFoodDetailType = ParentFoodDetailType
    readonly ParentMealType = ParentMealType
    override label = 'Nutrition'
    override labelLast = 'Last meal'
    override readonly colorKey = 'sunnyYellow'
    override readonly colorIconBg = 'sunnyYellowIcon'
    override readonly nav = '/parent/activity/feed'
    override icons = layers('section/sectionicon_parentfeed')

    constructor() {
      super('PARENT_FEED', { childTypeKey: 'PARENT' })
    }
  }
}
