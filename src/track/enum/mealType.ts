import { MealType as StoredMealType } from '~/commons/type/food'
import { image } from '~/static'
import { assertSameKeyz, iconEnum } from './iconEnum'

export const MealType = iconEnum({
  BREAKFAST: {
    label: 'Breakfast',
    colorKey: 'sunnyYellow',
    baseIcon: image('feedSolid/mealType_breakfastbase'),
    bgIcon: image('feedSolid/mealType_breakfastbg'),
    outlineIcon: image('feedSolid/mealType_breakfastoutline'),
  },
  LUNCH: {
    label: 'Lunch',
    colorKey: 'mealTypeLunch',
    baseIcon: image('feedSolid/mealType_lunchbase'),
    bgIcon: image('feedSolid/mealType_lunchbg'),
    outlineIcon: image('feedSolid/mealType_lunchoutline'),
  },
  DINNER: {
    label: 'Dinner',
    colorKey: 'mealTypeDinner',
    baseIcon: image('feedSolid/mealType_dinnerbase'),
    bgIcon: image('feedSolid/mealType_dinnerbg'),
    outlineIcon: image('feedSolid/mealType_dinneroutline'),
  },
  SNACK: {
    label: 'Snack',
    colorKey: 'mealTypeSnack',
    baseIcon: image('feedSolid/mealType_snackbase'),
    bgIcon: image('feedSolid/mealType_snackbg'),
    outlineIcon: image('feedSolid/mealType_snackoutline'),
  },
})

assertSameKeyz(MealType, StoredMealType, 'MealType')
