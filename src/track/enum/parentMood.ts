/*
 * Defines how a parent's moods and their strengths are shown. A mood has a three-layer icon from
 * `iconEnum`, a strength a single picture of its own size from `pictureEnum`. Both sets are
 * checked against the stored keys on loading.
 */
import { ParentMoodStrength as StoredStrength, ParentMoodType as StoredType } from '~/commons/type/parent'
import { image, layers } from '~/static'
import { assertSameKeyz, iconEnum } from './iconEnum'
import { pictureEnum } from './pictureEnum'

/**
 * Label and key may differ, as with CRY, which is shown as 'Weepy'; only the key has to agree with
 * the stored one.
 */
export const ParentMoodType = iconEnum({
  HAPPY: { label: 'Happy', colorKey: 'softGreen', ...layers('parentMood/parentmood_happy') },
  OKAY: { label: 'Okay', colorKey: 'softGreen', ...layers('parentMood/parentmood_okay') },
  INDIFFERENT: { label: 'Indifferent', colorKey: 'softGreen', ...layers('parentMood/parentmood_indifferent') },
  SAD: { label: 'Sad', colorKey: 'softGreen', ...layers('parentMood/parentmood_sad') },
  ANGRY: { label: 'Angry', colorKey: 'softGreen', ...layers('parentMood/parentmood_angry') },
  CRY: { label: 'Weepy', colorKey: 'softGreen', ...layers('parentMood/parentmood_cry') },
  OVERWHELMED: { label: 'Overwhelmed', colorKey: 'softGreen', ...layers('parentMood/parentmood_overwhelmed') },
  ANXIOUS: { label: 'Anxious', colorKey: 'softGreen', ...layers('parentMood/parentmood_anxious') },
})

/**
 * Unlike the moods, which share one colour, each strength has its own tint.
 */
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

// Order counts too: the same moods in another sequence would fail.
assertSameKeyz(ParentMoodType, StoredType, 'ParentMoodType')
assertSameKeyz(ParentMoodStrength, StoredStrength, 'ParentMoodStrength')
