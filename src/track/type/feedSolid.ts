import { image } from '~/static'
import { Food } from '../enum/food'
import { Amount, FoodCategory, Preparation, Reaction } from '../enum/foodDetail'
import { FoodDetailType } from '../enum/foodDetailType'
import { MealType } from '../enum/mealType'
import { foodItemz, foodLine } from '../shared/meal'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, DetailOptions, DetailRecord, FoodDetail, SectionHeader, Track, TrackForm, Ui } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

export function toFeedSolidTrackTypeItem({ FeedType, PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class FeedSolidTrackTypeItem extends WatchSupport(FeedType(PerChild(TrackTypeItem))) {
    readonly MealType = MealType
    readonly Food = Food
    readonly FoodCategory = FoodCategory
    readonly Amount = Amount
    readonly Reaction = Reaction
    readonly Preparation = Preparation
    readonly FoodDetailType = FoodDetailType
    override label = 'Solids'
    override labelConfig = 'Solid Feeding'
    override colorKey = 'sunnyYellow'
    override colorIconBg = 'sunnyYellowIcon'
    override secondColorKey = 'solids'
    override summaryTextColorKey = 'whiteWhite'
    override nav = '/activity/feed/solid'
    override icons = {
      baseIcon: image('section/sectionicon_feedsolidbase'),
      bgIcon: image('section/sectionicon_feedsolidbg'),
      outlineIcon: image('section/sectionicon_feedsolidoutline'),
    }

    constructor() {
      super('FEED.SOLID', { feedTypeKey: 'SOLID' })
    }

    getFoodDetailItem(detail: FoodDetail, categoryLabel?: string): string {
      return foodLine(FoodDetailType, detail, categoryLabel)
    }

    getFoodDetailItemz(track: TrackForm): DetailItem[] | undefined {
      return foodItemz(FoodDetailType, track.foodz)
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...super.toDetail(track, nowDt, ui, options),
        detail: MealType.byKey[track.mealTypeKey ?? '']?.label,
        detailItemz: this.getFoodDetailItemz(track),
      }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      return { ...super.toSectionHeader(track, nowDt, ui, options), trailing: 'Last feeding' }
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), foodz: spec.objKeyz }
    }
  }
}
