/*
 * Defines the choices for describing a food: its category, how much was eaten, how it was received
 * and how it was prepared. `foodDetailType.ts` ties each set to a field of the stored detail and
 * asserts that the keys are the stored ones in the same order, so rows can't be added, removed or
 * moved here alone.
 */
import { layers } from '~/static'
import { iconEnum } from './iconEnum'

export const FoodCategory = iconEnum({
  DAIRY: { label: 'Dairy', colorKey: 'cornflower', ...layers('feedSolid/foodcategory_dairy') },
  FRUIT: { label: 'Fruit', colorKey: 'sunnyYellow', ...layers('feedSolid/foodcategory_fruit') },
  GRAIN: { label: 'Grain', colorKey: 'foodCategoryGrain', ...layers('feedSolid/foodcategory_grain') },
  PROTEIN: { label: 'Protein', colorKey: 'foodCategoryProtein', ...layers('feedSolid/foodcategory_protein') },
  VEGETABLE: { label: 'Vegetable', colorKey: 'softGreen', ...layers('feedSolid/foodcategory_vegetable') },
})

/**
 * NONE is a choice like the others and is stored as such; it differs from an absent value, which
 * means that nothing was chosen. The colour is the same throughout, so only icon and label tell
 * the amounts apart.
 */
export const Amount = iconEnum({
  ALL: { label: 'All', colorKey: 'sunnyYellow', ...layers('feedSolid/amount_all') },
  SOME: { label: 'Some', colorKey: 'sunnyYellow', ...layers('feedSolid/amount_some') },
  LITTLE: { label: 'A Little', colorKey: 'sunnyYellow', ...layers('feedSolid/amount_little') },
  NONE: { label: 'None', colorKey: 'sunnyYellow', ...layers('feedSolid/amount_none') },
})

export const Reaction = iconEnum({
  LOVE: { label: 'Loved', colorKey: 'sunnyYellow', ...layers('feedSolid/reaction_love') },
  LIKE: { label: 'Liked', colorKey: 'softBlue', ...layers('feedSolid/reaction_like') },
  DISLIKE: { label: 'Disliked', colorKey: 'softGreen', ...layers('feedSolid/reaction_dislike') },
})

export const Preparation = iconEnum({
  RAW: { label: 'Raw', colorKey: 'softGreen', ...layers('feedSolid/preparation_raw') },
  PUREE: { label: 'Purée', colorKey: 'cornflower', ...layers('feedSolid/preparation_puree') },
  STEAM: { label: 'Steamed', colorKey: 'dustyRose', ...layers('feedSolid/preparation_steam') },
  BOIL: { label: 'Boiled', colorKey: 'softBlue', ...layers('feedSolid/preparation_boil') },
})
