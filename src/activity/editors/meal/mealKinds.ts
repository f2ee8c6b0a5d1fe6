import { TrackType } from '~/track'
import { FoodCategory } from '~/track/enum/foodDetail'
import type { GetImageProps } from '~/track/types'

const solid = TrackType.byKey['FEED.SOLID']
const parent = TrackType.byKey.PARENT_FEED

/** A baby's meal and a parent's differ in the foods that are built in, and in how much is told of each. */
export const babyMeal = { type: solid, catalogue: solid.Food, details: solid.FoodDetailType, isParent: false }
export const parentMeal = {
  type: parent,
  catalogue: parent.ParentFood,
  details: parent.ParentFoodDetailType,
  isParent: true,
}
export type MealKind = typeof babyMeal | typeof parentMeal

/** Its own picture, else that of its category, else that of the meal. */
export function foodIcon({ catalogue, type }: MealKind, name: string, categoryKey: string | undefined): GetImageProps {
  const pictured = catalogue.byKey[name] ?? FoodCategory.byKey[categoryKey ?? ''] ?? type
  return (ui) => pictured.getImageProps(ui)
}
