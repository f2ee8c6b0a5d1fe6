import { image } from '~/static'
import { ParentFoodDetailType } from '../enum/foodDetailType'
import { ParentFood, ParentFoodCategory, ParentMealType } from '../enum/parentFood'
import { foodItemz, foodLine } from '../shared/meal'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, DetailOptions, DetailRecord, FoodDetail, SectionHeader, Track, TrackForm, Ui } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

export function toParentFeedTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class ParentFeedTrackTypeItem extends WatchSupport(PerChild(TrackTypeItem)) {
    readonly ParentFood = ParentFood
    readonly ParentFoodCategory = ParentFoodCategory
    readonly ParentFoodDetailType = ParentFoodDetailType
    readonly ParentMealType = ParentMealType
    override label = 'Nutrition'
    override colorKey = 'sunnyYellow'
    override colorIconBg = 'sunnyYellowIcon'
    override nav = '/parent/activity/feed'
    override icons = {
      baseIcon: image('section/sectionicon_parentfeedbase'),
      bgIcon: image('section/sectionicon_parentfeedbg'),
      outlineIcon: image('section/sectionicon_parentfeedoutline'),
    }

    constructor() {
      super('PARENT_FEED', { childTypeKey: 'PARENT' })
    }

    getFoodDetailItem(detail: FoodDetail, lead?: string): string {
      return foodLine(ParentFoodDetailType, detail, lead)
    }

    getFoodDetailItemz(track: TrackForm): DetailItem[] | undefined {
      return foodItemz(ParentFoodDetailType, track.foodz)
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...super.toDetail(track, nowDt, ui, options),
        detail: ParentMealType.byKey[track.mealTypeKey ?? '']?.label,
        detailItemz: this.getFoodDetailItemz(track),
      }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      return { ...super.toSectionHeader(track, nowDt, ui, options), trailing: 'Last meal' }
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), foodz: spec.objKeyz }
    }
  }
}
