import type { Track, TrackTypeKey } from '~/commons/types'
import { Decimal } from '~/util/decimal'

const ml = (name: string, value: number) => ({ [name]: Decimal(value), [`${name}UnitKey`]: 'ML' })
const medicinez = { Motrin: { dose: Decimal('2.5'), doseUnitKey: 'ML' }, 'Vitamin "D"': {} }
const bottle = {
  bottleTypeBreastMilk: true,
  bottleTypeFormula: true,
  formulaName: 'Own',
  ...ml('bottleBreastMilkVolume', 60),
  ...ml('bottleFormulaVolume', 30),
}
const sides = { breastBeginSide: 'LEFT', breastEndSide: 'RIGHT', breastLeftDuration: 300_400, breastRightDuration: 0 }
const endDt = new Date('2026-03-01T11:30:00Z')

/** One record of each kind, with all it can hold. */
export const kindz: { [K in TrackTypeKey]: Partial<Track> } = {
  'FEED.BREAST': sides,
  'FEED.BOTTLE': bottle,
  'FEED.SOLID': { foodz: { Apple: { allergy: true, note: 'red\n cheeks' }, Pear: {} }, mealTypeKey: 'LUNCH' },
  'FEED.COMBO': { ...sides, ...bottle },
  PUMP: { endDt, ...ml('breastLeftVolume', 60), ...ml('breastRightVolume', 50), ...ml('breastBothVolume', 110) },
  DIAPER: { diaperTypePee: true, diaperTypePoop: true, diaperTypeRash: true },
  SLEEP: {},
  ROUTINE: { routineName: 'Bath' },
  ALBUM: { albumName: 'First smile' },
  GROW: { weight: Decimal('5.2'), weightUnitKey: 'KG' },
  'GROW.MILESTONE': { milestoneName: 'Rolls over' },
  'MEDICAL.MEDICINE': { medicinez, temperature: Decimal('38.5'), temperatureUnitKey: 'C' },
  'MEDICAL.VACCINE': { vaccinez: { MMR: {} } },
  PARENT_DRINK: ml('drinkVolume', 250),
  PARENT_FEED: { foodz: { Soup: {} } },
  PARENT_MEDICAL: { medicinez, symptomz: { Headache: {} } },
  PARENT_MOOD: { moodTypeKeyz: new Set(['SAD', 'HAPPY']) },
  PARENT_NOTE: { note: 'a "good" day\nat last' },
  PARENT_ROUTINE: { routineName: 'Yoga' },
  PARENT_SLEEP: { endDt },
  PREGNANCY_APPOINTMENT: { apptType: 'Scan' },
  PREGNANCY_HEALTH: { weight: Decimal(60), weightUnitKey: 'KG' },
  PREGNANCY_MEDICINES: { medicinez },
  PREGNANCY_SYMPTOMS: { symptomz: { Nausea: {} } },
  PREGNANCY_MOOD: { moodTypeKeyz: new Set(['HAPPY']) },
  PREGNANCY_NOTE: { note: 'kicks' },
}

/** As a spreadsheet reads it. */
export function parseCsv(text: string): string[][] {
  const rows: string[][] = [[]]
  for (const [, quoted, end] of text.matchAll(/(?:"((?:[^"]|"")*)")?(,|\n|$)/g)) {
    rows.at(-1)?.push((quoted ?? '').replaceAll('""', '"'))
    if (end === '\n') rows.push([])
    if (end === '') break
  }
  return rows
}
