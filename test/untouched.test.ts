/** Who opens an entry, looks into every field and presses Save changes nothing, wherever and in whatever units it was made. */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { allTrackTypeKeyz, isDatedByDay } from '../src/commons/keyz'
import type { TrackDbObj, TrackForm, TrackTypeKey } from '../src/commons/types'
import { addDuration, HOUR, MINUTE, SECOND } from '../src/util/date'
import { pushKey } from '../src/util/dbKey'
import { Decimal } from '../src/util/decimal'
import { openApp, type Phone } from './browser'
import type { Editor } from './editor'
import { MILESTONE } from './editorKinds'
import { keepText } from './kept'
import { openEntry } from './openEntry'
import { watchRecords } from './records'
import { seedFamily, seedPregnancy } from './seed'
import { storedRecords } from './storedRecords'
import { Guide } from './tour/Guide'

interface Entry extends Partial<TrackForm> {
  lasts?: number
}
const amount = <Name extends string>(name: Name, value: string, unitKey: string) => ({
  [name]: Decimal(value),
  [`${name}UnitKey`]: unitKey,
})
const dose = (value: string, doseUnitKey?: string) => ({ dose: Decimal(value), doseUnitKey })

/** Figures that a field may not show whole, beside plain ones. */
const entries: Record<TrackTypeKey, Entry[]> = {
  'FEED.BREAST': [
    { breastLeftDuration: 10 * MINUTE + 46 * SECOND, breastBeginSide: 'LEFT', breastEndSide: 'LEFT' },
    { breastRightDuration: 75 * MINUTE + 12_345, breastBeginSide: 'RIGHT', breastEndSide: 'RIGHT.nonTimer' },
  ],
  'FEED.BOTTLE': [
    amount('bottleVolume', '12.345', 'ML'),
    {
      bottleTypeBreastMilk: true,
      ...amount('bottleBreastMilkVolume', '2.125', 'FLOZ'),
      bottleTypeFormula: true,
      ...amount('bottleFormulaVolume', '61.5', 'ML'),
      formulaName: 'Grandmother’s Own',
    },
  ],
  'FEED.SOLID': [
    {
      mealTypeKey: 'LUNCH',
      foodz: {
        constructor: { foodCategoryKey: 'VEGETABLE', amountKey: 'LITTLE', preparationKeyz: new Set(['RAW', 'STEAM']) },
        Banana: { allergy: true, note: ' mashed\n' },
      },
    },
  ],
  'FEED.COMBO': [
    {
      comboType: 'breastfeed',
      breastLeftDuration: 12 * SECOND,
      breastBeginSide: 'LEFT',
      breastEndSide: 'LEFT',
      bottleTypeFormula: true,
      ...amount('bottleFormulaVolume', '90.25', 'ML'),
    },
  ],
  PUMP: [
    { lasts: 65 * MINUTE + 7_890, breastBoth: false, ...amount('breastRightVolume', '3.456', 'FLOZ') },
    { lasts: 12 * MINUTE, breastBoth: true, ...amount('breastBothVolume', '88.705', 'ML') },
  ],
  DIAPER: [
    {
      diaperTypePoop: true,
      poopBlowout: true,
      poopColorKeyz: new Set(['GREEN', 'BROWN']),
      poopTextureKeyz: new Set(['MUSH']),
    },
  ],
  SLEEP: [{ lasts: 12 * SECOND }, { lasts: 95 * MINUTE + 50_500 }],
  ROUTINE: [{ routineName: 'Walk/Outdoor time' }],
  ALBUM: [{ albumName: 'First giggle ' }],
  GROW: [
    { ...amount('weight', '3.4567', 'KG'), ...amount('height', '50.25', 'CM') },
    { ...amount('weight', '7.53125', 'LB'), ...amount('headSize', '14.125', 'IN') },
  ],
  'GROW.MILESTONE': [{ milestoneName: MILESTONE }],
  'MEDICAL.MEDICINE': [
    amount('temperature', '37.55', 'C'),
    { medicinez: { Advil: dose('1234.5678', 'ML'), Zinc: {}, __proto__x: dose('0.125') } },
  ],
  'MEDICAL.VACCINE': [{ vaccinez: { HepB: {}, 'Ben’s own': {} } }],
  PARENT_DRINK: [amount('drinkVolume', '2.3456', 'GLASS')],
  PARENT_FEED: [{ mealTypeKey: 'SNACK', foodz: { Porridge: { foodCategoryKey: 'GRAIN', note: 'with honey' } } }],
  PARENT_MEDICAL: [
    {
      ...amount('temperature', '99.555', 'F'),
      symptomz: { Headache: { note: 'since noon' } },
      medicinez: { Iron: dose('1.5', 'TAB') },
    },
  ],
  PARENT_MOOD: [{ moodTypeKeyz: new Set(['OVERWHELMED', 'HAPPY']), moodStrengthKeyz: new Set(['LOW', 'HIGH']) }],
  PARENT_NOTE: [{ note: '  A quiet morning,\n\nand a loud one. ' }],
  PARENT_ROUTINE: [{ routineName: 'Yoga' }],
  PARENT_SLEEP: [{ lasts: 7 * HOUR + 59 * MINUTE + 59_999 }],
  PREGNANCY_APPOINTMENT: [{ apptType: 'Scan' }],
  PREGNANCY_HEALTH: [
    {
      ...amount('weight', '68.1234', 'KG'),
      ...amount('temperature', '37.555', 'C'),
      ...amount('glucose', '94.5', 'MGDL'),
      ...amount('systolic', '118.5', 'MMHG'),
      ...amount('diastolic', '76', 'MMHG'),
    },
    amount('weight', '150.53125', 'LB'),
  ],
  PREGNANCY_MEDICINES: [{ medicinez: { Iron: dose('2', 'DROP') } }],
  PREGNANCY_SYMPTOMS: [{ symptomz: { Nausea: {} } }],
  PREGNANCY_MOOD: [{ moodTypeKeyz: new Set(['CRY']) }],
  PREGNANCY_NOTE: [{ note: 'A kick.' }],
}
const profileOf = (key: TrackTypeKey) =>
  (/^(PARENT|PREGNANCY)/.exec(key)?.[0] ?? 'CHILD') as 'PARENT' | 'PREGNANCY' | 'CHILD'

