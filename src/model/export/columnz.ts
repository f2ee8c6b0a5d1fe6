/** What each kind of record writes into the table, column by column. */
import type { ByName, Dose, FoodDetail, Track, TrackTypeKey } from '~/commons/types'
import { sortBy } from '~/util/list'
import { isAbsent } from '~/util/maybe'
import { datetimeInZone } from './dateText'

export type Cell = string | number | boolean | null | undefined
/**
 * The name is the short one, such as "Left Volume"; `toTrackRow` puts the label of the record's
 * type in front.
 */
export type Column = readonly [name: string, value: Cell]

/**
 * Decimals and unit keys both become plain text. An absent value stays undefined, so that the cell
 * is empty and doesn't read "undefined".
 */
const text = (value: unknown): Cell => (isAbsent(value) ? undefined : String(value))
const lines = (names: readonly string[]) => names.join('\n')
/**
 * Sorted, so that the same choices give the same text in whatever order they were made: SAD and
 * HAPPY become "HAPPY SAD". A missing set gives an empty text.
 */
const keySet = (keyz: ReadonlySet<string> | undefined) => [...(keyz ?? [])].sort().join(' ')
/**
 * Lists the names whose value is truthy, in alphabetical order and not in the order written here:
 * Wet and Dirty give "Dirty Wet".
 */
const flags = (pairs: Record<string, unknown>) => keySet(new Set(Object.keys(pairs).filter((name) => pairs[name])))
/**
 * Only the keys count, one to a line in the order of the map; what they point to is ignored.
 */
const names = (map: ByName<unknown> | undefined) => lines(Object.keys(map ?? {}))

/**
 * Zero stays 0 and is not taken for a missing value, so a side that wasn't used shows "0". 299,600
 * ms round to 300.
 */
const seconds = (ms: number | null | undefined): Cell => (isAbsent(ms) ? undefined : Math.round(ms / 1000))

/**
 * Gives both columns even when there is no value, so that the number and its unit stay in cells of
 * their own.
 */
const amount = (name: string, value: unknown, unitKey: unknown): Column[] => [
  [name, text(value)],
  [`${name} Unit`, text(unitKey)],
]

/**
 * One medicine to a line: a dose of 2.5 with the unit ML gives "Motrin, 2.5 (ML)". Without a dose
 * only the name is written, even if there is a unit.
 */
const medicinez = (map: ByName<Dose | undefined> | undefined) =>
  lines(
    Object.entries(map ?? {}).map(([key, medicine]) => {
      const { dose, doseUnitKey } = medicine ?? {}
      if (isAbsent(dose)) return key
      return `${key}, ${dose}${doseUnitKey ? ` (${doseUnitKey})` : ''}`
    }),
  )

/**
 * Each food takes one line of the cell, so line breaks within a note become a single space. Sets
 * and lists are joined by commas.
 */
const detailText = (value: unknown) =>
  value instanceof Set || Array.isArray(value) ? [...value].join(',') : String(value).replace(/\s*[\r\n]+\s*/g, ' ')
/**
 * Drops what was left blank, but keeps false and 0, which are answers.
 */
const hasValue = (value: unknown) =>
  value !== null &&
  value !== undefined &&
  value !== '' &&
  !(value instanceof Set && value.size === 0) &&
  !(Array.isArray(value) && value.length === 0)

/**
 * A food whose detail is just `true`, or has no filled field, gives its name alone. Otherwise the
 * fields follow, as in "Apple: allergy=true; note=red cheeks".
 */
const foodz = (map: ByName<FoodDetail | true | undefined> | undefined) =>
  lines(
    Object.entries(map ?? {}).map(([key, detail]) => {
      const given = typeof detail === 'object' ? Object.entries(detail).filter(([, value]) => hasValue(value)) : []
      // False sorts before true, so the note comes last and the other fields go by name.
      const details = sortBy(given, ([name]) => [name === 'note', name]).map(
        ([name, value]) => `${name}=${detailText(value)}`,
      )
      return details.length > 0 ? `${key}: ${details.join('; ')}` : key
    }),
  )

/**
 * The duration needs both ends and is empty while one is missing. From 10:00 to 11:30 it is 5400
 * seconds, whereas the epoch column holds milliseconds. The end is written on the clocks of the
 * record's own zone.
 */
const span = ({ beginDt, endDt, tz }: Track): Column[] => [
  ['Duration (Seconds)', beginDt && endDt ? seconds(endDt.getTime() - beginDt.getTime()) : undefined],
  ['End Date/time', datetimeInZone(endDt, tz)],
  ['End Date/time (Epoch)', endDt?.getTime()],
]

/**
 * Both durations are stored in milliseconds: 300,000 gives 300. A combo feed uses these columns
 * too, followed by those of `bottle`.
 */
const breast = (track: Track): Column[] => [
  ['Begin Side', track.breastBeginSide],
  ['End Side', track.breastEndSide],
  ['Left Duration (Seconds)', seconds(track.breastLeftDuration)],
  ['Right Duration (Seconds)', seconds(track.breastRightDuration)],
]
/**
 * A bottle with both kinds has the type "Breast Milk Formula". Each of the three volumes is read
 * from its own field; none is added up here.
 */
