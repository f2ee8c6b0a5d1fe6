/** One entry of every kind: how it is entered, what its card then shows, and what is stored. */
import { expect } from 'vitest'
import type { TrackTypeKey } from '../src/commons/types'
import type { Editor } from './editor'

/**
 * The key is not written in the entries themselves; listOf takes it from the property name under
 * which each one stands.
 */
export interface Kind extends Entered {
  key: TrackTypeKey
}
/**
 * The contract between a kind and the tests: fill gets an editor that is already open and leaves
 * saving to the caller, while the other members say what has to follow from it.
 */
interface Entered {
  title: string
  fill(editor: Editor): Promise<void>
  /** The names under which that is counted. */
  clicks: string[]
  /**
   * Text or pattern by which the entry is found on its card. Patterns are used where a space may
   * be non-breaking or a date varies.
   */
  shows: string | RegExp
  /**
   * Only a part of the record: it is matched as a subset, so properties left out here are not
   * checked. Arrays inside it must still agree in length.
   */
  stored: object
  /** Where its card leads to the history and not to the editor: what is pressed there. */
  listed?: string
}

/**
 * Shared because the same sentence serves as the checkbox to tick, the row to open, the text in
 * the editor and the stored name.
 */
export const MILESTONE = 'Settles when you speak softly or pick them up'

/**
 * Used for the baby and for the parent, which differ only in their click names. The pattern
 * accepts any type ending in SLEEP, and a numeric endDt shows that the sleep is finished and not
 * running.
 */
const sleep: Omit<Entered, 'clicks'> = {
  title: 'Sleep',
  fill: (editor) => editor.typeDigits('duration!minutes', '42'),
  shows: '42m',
  stored: { type: expect.stringMatching(/SLEEP$/), endDt: expect.any(Number) },
}

/**
 * The Record type demands an entry for each key of K, so a kind without one fails the type check.
 * Object.entries keeps the order in which the entries are written, and the tests expect the
 * records to arrive in that order. It also widens the keys to string, hence the cast.
 */
const listOf = <K extends TrackTypeKey>(kinds: Record<K, Entered>): Kind[] =>
  Object.entries<Entered>(kinds).map(([key, kind]) => ({ key: key as K, ...kind }))

type ParentKey = Extract<TrackTypeKey, `PARENT_${string}`>
/**
 * Whatever is neither a parent's nor a pregnancy's key counts as a baby's. A new key without such
 * a prefix therefore calls for an entry in the list below.
 */
type BabyKey = Exclude<TrackTypeKey, ParentKey | `PREGNANCY_${string}`>

