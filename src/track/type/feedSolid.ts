import { layers } from '~/static'
import { Food } from '../enum/food'
import { Amount, FoodCategory, Preparation, Reaction } from '../enum/foodDetail'
import { FoodDetailType } from '../enum/foodDetailType'
import { MealType } from '../enum/mealType'
import { Meal } from '../shared/meal'
import type { TrackTypeBase } from '../trackTypeBase'

const words = { foodDetails: FoodDetailType, mealTypes: MealType }

export function toFeedSolidTrackTypeItem({ FeedType, PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class FeedSolidTrackTypeItem extends Meal(WatchSupport(FeedType(PerChild(TrackTypeItem))), words) {
    readonly MealType = MealType
    readonly Food = Food
    readonly FoodCategory = FoodCategory
    readonly Amount = Amount
    readonly Reaction = Reaction
    readonly Preparation = Preparation
    readonly FoodDetailType = FoodDetailType
    override label = 'Solids'
    override labelConfig = 'Solid Feeding'
    override labelLast = 'Last feeding'
    override readonly colorKey = 'sunnyYellow'
    override readonly colorIconBg = 'sunnyYellowIcon'
    override readonly secondColorKey = 'solids'
    override readonly summaryTextColorKey = 'whiteWhite'
    override readonly nav = '/activity/feed/solid'
    override icons = layers('section/sectionicon_feedsolid')

    constructor() {
      super('FEED.SOLID', { feedTypeKey: 'SOLID' })
    }
  }
}
