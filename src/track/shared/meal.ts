/** The foods of a meal as lines of text. */

import type { FoodDetail, Track, TrackForm } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import type { EnumOf } from '~/util/enum'
import { compareText } from '~/util/list'
import type { FoodDetailTypeItem } from '../enum/foodDetailType'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, DetailOptions, DetailRecord } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'
import { sortedEntries } from './countByName'
import { joinComma, joinLine } from './text'

/** "Vegetable • Allergic Reaction • Some, Liked, Purée/Steamed • the note" */
function foodLine(types: EnumOf<FoodDetailTypeItem>, detail: FoodDetail, lead?: string): string {
  const choices = types.all
    .filter(({ excludeFromEntryDetail }) => !excludeFromEntryDetail)
    .map((type) => {
      const labels = type.toKeyz(detail[type.prop]).flatMap((key) => type.enum.byKey[key]?.label ?? [])
      return labels.sort(compareText).join('/')
    })
  return joinLine(lead, detail.allergy && 'Allergic Reaction', joinComma(...choices), detail.note)
}

/** A line for each food, in the order of names. */
function foodItemz(types: EnumOf<FoodDetailTypeItem>, foodz: TrackForm['foodz']): DetailItem[] | undefined {
  const itemz = sortedEntries(foodz).flatMap(([label, food]) =>
    food ? [{ label, body: food === true ? undefined : foodLine(types, food) }] : [],
  )
  return itemz.length > 0 ? itemz : undefined
}

interface MealWords {
  foodDetails: EnumOf<FoodDetailTypeItem>
  mealTypes: EnumOf<{ readonly label: string }>
}

/** A meal of the baby or of the parent. */
export function Meal(Base: TrackTypeBase['TrackTypeItem'], { foodDetails, mealTypes }: MealWords) {
  abstract class MealItem extends Base {
    getFoodDetailItem(detail: FoodDetail, lead?: string): string {
      return foodLine(foodDetails, detail, lead)
    }

    getFoodDetailItemz(track: TrackForm): DetailItem[] | undefined {
      return foodItemz(foodDetails, track.foodz)
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...super.toDetail(track, nowDt, ui, options),
        detail: mealTypes.byKey[track.mealTypeKey ?? '']?.label,
        detailItemz: this.getFoodDetailItemz(track),
      }
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), foodz: spec.objKeyz }
    }
  }
  return MealItem
}