export const babyKinds = listOf<BabyKey>({
  'FEED.BREAST': {
    title: 'Breastfeed',
    // Durations are stored in milliseconds: 53 minutes are 53 * 60,000 = 3,180,000. With only the
    // right side entered, that side is both the first and the last.
    fill: (editor) => editor.typeDigits('breastRightDuration!minutes', '53'),
    clicks: ['edit_timer_feedBreast', 'done_keyboard'],
    shows: '53m',
    stored: { breastRightDuration: 53 * 60_000, breastBeginSide: 'RIGHT', breastEndSide: 'RIGHT.nonTimer' },
  },
  'FEED.BOTTLE': {
    title: 'Bottle Feed',
    // The amount is typed before the type is chosen and has to survive that choice. Fluid ounces
    // are stored in tenths, so 6 becomes 60.
    async fill(editor) {
      await editor.type('bottleVolume', '6')
      await editor.toggle('formula')
      // A bottle has a single brand, so the list closes once a name is picked. Kinds that hold
      // several names, such as foods, are filled without this option.
      await editor.pickName(/^Formula Brand/, 'Grandmother’s Own Goat Milk Formula, Stage 2', { closes: true })
    },
    clicks: ['volume_feedBottle', 'formula_bottle', 'formulaName_feedBottle', 'add_formulaName_feedBottle'],
    shows: /6\sfl\soz/,
    stored: { bottleTypeFormula: true, bottleVolume: 60, formulaName: 'Grandmother’s Own Goat Milk Formula, Stage 2' },
  },
  'FEED.COMBO': {
    title: 'Combo Feed',
    // Covers both halves of one feed: first the breast, then the bottle with two types that each
    // have their own amount and unit.
    async fill(editor) {
      await editor.typeDigits('breastLeftDuration!minutes', '47')
      await editor.sheet.getByRole('radio', { name: 'Bottle Feed' }).click()
      await editor.toggle('breast milk')
      await editor.toggle('formula')
      await editor.type('bottleBreastMilkVolume', '2')
      await editor.type('bottleFormulaVolume', '60')
      // Applies to the formula field, which was typed in last; the breast milk stays at 2 fl oz.
      await editor.chooseUnit('mL')
      // The total mixes units: 2 fl oz are about 59 mL, and with 60 mL that makes 119 mL. It is
      // stored in tenths of a fluid ounce, about 4.03 fl oz, hence the 40 below.
      await editor.sheet.getByText(/^\(119\smL\)$/).waitFor()
    },
    clicks: [
      'edit_timer_feedBreast',
      'done_keyboard',
      'breastMilk_bottle',
      'formula_bottle',
      'volumeBreastMilk_feedBottle',
      'volumeFormula_feedBottle',
      'unit_keyboard',
    ],
    shows: '47m',
    stored: {
      comboType: 'bottle_feed',
      breastLeftDuration: 47 * 60_000,
      bottleFormulaVolumeUnit: 'ML',
      bottleVolume: 40,
    },
  },
  'FEED.SOLID': {
    title: 'Solids',
    async fill(editor) {
      await editor.toggle('Lunch')
      await editor.pickName(/^Food/, 'Butternut Squash')
      // Each plain JavaScript object inherits a property of this name. A lookup that takes
      // inherited properties for known foods would trip over it, so it has to pass like any other
      // name.
      await editor.pickName(/^Food/, 'constructor')
      await editor.sheet.getByRole('button', { name: /^constructor/ }).click()
      // The choices belong to the food opened just before. The first food stays without details,
      // and two preparations can be on together, shown as "Raw/Steamed".
      for (const choice of ['Vegetable', 'A Little', 'Raw', 'Steamed']) await editor.toggle(choice)
    },
    clicks: [
      'mealType_feedSolid',
      'food_feedSolid',
      'selectItem_foodz_feedSolid',
      'add_foodz_feedSolid',
      'FOOD_CATEGORY_foodItem_feedSolid',
      'AMOUNT_foodItem_feedSolid',
      'PREPARATION_foodItem_feedSolid',
    ],
    shows: 'A Little, Raw/Steamed',
    stored: {
      mealType: 'LUNCH',
      foodDetail2z: [{ key: 'Butternut Squash' }, { key: 'constructor', foodCategory: 'VEGETABLE', amount: 'LITTLE' }],
    },
  },
  PUMP: {
    title: 'Pump',
    // The card shows the sum of both sides, 2 + 1.5 = 3.5 fl oz, while the record keeps them apart
    // in tenths, as 20 and 15.
    async fill(editor) {
      await editor.typeDigits('breastLeftDuration!minutes', '12')
      await editor.type('breastLeftVolume', '2')
      await editor.type('breastRightVolume', '1.5')
    },
    clicks: ['edit_timer_pump', 'done_keyboard', 'volumeLeft_pump', 'volumeRight_pump'],
    shows: /3\.5\sfl\soz/,
    stored: { breastLeftDuration: 720_000, breastLeftVolume: 20, breastRightVolume: 15 },
  },
  DIAPER: {
    title: 'Diaper',
    // The two toggles are independent; the word "Mix" on the card comes from both being on.
    async fill(editor) {
      await editor.toggle('wet')
      await editor.toggle('dirty')
    },
    clicks: ['pee_diaper', 'poop_diaper'],
    shows: 'Mix',
    stored: { diaperTypePee: true, diaperTypePoop: true },
  },
  SLEEP: { ...sleep, clicks: ['edit_timer_sleep', 'done_keyboard'] },
  ROUTINE: {
    title: 'Routine',
    // A name offered by the list is counted as selectItem, whereas one that has to be added, like
    // "Yoga" for the parent, is counted as add.
    fill: (editor) => editor.pickName(/^Routine/, 'Walk/Outdoor time', { closes: true }),
    clicks: ['routineName_routine', 'selectItem_routineName_routine'],
    shows: 'Walk/Outdoor time',
    stored: { routineName: 'Walk/Outdoor time' },
  },
  ALBUM: {
    title: 'Baby First',
    fill: (editor) => editor.type('albumName', 'First giggle'),
    clicks: ['albumName_album'],
    shows: 'First giggle',
    stored: { albumName: 'First giggle' },
  },
  GROW: {
    listed: 'Edit',
    title: 'Growth',
    // Pounds and ounces are two fields of one weight. Tab leads from the first to the second, so
    // the 8 is typed without opening anything.
    async fill(editor) {
      await editor.type('weight', '7')
      await editor.phone.page.keyboard.press('Tab')
      await editor.phone.page.keyboard.type('8')
      await editor.type('headSize', '14.25')
    },
    clicks: ['weight_grow', 'headSize_grow'],
    shows: /7\slb\s8\soz/,
    stored: { weightUnit: 'LB', headSizeUnit: 'IN' },
  },
  'GROW.MILESTONE': {
    listed: MILESTONE,
    title: 'Milestone',
    // Nothing is left to enter: the milestone was ticked before the editor opened, so this only
    // waits until its text is there. That is also why no clicks are expected.
    fill: (editor) => editor.sheet.getByText(MILESTONE).waitFor(),
    clicks: [],
    shows: /Milestones.*\d{4}/,
    stored: { milestoneName: MILESTONE },
  },
  'MEDICAL.MEDICINE': {
    listed: 'Amoxicillin',
    title: 'Medical',
    // The dose field carries the full name of the medicine in its id, so the name is kept in one
    // constant. Unlike bottle amounts, the dose is stored as the text that was typed.
    async fill(editor) {
      const name = 'Amoxicillin and Clavulanate Potassium Suspension'
      await editor.type('temperature', '100.4')
      await editor.pickName(/^Medication/, name)
      await editor.type(`medicinez_${name}`, '2.5')
      await editor.chooseUnit('mL')
    },
    clicks: [
      'temperature_medicalMedicine',
      'medicine_medicalMedicine',
      'add_medicinez_medicalMedicine',
      'medicineDose_medicalMedicine',
      'unit_keyboard',
    ],
    shows: 'Amoxicillin',
    stored: { temperatureUnit: 'F', medicinez: [{ dose: '2.5', doseUnit: 'ML' }] },
  },
  'MEDICAL.VACCINE': {
    listed: 'HepB',
    title: 'Vaccine',
    // One vaccine is added and removed again, which asks for confirmation. Waiting until its
    // button has gone keeps Save from coming too early, and the stored array must then hold HepB
    // alone.
    async fill(editor) {
      await editor.pickName(/^Vaccines/, 'HepB')
      await editor.pickName(/^Vaccines/, 'MMR')
      await editor.press('Remove MMR')
      await editor.phone.answer('Remove')
      await editor.button('Remove MMR').waitFor({ state: 'detached' })
    },
    clicks: ['vaccinez_medicalVaccine', 'selectItem_vaccinez_medicalVaccine'],
    shows: /Vaccine.*\d{4}/,
    stored: { vaccine2z: [{ key: 'HepB' }] },
  },
})

