/** The catalogue of stored records: one item a track type, which reads and writes its records. */
import { Enum, type EnumOf } from '~/util/enum'
import { allTrackTypeKeyz } from './keyz'
import { type TrackTypeItem, toTrackTypeBase } from './trackTypeBase'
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

export const TrackType: EnumOf<TrackTypeItem> = Enum.of(allTrackTypeKeyz, (ItemBase) => {
  const base = toTrackTypeBase(ItemBase)
  const classes = [
    toAlbumTrackTypeItem(base),
    toDiaperTrackTypeItem(base),
    toFeedBottleTrackTypeItem(base),
    toFeedBreastTrackTypeItem(base),
    toFeedSolidTrackTypeItem(base),
    toFeedComboTrackTypeItem(base),
    toGrowTrackTypeItem(base),
    toGrowMilestoneTrackTypeItem(base),
    toMedicalMedicineTrackTypeItem(base),
    toMedicalVaccineTrackTypeItem(base),
    toParentDrinkTrackTypeItem(base),
    toParentFeedTrackTypeItem(base),
    toParentMedicalTrackTypeItem(base),
    toParentMoodTrackTypeItem(base),
    toParentNoteTrackTypeItem(base),
    toParentRoutineTrackTypeItem(base),
    toParentSleepTrackTypeItem(base),
    toPumpTrackTypeItem(base),
    toRoutineTrackTypeItem(base),
    toSleepTrackTypeItem(base),
    toPregnancyAppointmentTrackTypeItem(base),
    toPregnancyHealthTrackTypeItem(base),
    toPregnancyMedicinesTrackTypeItem(base),
    toPregnancySymptomsTrackTypeItem(base),
    toPregnancyMoodTrackTypeItem(base),
    toPregnancyNoteTrackTypeItem(base),
  ]
  for (const TypeItem of classes) new TypeItem()
})