const bottle = (track: Track): Column[] => [
  ['Type', flags({ 'Breast Milk': track.bottleTypeBreastMilk, Formula: track.bottleTypeFormula })],
  ...amount('Breast Milk Volume', track.bottleBreastMilkVolume, track.bottleBreastMilkVolumeUnitKey),
  ['Formula Name', track.formulaName],
  ...amount('Formula Volume', track.bottleFormulaVolume, track.bottleFormulaVolumeUnitKey),
  ...amount('Volume', track.bottleVolume, track.bottleVolumeUnitKey),
]
const meal = (track: Track): Column[] => [
  ['Food', foodz(track.foodz)],
  ['Meal', track.mealTypeKey],
]
const mood = (track: Track): Column[] => [
  ['Mood', keySet(track.moodTypeKeyz)],
  ['Strength', keySet(track.moodStrengthKeyz)],
]
const temperature = (track: Track): Column[] => amount('Temperature', track.temperature, track.temperatureUnitKey)
const routine = (track: Track): Column[] => [['Routine', track.routineName]]

/**
 * The label fills the Type cell and stands in brackets before each column name, as in "[Pump] Left
 * Volume", so changing it renames columns of the table. The type of `typez` demands an entry for
 * every kind but the appointment; a new kind without one doesn't compile.
 */
interface TypeColumnz {
  label: string
  columnz(track: Track): Column[]
}
/**
 * For journals: their text is the note, which `toTrackRow` writes for every kind.
 */
const nothing = () => []

/** Appointments are left out of the export. */
export const typez: { readonly [K in Exclude<TrackTypeKey, 'PREGNANCY_APPOINTMENT'>]: TypeColumnz } = {
  ALBUM: { label: 'Baby First', columnz: ({ albumName }) => [['Baby First', albumName]] },
  DIAPER: {
    label: 'Diaper',
    // The rash is stored beside the types, but is written under Detail together with the blowout.
    columnz: (track) => [
      ['Type', flags({ Dirty: track.diaperTypePoop, Dry: track.diaperTypeDry, Wet: track.diaperTypePee })],
      ['Detail', flags({ Blowout: track.poopBlowout, Rash: track.diaperTypeRash })],
      ['Dirty Color', keySet(track.poopColorKeyz)],
      ['Dirty Texture', keySet(track.poopTextureKeyz)],
    ],
  },
  'FEED.BOTTLE': { label: 'Bottle Feed', columnz: bottle },
  'FEED.BREAST': { label: 'Breastfeed', columnz: breast },
  'FEED.COMBO': { label: 'Combo Feed', columnz: (track) => [...breast(track), ...bottle(track)] },
  'FEED.SOLID': { label: 'Solid Feed', columnz: meal },
  GROW: {
    label: 'Growth',
    columnz: (track) => [
      ...amount('Head Size', track.headSize, track.headSizeUnitKey),
      ...amount('Height', track.height, track.heightUnitKey),
      ...amount('Weight', track.weight, track.weightUnitKey),
    ],
  },
  'GROW.MILESTONE': { label: 'Milestone', columnz: ({ milestoneName }) => [['Milestone', milestoneName]] },
  'MEDICAL.MEDICINE': {
    label: 'Medical',
    // Medicines and a temperature can stand in one record. With only a temperature, the Medication
    // cell is empty.
    columnz: (track) => [['Medication', medicinez(track.medicinez)], ...temperature(track)],
  },
  'MEDICAL.VACCINE': { label: 'Vaccine', columnz: ({ vaccinez }) => [['Vaccine', names(vaccinez)]] },
  PUMP: {
    label: 'Pump',
    // The total comes from its own field and is not the sum of left and right, which may be empty.
    columnz: (track) => [
      ...span(track),
      ...amount('Left Volume', track.breastLeftVolume, track.breastLeftVolumeUnitKey),
      ...amount('Right Volume', track.breastRightVolume, track.breastRightVolumeUnitKey),
      ...amount('Total Volume', track.breastBothVolume, track.breastBothVolumeUnitKey),
    ],
  },
  ROUTINE: { label: 'Routine', columnz: routine },
  SLEEP: { label: 'Sleep', columnz: span },
  PARENT_DRINK: {
    label: 'Postpartum Hydration',
    columnz: (track) => amount('Volume', track.drinkVolume, track.drinkVolumeUnitKey),
  },
  PARENT_FEED: { label: 'Postpartum Diet', columnz: meal },
  PARENT_MEDICAL: {
    label: 'Postpartum Health',
    columnz: (track) => [
      ['Medicine', medicinez(track.medicinez)],
      ['Symptom', names(track.symptomz)],
      ...temperature(track),
    ],
  },
  PARENT_MOOD: { label: 'Postpartum Mood', columnz: mood },
  PARENT_NOTE: { label: 'Postpartum Journal', columnz: nothing },
  PARENT_ROUTINE: { label: 'Postpartum Routine', columnz: routine },
  PARENT_SLEEP: { label: 'Postpartum Sleep', columnz: span },
  PREGNANCY_HEALTH: {
    label: 'Pregnancy Health',
    columnz: (track) => [
      ...amount('Weight', track.weight, track.weightUnitKey),
      ...temperature(track),
      ...amount('Glucose', track.glucose, track.glucoseUnitKey),
      ...amount('Systolic Blood Pressure', track.systolic, track.systolicUnitKey),
      ...amount('Diastolic Blood Pressure', track.diastolic, track.diastolicUnitKey),
    ],
  },
  PREGNANCY_MEDICINES: {
    label: 'Pregnancy Medicines',
    // Renamed, because the field would hide the function of the same name that the body calls.
    columnz: ({ medicinez: taken }) => [['Medicine', medicinez(taken)]],
  },
  PREGNANCY_SYMPTOMS: { label: 'Pregnancy Symptoms', columnz: ({ symptomz }) => [['Symptom', names(symptomz)]] },
  PREGNANCY_MOOD: { label: 'Pregnancy Mood', columnz: mood },
  PREGNANCY_NOTE: { label: 'Pregnancy Journal', columnz: nothing },
}