export const parentKinds = listOf<ParentKey>({
  PARENT_DRINK: {
    title: 'Hydration',
    // The amount is stored as text, '2' and not 20, and the card puts the unit in the plural.
    async fill(editor) {
      await editor.type('drinkVolume', '2')
      await editor.chooseUnit('glass')
    },
    clicks: ['volume_parentDrink', 'unit_keyboard'],
    shows: /2\sglasses/,
    stored: { drinkVolume: '2', drinkVolumeUnit: 'GLASS' },
  },
  PARENT_FEED: {
    title: 'Nutrition',
    async fill(editor) {
      await editor.toggle('Snack')
      await editor.pickName(/^Food/, 'Porridge')
      // Opens the details of the food; its category and its note are stored with that food and not
      // with the meal.
      await editor.sheet.getByRole('button', { name: /^Porridge/ }).click()
      await editor.toggle('Grain')
      await editor.type('Porridge_note', 'with honey')
    },
    clicks: [
      'mealType_parentFeed',
      'food_parentFeed',
      'add_foodz_parentFeed',
      'FOOD_CATEGORY_foodItem_parentFeed',
      'note_foodItem_parentFeed',
    ],
    shows: 'with honey',
    stored: { mealType: 'SNACK', foodz: [{ key: 'Porridge', foodCategory: 'GRAIN', note: 'with honey' }] },
  },
  PARENT_MEDICAL: {
    title: 'Health',
    async fill(editor) {
      await editor.pickName(/^Symptoms/, 'Headache')
      await editor.pickName(/^Medication/, 'Stool Softener')
    },
    clicks: [
      'symptom_parentMedical',
      'selectItem_symptomz_parentMedical',
      'medicine_parentMedical',
      'selectItem_medicinez_parentMedical',
    ],
    shows: 'Headache',
    stored: { symptomz: [{ key: 'Headache' }], medicinez: [{ key: 'Stool Softener' }] },
  },
  PARENT_MOOD: {
    title: 'Mood',
    async fill(editor) {
      // Moods add up, but strengths replace one another: Severe takes the place of Mild and is
      // stored as HIGH. The moods are tapped in one order and stored in another, so the order of
      // tapping must not show.
      for (const choice of ['Overwhelmed', 'Happy', 'Mild', 'Severe']) await editor.toggle(choice)
    },
    clicks: ['moodType_parentMood', 'moodStrength_parentMood'],
    shows: 'Happy, Overwhelmed',
    stored: { moodType: 'HAPPY OVERWHELMED', moodStrength: 'HIGH' },
  },
  PARENT_NOTE: {
    listed: 'A quiet morning',
    title: 'Journal',
    // The note is the entry itself here. Where the tests later add a note to every kind, this one
    // already has text that must be kept.
    fill: (editor) => editor.type('note', 'A quiet morning'),
    clicks: ['note_parentNote'],
    shows: 'A quiet morning',
    stored: { note: 'A quiet morning' },
  },
  PARENT_ROUTINE: {
    title: 'Routine',
    fill: (editor) => editor.pickName(/^Routine/, 'Yoga', { closes: true }),
    clicks: ['routineName_parentRoutine', 'add_routineName_parentRoutine'],
    shows: 'Yoga',
    stored: { routineName: 'Yoga' },
  },
  PARENT_SLEEP: { ...sleep, clicks: ['edit_timer_parentSleep', 'done_keyboard'] },
})
