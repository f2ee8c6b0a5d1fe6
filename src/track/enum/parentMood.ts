import { ParentMoodStrength as StoredStrength, ParentMoodType as StoredType } from '~/commons/type/parent'
import { image } from '~/static'
import { assertSameKeyz, iconEnum } from './iconEnum'
import { pictureEnum } from './pictureEnum'

export const ParentMoodType = iconEnum({
  HAPPY: {
    label: 'Happy',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_happybase'),
    bgIcon: image('parentMood/parentmood_happybg'),
    outlineIcon: image('parentMood/parentmood_happyoutline'),
  },
  OKAY: {
    label: 'Okay',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_okaybase'),
    bgIcon: image('parentMood/parentmood_okaybg'),
    outlineIcon: image('parentMood/parentmood_okayoutline'),
  },
  INDIFFERENT: {
    label: 'Indifferent',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_indifferentbase'),
    bgIcon: image('parentMood/parentmood_indifferentbg'),
    outlineIcon: image('parentMood/parentmood_indifferentoutline'),
  },
  SAD: {
    label: 'Sad',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_sadbase'),
    bgIcon: image('parentMood/parentmood_sadbg'),
    outlineIcon: image('parentMood/parentmood_sadoutline'),
  },
  ANGRY: {
    label: 'Angry',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_angrybase'),
    bgIcon: image('parentMood/parentmood_angrybg'),
    outlineIcon: image('parentMood/parentmood_angryoutline'),
  },
  CRY: {
    label: 'Weepy',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_crybase'),
    bgIcon: image('parentMood/parentmood_crybg'),
    outlineIcon: image('parentMood/parentmood_cryoutline'),
  },
  OVERWHELMED: {
    label: 'Overwhelmed',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_overwhelmedbase'),
    bgIcon: image('parentMood/parentmood_overwhelmedbg'),
    outlineIcon: image('parentMood/parentmood_overwhelmedoutline'),
  },
  ANXIOUS: {
    label: 'Anxious',
    colorKey: 'softGreen',
    baseIcon: image('parentMood/parentmood_anxiousbase'),
    bgIcon: image('parentMood/parentmood_anxiousbg'),
    outlineIcon: image('parentMood/parentmood_anxiousoutline'),
  },
})

export const ParentMoodStrength = pictureEnum({
  LOW: {
    label: 'Mild',
    colorKey: 'softGreen70',
    imageSource: image('parentMood/strength_low'),
    imageStyle: { height: 38, width: 41 },
  },
  MEDIUM: {
    label: 'Moderate',
    colorKey: 'softGreen',
    imageSource: image('parentMood/strength_medium'),
    imageStyle: { height: 39, width: 40 },
  },
  HIGH: {
    label: 'Severe',
    colorKey: 'forestGreen',
    imageSource: image('parentMood/strength_high'),
    imageStyle: { height: 41, width: 40 },
  },
})

assertSameKeyz(ParentMoodType, StoredType, 'ParentMoodType')
assertSameKeyz(ParentMoodStrength, StoredStrength, 'ParentMoodStrength')
