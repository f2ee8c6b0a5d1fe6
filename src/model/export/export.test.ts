import { expect, test } from 'vitest'
import { toDbObj } from '~/commons/dispatch'
import { allTrackTypeKeyz } from '~/commons/keyz'
import type { Track, TrackDbObj, TrackTypeKey } from '~/commons/types'
import { Decimal } from '~/util/decimal'
import { ExportDataSink, ExportDataSource, exportUserData } from './exportUserData'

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
const kindz: { [K in TrackTypeKey]: Partial<Track> } = {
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

class Source extends ExportDataSource {
  constructor(private readonly records: readonly TrackDbObj[]) {
    super()
  }
  override getUserFamilyKeyz = () => ['1']
  override getFamilyChildz = () => [{ key: '2', name: 'Mia', birthDate: '03/05/2025' }]
  override getFamilyUserz = () => [{ key: 'anna', name: 'Anna' }]
  override getFamilyTrackz = () => this.records.map((record, i) => ({ ...record, key: `k${i}` }))
}

async function exported(records: readonly TrackDbObj[]): Promise<string[][]> {
  const sink = new ExportDataSink.String()
  await exportUserData(new Source(records), sink)
  return parseCsv(sink.get())
}

/** As a spreadsheet reads it. */
function parseCsv(text: string): string[][] {
  const rows: string[][] = [[]]
  for (const [, quoted, end] of text.matchAll(/(?:"((?:[^"]|"")*)")?(,|\n|$)/g)) {
    rows.at(-1)?.push((quoted ?? '').replaceAll('""', '"'))
    if (end === '\n') rows.push([])
    if (end === '') break
  }
  return rows
}

const store = (trackTypeKey: TrackTypeKey, fields: Partial<Track> = kindz[trackTypeKey]): TrackDbObj => {
  const track = {
    trackTypeKey,
    beginDt: new Date('2026-03-01T10:00:00Z'),
    childKey: '2',
    createUserKey: 'anna',
    tz: 'Europe/Zurich',
    ...fields,
  }
  // as it comes back from the store
  return JSON.parse(JSON.stringify(toDbObj(track as Track)))
}

test('every kind of record gives a line of one table', async () => {
  const [header = [], ...rows] = await exported(allTrackTypeKeyz.map((key) => store(key)))
  // all but the appointment, and the profile
  expect(rows).toHaveLength(allTrackTypeKeyz.length)
  for (const row of rows) expect(row.length).toBe(row[0] === 'Profile' ? header.length - 1 : header.length)
  const lines = new Map(
    rows.map((row) => [row[0], Object.fromEntries(row.flatMap((cell, i) => (cell ? [[header[i], cell]] : [])))]),
  )

  expect(lines.get('Diaper')).toEqual({
    Type: 'Diaper',
    'Profile Name': 'Mia',
    'Start Date/time': '2026-03-01 11:00:00',
    'Start Date/time (Epoch)': '1772359200000',
    'Created By Caregiver': 'Anna',
    'Time Zone': 'Europe/Zurich',
    '[Diaper] Type': 'Dirty Wet',
    '[Diaper] Detail': 'Rash',
    _familyKey: 'f1',
    _profileKey: 'c2',
    _activityKey: expect.stringMatching(/^tk/),
  })
  expect(lines.get('Breastfeed')).toMatchObject({
    '[Breastfeed] Left Duration (Seconds)': '300',
    '[Breastfeed] Right Duration (Seconds)': '0',
  })
  expect(lines.get('Combo Feed')).toMatchObject({
    '[Combo Feed] Begin Side': 'LEFT',
    '[Combo Feed] Type': 'Breast Milk Formula',
  })
  expect(lines.get('Solid Feed')?.['[Solid Feed] Food']).toBe('Apple: allergy=true; note=red cheeks\nPear')
  expect(lines.get('Medical')?.['[Medical] Medication']).toBe('Motrin, 2.5 (ML)\nVitamin "D"')
  expect(lines.get('Pump')).toMatchObject({
    '[Pump] Duration (Seconds)': '5400',
    '[Pump] End Date/time': '2026-03-01 12:30:00',
    '[Pump] Left Volume': '60',
  })
  expect(lines.get('Pump')).not.toHaveProperty('_profileKey')
  expect(Object.keys(lines.get('Sleep') ?? {}).filter((name) => name.startsWith('['))).toEqual([])
  expect(lines.get('Postpartum Mood')?.['[Postpartum Mood] Mood']).toBe('HAPPY SAD')
  expect(lines.get('Postpartum Journal')?.Note).toBe('a "good" day\nat last')
  expect(lines.get('Profile')).toMatchObject({
    'Profile Name': 'Mia',
    '[Profile] Birth Date': '2025-03-05',
    '[Profile] Type': 'CHILD',
    _profileKey: 'c2',
  })
  expect(header.slice(-3)).toEqual(['_familyKey', '_profileKey', '_activityKey'])
})

test('the newest record comes first; a time without zone is UTC', async () => {
  const [, newer, older] = await exported([
    store('DIAPER', { beginDt: new Date('2026-03-01T10:00:00Z'), note: 'older' }),
    store('DIAPER', { beginDt: new Date('2026-03-01T11:00:00Z'), note: 'newer', tz: '' }),
  ])
  expect([newer?.[6], older?.[6]]).toEqual(['newer', 'older'])
  expect(newer?.[2]).toBe('2026-03-01 11:00:00')
})

test('nothing is written when a field would be lost', async () => {
  const sink = new ExportDataSink.String()
  const source = new Source([])
  source.getFamilyChildz = () => [{ key: '2', name: 'Mia', birthDate: '', zodiac: 'Leo', color: 'red' }]
  await expect(exportUserData(source, sink)).rejects.toThrow('unknown keys [color, zodiac]')
  expect(sink.get()).toBe('')
})
