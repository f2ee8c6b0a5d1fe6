import { iconEnum } from './iconEnum'

export { FoodCategory as ParentFoodCategory } from './foodDetail'
export { MealType as ParentMealType } from './mealType'

/** No food is built in for parents: they see only what they have typed before. */
export const ParentFood = iconEnum<{ foodCategoryKey: string } & Parameters<typeof iconEnum>[0][string]>({})
