import { image } from '~/static'
import { iconEnum } from './iconEnum'

export const FoodCategory = iconEnum({
  DAIRY: {
    label: 'Dairy',
    colorKey: 'cornflower',
    baseIcon: image('feedSolid/foodcategory_dairybase'),
    bgIcon: image('feedSolid/foodcategory_dairybg'),
    outlineIcon: image('feedSolid/foodcategory_dairyoutline'),
  },
  FRUIT: {
    label: 'Fruit',
    colorKey: 'sunnyYellow',
    baseIcon: image('feedSolid/foodcategory_fruitbase'),
    bgIcon: image('feedSolid/foodcategory_fruitbg'),
    outlineIcon: image('feedSolid/foodcategory_fruitoutline'),
  },
  GRAIN: {
    label: 'Grain',
    colorKey: 'foodCategoryGrain',
    baseIcon: image('feedSolid/foodcategory_grainbase'),
    bgIcon: image('feedSolid/foodcategory_grainbg'),
    outlineIcon: image('feedSolid/foodcategory_grainoutline'),
  },
  PROTEIN: {
    label: 'Protein',
    colorKey: 'foodCategoryProtein',
    baseIcon: image('feedSolid/foodcategory_proteinbase'),
    bgIcon: image('feedSolid/foodcategory_proteinbg'),
    outlineIcon: image('feedSolid/foodcategory_proteinoutline'),
  },
  VEGETABLE: {
    label: 'Vegetable',
    colorKey: 'softGreen',
    baseIcon: image('feedSolid/foodcategory_vegetablebase'),
    bgIcon: image('feedSolid/foodcategory_vegetablebg'),
    outlineIcon: image('feedSolid/foodcategory_vegetableoutline'),
  },
})

export const Amount = iconEnum({
  ALL: {
    label: 'All',
    colorKey: 'sunnyYellow',
    baseIcon: image('feedSolid/amount_allbase'),
    bgIcon: image('feedSolid/amount_allbg'),
    outlineIcon: image('feedSolid/amount_alloutline'),
  },
  SOME: {
    label: 'Some',
    colorKey: 'sunnyYellow',
    baseIcon: image('feedSolid/amount_somebase'),
    bgIcon: image('feedSolid/amount_somebg'),
    outlineIcon: image('feedSolid/amount_someoutline'),
  },
  LITTLE: {
    label: 'A Little',
    colorKey: 'sunnyYellow',
    baseIcon: image('feedSolid/amount_littlebase'),
    bgIcon: image('feedSolid/amount_littlebg'),
    outlineIcon: image('feedSolid/amount_littleoutline'),
  },
  NONE: {
    label: 'None',
    colorKey: 'sunnyYellow',
    baseIcon: image('feedSolid/amount_nonebase'),
    bgIcon: image('feedSolid/amount_nonebg'),
    outlineIcon: image('feedSolid/amount_noneoutline'),
  },
})

export const Reaction = iconEnum({
  LOVE: {
    label: 'Loved',
    colorKey: 'sunnyYellow',
    baseIcon: image('feedSolid/reaction_lovebase'),
    bgIcon: image('feedSolid/reaction_lovebg'),
    outlineIcon: image('feedSolid/reaction_loveoutline'),
  },
  LIKE: {
    label: 'Liked',
    colorKey: 'softBlue',
    baseIcon: image('feedSolid/reaction_likebase'),
    bgIcon: image('feedSolid/reaction_likebg'),
    outlineIcon: image('feedSolid/reaction_likeoutline'),
  },
  DISLIKE: {
    label: 'Disliked',
    colorKey: 'softGreen',
    baseIcon: image('feedSolid/reaction_dislikebase'),
    bgIcon: image('feedSolid/reaction_dislikebg'),
    outlineIcon: image('feedSolid/reaction_dislikeoutline'),
  },
})

export const Preparation = iconEnum({
  RAW: {
    label: 'Raw',
    colorKey: 'softGreen',
    baseIcon: image('feedSolid/preparation_rawbase'),
    bgIcon: image('feedSolid/preparation_rawbg'),
    outlineIcon: image('feedSolid/preparation_rawoutline'),
  },
  PUREE: {
    label: 'Purée',
    colorKey: 'cornflower',
    baseIcon: image('feedSolid/preparation_pureebase'),
    bgIcon: image('feedSolid/preparation_pureebg'),
    outlineIcon: image('feedSolid/preparation_pureeoutline'),
  },
  STEAM: {
    label: 'Steamed',
    colorKey: 'dustyRose',
    baseIcon: image('feedSolid/preparation_steambase'),
    bgIcon: image('feedSolid/preparation_steambg'),
    outlineIcon: image('feedSolid/preparation_steamoutline'),
  },
  BOIL: {
    label: 'Boiled',
    colorKey: 'softBlue',
    baseIcon: image('feedSolid/preparation_boilbase'),
    bgIcon: image('feedSolid/preparation_boilbg'),
    outlineIcon: image('feedSolid/preparation_boiloutline'),
  },
})