const imperial = { mass: 'LB', length: 'IN', temperature: 'F', glucose: 'MMOLL', volume: 'FLOZ' }
const metric = { mass: 'KG', length: 'CM', temperature: 'C', glucose: 'MGDL', volume: 'ML' }
const phones = [
  { locale: 'de-DE', madeIn: 'America/New_York', openedIn: 'Asia/Kolkata', units: imperial },
  { locale: 'ar-EG', madeIn: 'Asia/Kolkata', openedIn: 'America/New_York', units: metric },
]
/** What the phone would give a new entry. */
const choicesOf = ({ glucose, length, mass, temperature, volume }: typeof metric) => ({
  GROW_weightUnit: mass,
  GROW_heightUnit: length,
  GROW_headSizeUnit: length,
  'MEDICAL.MEDICINE_temperatureUnit': temperature,
  'FEED.BOTTLE_bottleVolumeUnit': volume,
  'FEED.BOTTLE_bottleBreastMilkVolumeUnit': volume,
  'FEED.BOTTLE_bottleFormulaVolumeUnit': volume,
  PUMP_breastBoth: true,
  PUMP_breastVolumeUnit: volume,
  PARENT_DRINK_drinkVolumeUnit: volume,
  PARENT_MEDICAL_temperatureUnit: temperature,
  PREGNANCY_HEALTH_weightUnit: mass,
  PREGNANCY_HEALTH_temperatureUnit: temperature,
  PREGNANCY_HEALTH_glucoseUnit: glucose,
})

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
})
afterAll(() => app?.close())

