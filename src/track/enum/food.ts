/*
 * Builds the list of solid foods that can be picked, each with a colour, a three-layer icon and a
 * category. The table holds only the category's key; `mapValues` then adds the label, taken from
 * the food's own key, and the `FoodCategory` item looked up by that key. `iconEnum` makes the
 * items from the result. `FoodCategory` therefore has to exist before this module runs, which the
 * import ensures.
 */
import { layers } from '~/static'
import { mapValues } from '~/util/value'
import { FoodCategory } from './foodDetail'
import { iconEnum } from './iconEnum'

/**
 * Apple, for example, ends up with the label 'Apple' and the item `FoodCategory.byKey.FRUIT`
 * beside what is written here. A `foodCategoryKey` has to be one of the keys of `FoodCategory`,
 * since the lookup uses it as it stands. Renaming a food changes both what is shown and what is
 * stored, so records under the old name no longer match it. Neither icon nor colour identifies a
 * food: Oatmeal and Rice use the layers of Cereal, and Peas the colour of Avocado. `as const`
 * keeps the keys as literal types instead of `string`.
 */
const foodz = {
  Apple: { foodCategoryKey: 'FRUIT', colorKey: 'foodApple', ...layers('feedSolid/food_apple') },
  Applesauce: { foodCategoryKey: 'FRUIT', colorKey: 'foodApplesauce', ...layers('feedSolid/food_applesauce') },
  Avocado: { foodCategoryKey: 'FRUIT', colorKey: 'foodAvocado', ...layers('feedSolid/food_avocado') },
  Banana: { foodCategoryKey: 'FRUIT', colorKey: 'foodBanana', ...layers('feedSolid/food_banana') },
  Blueberries: { foodCategoryKey: 'FRUIT', colorKey: 'foodBlueberries', ...layers('feedSolid/food_blueberries') },
  Bread: { foodCategoryKey: 'GRAIN', colorKey: 'foodBread', ...layers('feedSolid/food_bread') },
  Broccoli: { foodCategoryKey: 'VEGETABLE', colorKey: 'foodAvocado', ...layers('feedSolid/food_broccoli') },
  'Butternut Squash': {
    foodCategoryKey: 'VEGETABLE',
    colorKey: 'foodButternutSquash',
    ...layers('feedSolid/food_butternutsquash'),
  },
  Carrot: { foodCategoryKey: 'VEGETABLE', colorKey: 'foodCarrot', ...layers('feedSolid/food_carrot') },
  Cereal: { foodCategoryKey: 'GRAIN', colorKey: 'foodCereal', ...layers('feedSolid/food_cereal') },
  Chicken: { foodCategoryKey: 'PROTEIN', colorKey: 'foodChicken', ...layers('feedSolid/food_chicken') },
  Cheese: { foodCategoryKey: 'DAIRY', colorKey: 'sunnyYellow', ...layers('feedSolid/food_cheese') },
  Egg: { foodCategoryKey: 'PROTEIN', colorKey: 'foodEgg', ...layers('feedSolid/food_egg') },
  'Green Beans': { foodCategoryKey: 'VEGETABLE', colorKey: 'foodAvocado', ...layers('feedSolid/food_greenbeans') },
  Mango: { foodCategoryKey: 'FRUIT', colorKey: 'foodMango', ...layers('feedSolid/food_mango') },
  Oatmeal: { foodCategoryKey: 'GRAIN', colorKey: 'foodCereal', ...layers('feedSolid/food_cereal') },
  Pasta: { foodCategoryKey: 'GRAIN', colorKey: 'yellowBright', ...layers('feedSolid/food_pasta') },
  Peach: { foodCategoryKey: 'FRUIT', colorKey: 'foodPeach', ...layers('feedSolid/food_peach') },
  'Peanut Butter': {
    foodCategoryKey: 'PROTEIN',
    colorKey: 'foodPeanutButter',
    ...layers('feedSolid/food_peanutbutter'),
  },
  Pear: { foodCategoryKey: 'FRUIT', colorKey: 'foodAvocado', ...layers('feedSolid/food_pear') },
  Peas: { foodCategoryKey: 'VEGETABLE', colorKey: 'foodAvocado', ...layers('feedSolid/food_peas') },
  Potato: { foodCategoryKey: 'VEGETABLE', colorKey: 'foodPotato', ...layers('feedSolid/food_potato') },
  Pumpkin: { foodCategoryKey: 'VEGETABLE', colorKey: 'foodPumpkin', ...layers('feedSolid/food_pumpkin') },
  Rice: { foodCategoryKey: 'GRAIN', colorKey: 'foodCereal', ...layers('feedSolid/food_cereal') },
  Spinach: { foodCategoryKey: 'VEGETABLE', colorKey: 'foodAvocado', ...layers('feedSolid/food_spinach') },
  Strawberries: { foodCategoryKey: 'FRUIT', colorKey: 'foodStrawberries', ...layers('feedSolid/food_strawberries') },
  'Sweet Potato': {
    foodCategoryKey: 'VEGETABLE',
    colorKey: 'foodSweetPotato',
    ...layers('feedSolid/food_sweetpotato'),
  },
  Watermelon: { foodCategoryKey: 'FRUIT', colorKey: 'pinkBright', ...layers('feedSolid/food_watermelon') },
  Yogurt: { foodCategoryKey: 'DAIRY', colorKey: 'foodCereal', ...layers('feedSolid/food_yogurt') },
  Zucchini: { foodCategoryKey: 'VEGETABLE', colorKey: 'softGreen', ...layers('feedSolid/food_zucchini') },
} as const

/** The built-in foods. Their key is the name shown, so that they are stored like any name that a parent types. */
export const Food = iconEnum(
  mapValues(foodz, (food, label) => ({ ...food, label, foodCategory: FoodCategory.byKey[food.foodCategoryKey] })),
)
