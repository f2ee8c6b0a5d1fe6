/** The catalogue of track types: one item a kind of record, which knows how it looks, counts, runs and is checked. */
import { allTrackTypeKeyz } from '~/commons/keyz'
import type { TrackTypeKey } from '~/commons/types'
import { Enum, type EnumOf } from '~/util/enum'
import { type TrackTypeBase, type TrackTypeItem, toTrackTypeBase } from './trackTypeBase'
import { toAlbumTrackTypeItem } from './type/album'
import { toDiaperTrackTypeItem } from './type/diaper'
import { toFeedBottleTrackTypeItem } from './type/feedBottle'
import { toFeedBreastTrackTypeItem } from './type/feedBreast'
import { toFeedComboTrackTypeItem } from './type/feedCombo'
import { toFeedSolidTrackTypeItem } from './type/feedSolid'
import { toGrowTrackTypeItem } from './type/grow'
import { toGrowMilestoneTrackTypeItem } from './type/growMilestone'
import { toMedicalMedicineTrackTypeItem } from './type/medicalMedicine'
import { toMedicalVaccineTrackTypeItem } from './type/medicalVaccine'
import { toParentDrinkTrackTypeItem } from './type/parentDrink'
import { toParentFeedTrackTypeItem } from './type/parentFeed'
import { toParentMedicalTrackTypeItem } from './type/parentMedical'
import { toParentMoodTrackTypeItem } from './type/parentMood'
import { toParentNoteTrackTypeItem } from './type/parentNote'
import { toParentRoutineTrackTypeItem } from './type/parentRoutine'
import { toParentSleepTrackTypeItem } from './type/parentSleep'
import { toPregnancyAppointmentTrackTypeItem } from './type/pregnancyAppointment'
import { toPregnancyHealthTrackTypeItem } from './type/pregnancyHealth'
import { toPregnancyMedicinesTrackTypeItem } from './type/pregnancyMedicines'
import { toPregnancyMoodTrackTypeItem } from './type/pregnancyMood'
import { toPregnancyNoteTrackTypeItem } from './type/pregnancyNote'
import { toPregnancySymptomsTrackTypeItem } from './type/pregnancySymptoms'
import { toPumpTrackTypeItem } from './type/pump'
import { toRoutineTrackTypeItem } from './type/routine'
import { toSleepTrackTypeItem } from './type/sleep'

/**
 * Each builder takes the common base class and returns a class whose constructor needs no
 * arguments, so an item's key comes from its class and not from the property name here.
 * `satisfies` checks that every `TrackTypeKey` has a row, yet keeps the exact type of each
 * builder; an annotation would widen them all to `TrackTypeItem`, and the types below could no
 * longer tell them apart.
 */
const builderz = {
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
} satisfies { [K in TrackTypeKey]: (base: TrackTypeBase) => new () => TrackTypeItem }

/**
 * The class of each type, so that `TrackType.byKey.GROW.toPercentile` is known. One without a builder counts as a plain
 * type: the compiler then names the table above, and not every place that asks for a type.
 */
type TrackTypes = {
  /**
   * Goes from builder to class to instance: for GROW, `ReturnType` gives the class that
   * `toGrowTrackTypeItem` returns, and `InstanceType` its item. That is how `GrowGroupItem` can
   * read `GROW.fieldInfoz` without a cast.
   */
  readonly [K in TrackTypeKey]: K extends keyof typeof builderz
    ? InstanceType<ReturnType<(typeof builderz)[K]>>
    : TrackTypeItem
}

/**
 * Both members are taken out of `EnumOf` before they are declared anew, so the narrower types here
 * needn't be compatible with the general ones.
 */
interface TrackTypeCatalogue extends Omit<EnumOf<TrackTypeItem>, 'allKeyz' | 'byKey'> {
  /**
   * Typed as known keys rather than strings, so that an element used on `byKey` gives an item and
   * not a possible undefined.
   */
  readonly allKeyz: readonly TrackTypeKey[]
  /** For a key that may be any type's, write `const type: TrackTypeItem = TrackType.byKey[key]`. */
  readonly byKey: TrackTypes & { readonly [key: string]: TrackTypeItem | undefined }
}

/**
 * The items are made inside the callback, from the `ItemBase` that `Enum.of` hands in. The cast
 * adds what the compiler can't work out from the loop: which class stands behind which key.
 */
export const TrackType = Enum.of<TrackTypeItem>(allTrackTypeKeyz, (ItemBase) => {
  // Made once and before the loop, so that all builders extend the same class.
  const base = toTrackTypeBase(ItemBase)
  // `build(base)` gives the class and the outer `new` makes its one item. The parentheses matter:
  // without them, `new` would apply to `build` itself. The instance isn't kept here, so
  // constructing it has to be enough to enter it in the enumeration.
  for (const build of Object.values(builderz)) new (build(base))()
}) as TrackTypeCatalogue

/**
 * Lets a module that uses the catalogue name the general item type from the same import, as the
 * annotation advised for `byKey` needs. It is a type only and leaves nothing at run time.
 */
export type { TrackTypeItem }
