/*
 * Gives each stored meal type its label, colour and icon, and stops the module from loading when
 * the keys or their order differ from the stored ones; parents' meals use the same items.
 */
import { MealType as StoredMealType } from '~/commons/type/food'
import { layers } from '~/static'
import { assertSameKeyz, iconEnum } from './iconEnum'

export const MealType = iconEnum({
  BREAKFAST: { label: 'Breakfast', colorKey: 'sunnyYellow', ...layers('feedSolid/mealType_breakfast') },
  LUNCH: { label: 'Lunch', colorKey: 'mealTypeLunch', ...layers('feedSolid/mealType_lunch') },
  DINNER: { label: 'Dinner', colorKey: 'mealTypeDinner', ...layers('feedSolid/mealType_dinner') },
  SNACK: { label: 'Snack', colorKey: 'mealTypeSnack', ...layers('feedSolid/mealType_snack') },
})

assertSameKeyz(MealType, StoredMealType, 'MealType')
