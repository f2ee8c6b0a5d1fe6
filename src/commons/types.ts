/** One activity record in its two forms: `Track`, which the app works with, and `TrackDbObj`, which is stored and sent. */
import type { Decimal } from '~/util/decimal'
import type { TrackGroupKey, TrackTypeKey } from './keyz'

export type { TrackGroupKey, TrackTypeKey }

/** The kinds of profile that records belong to. */
export type ChildTypeKey = 'CHILD' | 'PARENT' | 'PREGNANCY'
export type FeedTypeKey = 'BREAST' | 'BOTTLE' | 'SOLID' | 'COMBO'
export type Side = 'LEFT' | 'RIGHT'

/** Values by name. The names are typed by people, so make such a map with `dict()`, never with `{}`. */
export type ByName<T> = { [name: string]: T }

export interface Photo {
  uri?: string
  wh?: { width: number; height: number }
  /** Marks of a form whose photo is still on its way; a stored record has neither. */
  uploading?: boolean
  error?: boolean
  [other: string]: unknown
}

export interface FoodDetail {
  allergy?: true
  note?: string
  foodCategoryKey?: string
  amountKey?: string
  reactionKey?: string
  preparationKeyz?: ReadonlySet<string>
}

export interface Dose {
  dose?: Decimal
  /** A unit of the kind `dose`; a record of a newer app may hold one that this app doesn't know. */
  doseUnitKey?: string
}

/** What every record has. */
interface TrackCommon {
  key: string
  trackTypeKey: TrackTypeKey
  trackGroupKey: TrackGroupKey
  /** Of a kind that is dated by the day: the day's beginning on this device, wherever it was entered. */
  beginDt: Date
  /** Only there where the instant stored for such a day isn't its midnight in `tz`: older apps stored that of wherever it was picked. */
  storedBeginDt?: Date
  /** Absent for pumping, which belongs to the family. */
  childKey?: string
  createUserKey?: string
  note?: string
  photo?: Photo
  tz?: string
  userKey?: string
}

/** Fields that only some types have, each amount beside the key of its unit. */
interface TrackFields {
  endDt?: Date
  /** What a press on Stop has set: the end of a sleep, or the length of a side. Beside another value there, it says nothing (`stop.ts`). */
  stopped?: number
  albumName?: string

  diaperTypeDry?: boolean
  diaperTypePee?: boolean
  diaperTypePoop?: boolean
  diaperTypeRash?: boolean
  poopBlowout?: true
  poopColorKeyz?: ReadonlySet<string>
  poopTextureKeyz?: ReadonlySet<string>

  /** Total of a bottle without flags; one with flags holds its parts alone. */
  bottleVolume?: Decimal
  bottleVolumeUnitKey?: string
  bottleTypeBreastMilk?: boolean
  bottleBreastMilkVolume?: Decimal
  bottleBreastMilkVolumeUnitKey?: string
  bottleTypeFormula?: boolean
  bottleFormulaVolume?: Decimal
  bottleFormulaVolumeUnitKey?: string
  formulaName?: string

  breastBeginSide?: string
  /** A side, or the side and ".nonTimer" when its time was typed. */
  breastEndSide?: string
  /** Present while the side's timer runs: the begin of its current run. Pumping uses the left side's timer. */
  breastLeftBeginDt?: Date
  /** Milliseconds before the current run. */
  breastLeftDuration?: number
  breastRightBeginDt?: Date
  breastRightDuration?: number
  comboType?: string

  breastBoth?: boolean
  breastBothVolume?: Decimal
  breastBothVolumeUnitKey?: string
  breastLeftVolume?: Decimal
  breastLeftVolumeUnitKey?: string
  breastRightVolume?: Decimal
  breastRightVolumeUnitKey?: string

  /** `true` for a food without details, which only old records give. */
  foodz?: ByName<FoodDetail | true | undefined>
  mealTypeKey?: string

  weight?: Decimal
  weightUnitKey?: string
  height?: Decimal
  heightUnitKey?: string
  headSize?: Decimal
  headSizeUnitKey?: string
  milestoneName?: string

  medicinez?: ByName<Dose | undefined>
  symptomz?: ByName<{ note?: string } | undefined>
  vaccinez?: ByName<object | undefined>
  temperature?: Decimal
  temperatureUnitKey?: string
  glucose?: Decimal
  glucoseUnitKey?: string
  systolic?: Decimal
  systolicUnitKey?: string
  diastolic?: Decimal
  diastolicUnitKey?: string

  routineName?: string
  drinkVolume?: Decimal
  drinkVolumeUnitKey?: string
  moodTypeKeyz?: ReadonlySet<string>
  moodStrengthKeyz?: ReadonlySet<string>
  apptType?: string
}

/** A record as the app works with it. */
export interface Track extends TrackCommon, TrackFields {}

/** A record being edited: only its type is certain. */
export type TrackForm = Partial<Track> & Pick<Track, 'trackTypeKey'>

/**
 * A record as it is stored and sent: flat JSON. It may come from an old app or a broken one, so its fields are read
 * only through the codecs.
 */
export interface TrackDbObj {
  type?: string
  [field: string]: unknown
}