describe.concurrent.each(phones)('made in $madeIn, on a phone in $openedIn', ({ locale, madeIn, openedIn, units }) => {
  const firstDt = new Date('2025-03-04T17:16:15.123Z')
  const trackz = allTrackTypeKeyz
    .flatMap((trackTypeKey) => entries[trackTypeKey].map((entry) => ({ trackTypeKey, ...entry })))
    .map(({ lasts, ...entry }, index): TrackForm & { key: string } => {
      const isDay = isDatedByDay(entry.trackTypeKey)
      const beginDt = isDay ? new Date(2025, 2, 4) : addDuration(firstDt, -index * 8 * HOUR)
      return {
        ...entry,
        key: pushKey(),
        beginDt,
        tz: madeIn,
        ...(lasts && { breastLeftDuration: lasts, endDt: addDuration(beginDt, lasts) }),
      }
    })
  const of = (profile: string) => trackz.filter(({ trackTypeKey }) => profileOf(trackTypeKey) === profile)

  let phone: Phone
  let guide: Guide
  let profiles: Record<ReturnType<typeof profileOf>, { childKey: string; familyKey: string }>
  let before: Record<string, TrackDbObj>
  let readers: Awaited<ReturnType<typeof watchRecords>>[]
  const atServer = async (): Promise<typeof before> =>
    Object.assign({}, ...(await Promise.all(readers.map(({ all }) => all()))))

  beforeAll(async () => {
    const { url } = app.server
    const email = `${locale}@home.test`
    const ben = { name: 'Ben', email: `ben-${email}`, trackz: of('CHILD') }
    const family = await seedFamily({ url, email, days: -1, caregiver: ben, nowDt: new Date('2025-01-01') })
    const own = await seedPregnancy({
      url,
      email,
      isSeeded: true,
      dueDate: new Date('2025-06-01'),
      trackz: of('PREGNANCY'),
      postpartum: of('PARENT'),
    })
    readers = await Promise.all([family, own].map((seed) => watchRecords(url, seed)))
    before = await atServer()
    profiles = { CHILD: family, PREGNANCY: own, PARENT: { ...own, childKey: own.postpartumKey } }
    phone = await app.newPhone({ locale, timezoneId: openedIn, reducedMotion: 'reduce' })
    await phone.at('logIn').waitFor()
    await keepText(phone.page, `pref/${family.userKey}.localActivityConfig`, JSON.stringify(choicesOf(units)))
    await phone.page.reload()
    await phone.logIn(email)
    guide = await Guide.of(phone.page)
    await vi.waitFor(async () => expect(Object.keys(await storedRecords(phone.page))).toHaveLength(trackz.length))
  })
  afterAll(() => Promise.all(readers?.map((reader) => reader.close()) ?? []))

  test.sequential.for(trackz)('$trackTypeKey', async (track, context) => {
    const { key, trackTypeKey } = track
    const editor = await openEntry({ guide, phone }, track, profiles[profileOf(trackTypeKey)], context)
    await lookInto(editor)
    await editor.save()
    const { [key]: stored } = await storedRecords(phone.page)
    context.expect(withoutStamps(stored)).toEqual(withoutStamps(before[key]))
    await context.expect.poll(async () => (await atServer())[key]).toEqual(stored)
  })
})

/** What every save renews. */
const withoutStamps = ({ etag, updateDt, userKey, ...record }: TrackDbObj = {}) => record

/** Opens every field and leaves it as it is. */
async function lookInto({ phone, sheet }: Editor): Promise<void> {
  const { page } = phone
  const folded = sheet.locator('[aria-expanded=false]:not([data-testid$="!editor"])')
  while (await folded.count()) await folded.first().click()

  const fields = await sheet
    .getByTestId(/!(editor|date|hours|minutes|seconds|oz)$/)
    .evaluateAll((all) => all.map((field) => field.dataset.testid ?? ''))
  // a picker that is closing may still be there
  const done = page.getByRole('button', { name: 'Done', exact: true }).last()
  for (const id of fields) {
    // the digits of a timer take no touches themselves
    if (/s$/.test(id)) await phone.at(id).focus()
    else await phone.press(id.replace('oz', 'editor'))
    if (id === 'weight!oz') await page.keyboard.press('Tab')
    if (id === 'totalDuration!editor') await phone.press(id)
    else await done.click()
  }
  const lists = sheet.getByRole('button', {
    name: /^(Food|Formula Brand|Medication|Routine|Symptoms|Vaccines)/,
  })
  for (const list of await lists.all()) {
    await list.click()
    await sheet.getByRole('button', { name: 'Back', exact: true }).click()
  }
}
