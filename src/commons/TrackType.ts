/** The catalogue of stored records: one item a track type, which reads and writes its records. */
import { Enum, type EnumOf } from '~/util/enum'
import { allTrackTypeKeyz } from './keyz'
import { type TrackTypeBase, type TrackTypeItem, toTrackTypeBase } from './trackTypeBase'
import { toAlbumTrackTypeItem } from './type/album'
import { toDiaperTrackTypeItem } from './type/diaper'
import { toFeedBottleTrackTypeItem, toFeedBreastTrackTypeItem, toFeedComboTrackTypeItem } from './type/feed'
import { toFeedSolidTrackTypeItem } from './type/feedSolid'
import { toGrowMilestoneTrackTypeItem, toGrowTrackTypeItem } from './type/grow'
import { toMedicalMedicineTrackTypeItem, toMedicalVaccineTrackTypeItem } from './type/medical'
import {
  toParentDrinkTrackTypeItem,
  toParentFeedTrackTypeItem,
  toParentMedicalTrackTypeItem,
  toParentMoodTrackTypeItem,
  toParentNoteTrackTypeItem,
} from './type/parent'
import {
  toPregnancyAppointmentTrackTypeItem,
  toPregnancyHealthTrackTypeItem,
  toPregnancyMedicinesTrackTypeItem,
  toPregnancyMoodTrackTypeItem,
  toPregnancyNoteTrackTypeItem,
  toPregnancySymptomsTrackTypeItem,
} from './type/pregnancy'
import { toPumpTrackTypeItem } from './type/pump'
import { toParentRoutineTrackTypeItem, toRoutineTrackTypeItem } from './type/routine'
import { toParentSleepTrackTypeItem, toSleepTrackTypeItem } from './type/sleep'
import type { TrackTypeKey } from './types'

const builderz: { readonly [K in TrackTypeKey]: (base: TrackTypeBase) => new () => TrackTypeItem } = {
  'FEED.BREAST': toFeedBreastTrackTypeItem,
  'FEED.BOTTLE': toFeedBottleTrackTypeItem,
  'FEED.SOLID': toFeedSolidTrackTypeItem,
  'FEED.COMBO': toFeedComboTrackTypeItem,
  PUMP: toPumpTrackTypeItem,
  DIAPER: toDiaperTrackTypeItem,
  SLEEP: toSleepTrackTypeItem,
  ROUTINE: toRoutineTrackTypeItem,
  ALBUM: toAlbumTrackTypeItem,
  GROW: toGrowTrackTypeItem,
  'GROW.MILESTONE': toGrowMilestoneTrackTypeItem,
  'MEDICAL.MEDICINE': toMedicalMedicineTrackTypeItem,
  'MEDICAL.VACCINE': toMedicalVaccineTrackTypeItem,
  PARENT_DRINK: toParentDrinkTrackTypeItem,
  PARENT_FEED: toParentFeedTrackTypeItem,
  PARENT_MEDICAL: toParentMedicalTrackTypeItem,
  PARENT_MOOD: toParentMoodTrackTypeItem,
  PARENT_NOTE: toParentNoteTrackTypeItem,
  PARENT_ROUTINE: toParentRoutineTrackTypeItem,
  PARENT_SLEEP: toParentSleepTrackTypeItem,
  PREGNANCY_APPOINTMENT: toPregnancyAppointmentTrackTypeItem,
  PREGNANCY_HEALTH: toPregnancyHealthTrackTypeItem,
  PREGNANCY_MEDICINES: toPregnancyMedicinesTrackTypeItem,
  PREGNANCY_SYMPTOMS: toPregnancySymptomsTrackTypeItem,
  PREGNANCY_MOOD: toPregnancyMoodTrackTypeItem,
  PREGNANCY_NOTE: toPregnancyNoteTrackTypeItem,
}

export const TrackType: EnumOf<TrackTypeItem> = Enum.of(allTrackTypeKeyz, (ItemBase) => {
  const base = toTrackTypeBase(ItemBase)
  for (const build of Object.values(builderz)) new (build(base))()
})
