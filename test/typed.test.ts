/** What a person types is what is stored, whichever way a keyboard sends it. */
import { afterAll, beforeAll, describe, expect, type TestContext, test, vi } from 'vitest'
import { fromDbObj } from '../src/commons/dispatch'
import type { Track, TrackForm } from '../src/commons/types'
import { addDuration, HOUR, MINUTE, SECOND } from '../src/util/date'
import { pushKey } from '../src/util/dbKey'
import { Decimal } from '../src/util/decimal'
import { openApp, type Phone } from './browser'
import { Editor } from './editor'
import { openEntry } from './openEntry'
import { seedFamily, seedPregnancy } from './seed'
import { storedRecords } from './storedRecords'
import { Guide } from './tour/Guide'

/** The stored entries into which is typed. */
const entries = {
  pounds: { trackTypeKey: 'GROW', weight: Decimal('7.5'), weightUnitKey: 'LB' },
  ounces: { trackTypeKey: 'GROW', weight: Decimal('0.5'), weightUnitKey: 'LB' },
  kilos: { trackTypeKey: 'GROW', weight: Decimal('4.2'), weightUnitKey: 'KG' },
  height: { trackTypeKey: 'GROW', height: Decimal('50'), heightUnitKey: 'CM' },
  bottle: { trackTypeKey: 'FEED.BOTTLE', bottleVolume: Decimal('125'), bottleVolumeUnitKey: 'ML' },
  medical: {
    trackTypeKey: 'MEDICAL.MEDICINE',
    temperature: Decimal('38'),
    temperatureUnitKey: 'C',
    medicinez: { Advil: { dose: Decimal('1'), doseUnitKey: 'ML' } },
  },
  vitals: { trackTypeKey: 'PREGNANCY_HEALTH', systolic: Decimal('120'), systolicUnitKey: 'MMHG' },
  feed: { trackTypeKey: 'FEED.BREAST', breastLeftDuration: 10 * MINUTE + 46 * SECOND, breastEndSide: 'LEFT' },
  pump: {
    trackTypeKey: 'PUMP',
    breastLeftDuration: 12 * MINUTE,
    breastLeftVolume: Decimal('3'),
    breastLeftVolumeUnitKey: 'FLOZ',
  },
  sleep: { trackTypeKey: 'SLEEP' },
} satisfies Record<string, TrackForm>

/** In the text, "\b" stands for a press on Backspace. */
type Row = [entry: keyof typeof entries, field: string, text: string, shown: string, stored: string]
/**
 * The reading of a separator depends on the language, the figures after it and the field. In
 * English "2,5" is 2.5 and "1,200" mL is 1200, yet "3,450" kg is 3.45 and not 3450; in German
 * "1.200" mL is 1200, but "62.5" stays 62.5. Ounces are sixteenths of a pound and carry over: 16
 * beside 7 lb make 8 lb, and 118 beside none make 118 / 16 = 7.375 lb. A text without any figure
 * keeps the stored value. "\b0" turns 125 into 12 and then into 120.
 */
const rows = {
  'en-US': [
    ['medical', 'medicinez_Advil', '2,5', '2.5 mL', '2.5 ML'],
    ['medical', 'temperature', '37,5', '37.5 °C', '37.5 C'],
    ['pounds', 'weight', '68,5', '68 lb 8 oz', '68.5 LB'],
    ['medical', 'medicinez_Advil', '1,200', '1200 mL', '1200 ML'],
    ['bottle', 'bottleVolume', '1,200', '1200 mL', '1200 ML'],
    ['bottle', 'bottleVolume', '1.200', '1.2 mL', '1.2 ML'],
    ['kilos', 'weight', '3,450', '3.45 kg', '3.45 KG'],
    ['pounds', 'weight', '8.5', '8 lb 8 oz', '8.5 LB'],
    ['pounds', 'weight', '8.12', '8 lb 1.92 oz', '8.12 LB'],
    ['pounds', 'weight', '7.0625', '7 lb 1 oz', '7.0625 LB'],
    ['sleep', 'duration!minutes', '7.5', '0 H 07 M', '0:07:00'],
    ['pump', 'breastLeftDuration!minutes', '7:30', '0 H 07 M', '0:07:00'],
    ['vitals', 'systolic', '98/60', '98 mm Hg', '98 MMHG'],
    ['sleep', 'duration!minutes', '90', '1 H 30 M', '1:30:00'],
    ['pump', 'breastLeftDuration!minutes', '90', '1 H 30 M', '1:30:00'],
    ['sleep', 'duration!minutes', '120', '2 H 00 M', '2:00:00'],
    ['ounces', 'weight!oz', '118', '7 lb 6 oz', '7.375 LB'],
    ['bottle', 'bottleVolume', '३.५', '3.5 mL', '3.5 ML'],
    ['bottle', 'bottleVolume', '90 ml', '90 mL', '90 ML'],
    ['feed', 'breastLeftDuration!minutes', '12', '12 M', '0:12:00'],
    ['pounds', 'weight!oz', '16', '8 lb', '8 LB'],
    ['pounds', 'weight', ' ', '7 lb 8 oz', '7.5 LB'],
    ['kilos', 'weight', '-', '4.2 kg', '4.2 KG'],
    ['height', 'height', '.', '50 cm', '50 CM'],
    ['kilos', 'weight', '.5', '0.5 kg', '0.5 KG'],
    ['bottle', 'bottleVolume', '\b0', '120 mL', '120 ML'],
    // a space or a hyphen, which the number pads of some phones have, never joins two figures
    ['pounds', 'weight', '6 8', '6 lb 8 oz', '6.5 LB'],
    ['pounds', 'weight', '6-8', '6 lb 8 oz', '6.5 LB'],
    ['medical', 'temperature', '98 6', '98 °C', '98 C'],
    ['sleep', 'duration!minutes', '1 30', '0 H 01 M', '0:01:00'],
    ['bottle', 'bottleVolume', '1 200', '1200 mL', '1200 ML'],
    ['bottle', 'bottleVolume', '90-120', '90 mL', '90 ML'],
    ['medical', 'medicinez_Advil', '1/2', '0.5 mL', '0.5 ML'],
    ['medical', 'medicinez_Advil', '1 1/2', '1.5 mL', '1.5 ML'],
    ['medical', 'medicinez_Advil', '0.0375', '0.0375 mL', '0.0375 ML'],
  ],
  'de-DE': [
    ['medical', 'medicinez_Advil', '1.200', '1200 mL', '1200 ML'],
    ['bottle', 'bottleVolume', '1.200', '1200 mL', '1200 ML'],
    ['bottle', 'bottleVolume', '1,200', '1,2 mL', '1.2 ML'],
    ['bottle', 'bottleVolume', '62.5', '62,5 mL', '62.5 ML'],
    ['kilos', 'weight', '3,450', '3,45 kg', '3.45 KG'],
    ['kilos', 'weight', '3.450', '3,45 kg', '3.45 KG'],
    ['bottle', 'bottleVolume', '1\u202f200,5', '1200,5 mL', '1200.5 ML'],
    ['medical', 'medicinez_Advil', '2 ½', '2,5 mL', '2.5 ML'],
  ],
  'ar-EG': [
    ['bottle', 'bottleVolume', '٣٫٥', '3٫5 mL', '3.5 ML'],
    ['medical', 'temperature', '37,5', '37٫5 °C', '37.5 C'],
    ['kilos', 'weight', '3.45', '3٫45 kg', '3.45 KG'],
    ['bottle', 'bottleVolume', '١٬٢٠٠', '1200 mL', '1200 ML'],
  ],
} satisfies Record<string, Row[]>

/** How keyboards send a text: key by key, pasted, or composed, as those of Android do. */
const ways = {
  // Sends the events of a key for each character, so handlers of key presses take part.
  typed: ({ page }: Phone, text: string) => page.keyboard.type(text),
  // The whole text arrives as one input, without any key events, so a field that relies on keys
  // would miss it.
  inserted: ({ page }: Phone, text: string) => page.keyboard.insertText(text),
  async composed({ page }: Phone, text: string) {
    const session = await page.context().newCDPSession(page)
    // Each step replaces the composition so far and doesn't add to it, hence the growing
    // beginnings: "125" is sent as "1", "12" and "125". The `insertText` afterwards commits the
    // text and ends the composition.
    for (let end = 1; end <= text.length; end++)
      await session.send('Input.imeSetComposition', {
        text: text.slice(0, end),
        selectionStart: end,
        selectionEnd: end,
      })
    await session.send('Input.insertText', { text })
    await session.detach()
  },
}

/** Entries of the past, each hours before the one that was made last. */
const trackz: (TrackForm & { key: string })[] = []
/**
 * Entries are collected here while the file is being read, and `beforeAll` seeds what has gathered
 * by then, so a call from inside a test would come too late. The number of entries so far sets the
 * time: the first begins at 12:46:15 on May 1, the second six hours earlier, and so on, so no two
 * coincide. A sleep also gets an end, 20 minutes after its beginning, because its duration is the
 * difference of the two.
 */
function entryOf(name: keyof typeof entries): string {
  const key = pushKey()
  const beginDt = addDuration(new Date('2025-05-01T12:46:15Z'), -6 * HOUR * trackz.length)
  trackz.push({ ...entries[name], key, beginDt, ...(name === 'sleep' && { endDt: addDuration(beginDt, 20 * MINUTE) }) })
  return key
}
// the timer of the last feed goes on showing its seconds
entryOf('feed')

/**
 * Entries for the single tests at the end, apart from those of the rows, which get their own in
 * `testRows`. What one test saves thus doesn't change what another finds.
 */
const keyz = {
  pounds: entryOf('pounds'),
  kilos: entryOf('kilos'),
  height: entryOf('height'),
  feed: entryOf('feed'),
  pump: entryOf('pump'),
  medical: entryOf('medical'),
}

let app: Awaited<ReturnType<typeof openApp>>
let family: Awaited<ReturnType<typeof seedFamily>>
let pregnancy: Awaited<ReturnType<typeof seedPregnancy>>
beforeAll(async () => {
  app = await openApp()
  const { url } = app.server
  const email = 'anna@home.test'
  // Splits the entries in two: first those of the pregnancy, then all others. `isVitals` is
  // declared further down, which works because the hook runs after the whole file has been
  // evaluated.
  const [vitals, more] = [true, false].map((own) => trackz.filter((track) => isVitals(track) === own))
  family = await seedFamily({ url, email, days: -1, nowDt: new Date('2025-01-01'), more })
  // The same address as for the family, so that one login brings the entries of both onto the
  // phone.
  pregnancy = await seedPregnancy({ url, email, isSeeded: true, dueDate: new Date('2025-06-01'), trackz: vitals })
})
afterAll(() => app?.close())
const isVitals = ({ trackTypeKey }: TrackForm) => trackTypeKey === 'PREGNANCY_HEALTH'

/** A phone on which entries are opened by their keys. */
async function openPhone(locale: string) {
  const phone = await app.newPhone({ locale, reducedMotion: 'reduce' })
  await phone.logIn(family.email)
  const guide = await Guide.of(phone.page)
  // Entries are opened by key, so all of them have to be on the phone before the first test
  // begins. The count is that of `trackz`, with family and pregnancy together.
  await vi.waitFor(async () => expect(Object.keys(await storedRecords(phone.page))).toHaveLength(trackz.length))
  return {
    phone,
    // The key has to come from `entryOf`; the cast hides that `find` gives nothing for another
    // one. An entry is opened in the profile under which `beforeAll` seeded it.
    open(key: string, context: Pick<TestContext, 'onTestFailed'>) {
      const track = trackz.find((each) => each.key === key) as TrackForm
      return openEntry({ guide, phone }, track, isVitals(track) ? pregnancy : family, context)
    },
    /** Into "weight", its ounces "weight!oz", or the digits of a timer as "duration!minutes". The unit is chosen after it. */
    async enter(field: string, text: string, { unit, way = 'typed' }: { unit?: string; way?: keyof typeof ways } = {}) {
      const [name, part] = field.split('!')
      // The digits of a timer take the focus directly. Other fields are opened by a press, and
      // from the pounds Tab leads on to the ounces.
      if (part && part !== 'oz') await phone.at(field).focus()
      else await phone.press(`${name}!editor`)
      if (part === 'oz') await phone.page.keyboard.press('Tab')
      // Backspace has to be a real key press, whichever way the text is sent, so it comes first
      // and its sign is taken out of the text.
      if (text.startsWith('\b')) await phone.page.keyboard.press('Backspace')
      await ways[way](phone, text.replace('\b', ''))
      // Comes after the text because the order decides the meaning: after a typed figure the unit
      // merely names it, while with an empty text it converts the stored one.
      if (unit) await new Editor(phone).chooseUnit(unit)
      await phone.pressDone()
    },
    /** Without its label and its buttons. */
    async shown(field: string) {
      const [name = '', part] = field.split('!')
      const text = await phone.read(part && part !== 'oz' ? name : `${name}!editor`)
      // Starts at the first digit, which drops the label, and cuts off a timer's "Start" button
      // with what follows. Without any digit the result is undefined.
      return /\d.*/.exec(text)?.[0].replace(/ Start.*/, '')
    },
    async stored(key: string, field: string) {
      // An unknown key gives an empty record instead of an exception. The part after "!" names a
      // box of the editor and not a stored field, so "weight!oz" is looked up as "weight".
      const { [key]: record = {} } = await storedRecords(phone.page)
      return textOf(fromDbObj(record, key), field.replace(/!.*/, ''))
    },
  }
}

/** "2.5 ML", or a length of time as "1:30:00". */
function textOf(track: Track | null, name: string): string {
  // Four kinds of fields: a medicine is looked up by its name for dose and unit; a figure has its
  // unit beside it, as `weight` has `weightUnitKey`; a sleep's `duration` isn't stored but is end
  // minus beginning; other durations are stored in milliseconds.
  const fields: Record<string, unknown> = { ...track }
  const medicine = /^medicinez_(.*)/.exec(name)?.[1]
  if (medicine) return `${track?.medicinez?.[medicine]?.dose} ${track?.medicinez?.[medicine]?.doseUnitKey}`
  if (!/duration$/i.test(name)) return `${fields[name]} ${fields[`${name}UnitKey`]}`
  const millis = name === 'duration' ? Number(track?.endDt) - Number(track?.beginDt) : Number(fields[name])
  // Reads the length as a time of day in 1970 and cuts out the last digit of the hour up to the
  // seconds: 5,400,000 ms become "1:30:00". This holds for lengths under ten hours.
  return new Date(millis).toISOString().slice(12, 19)
}

/** The rows of that language, on a phone of their own; gives the phone. */
function testRows(locale: keyof typeof rows) {
  // Set in `beforeAll`, long after this function has returned, which is why it hands out a getter
  // and not the phone.
  let at: Awaited<ReturnType<typeof openPhone>>
  beforeAll(async () => {
    at = await openPhone(locale)
  })
  // Every row becomes three cases, one for each way of typing, and each has an entry of its own;
  // otherwise the second way would find what the first one saved.
  const cases = rows[locale].flatMap(([entry, field, text, shown, stored]) =>
    (Object.keys(ways) as (keyof typeof ways)[]).map((way) => ({
      field,
      key: entryOf(entry),
      shown,
      stored,
      text,
      way,
    })),
  )
  // The languages run side by side, but the cases of one language share a phone and an open
  // editor, so they have to take turns. `for` passes the test context as a second argument, unlike
  // `each`.
  test.sequential.for(cases)(
    '$field: $text, $way, is $stored',
    async ({ field, key, shown, stored, text, way }, context) => {
      const editor = await at.open(key, context)
      await at.enter(field, text, { way })
      // Has to be read before saving, while the editor is still open. Both values are then
      // compared at once, so a failure shows what was seen together with what was stored.
      const seen = await at.shown(field)
      await editor.save()
      context.expect([seen, await at.stored(key, field)]).toEqual([shown, stored])
    },
  )
  return () => at
}

// `void` drops the getter, as no further tests need this phone.
describe.concurrent('on a phone set to English', () => void testRows('en-US'))
describe.concurrent('on one set to Arabic', () => void testRows('ar-EG'))
describe.concurrent('on one set to German', () => {
  const phoneOf = testRows('de-DE')

  // Without a separator there is no second way to read "3500", so it isn't turned into 3.5. The
  // figure stays in view with an error, and the stored 4.2 kg remain.
  test.sequential('a figure out of range is kept as it was typed, and refused', async (context) => {
    const at = phoneOf()
    const editor = await at.open(keyz.kilos, context)
    await at.enter('weight', '3500')
    context.expect(await at.shown('weight')).toBe('3500 kg')
    await editor.press('Save')
    await at.phone.at('weight!error').waitFor()
    await editor.discard()
    context.expect(await at.stored(keyz.kilos, 'weight')).toBe('4.2 KG')
  })

  // The stored time has seconds, 10:46, which the typed minutes don't mention. After discarding,
  // they have to be back, too.
  test.sequential('a time typed over a stored one by mistake can be given up', async (context) => {
    const at = phoneOf()
    const editor = await at.open(keyz.feed, context)
    await at.enter('breastLeftDuration!minutes', '3')
    await editor.discard()
    context.expect(await at.stored(keyz.feed, 'breastLeftDuration')).toBe('0:10:46')
  })

  // 7.5 lb are 3.40194 kg, shown as 3,402. Going back has to give 7 lb 8 oz without a trace of the
  // rounding. Naming is different: 3.5 typed before choosing kg is stored as 3.5 kg, not as the
  // 1.588 kg that 3.5 lb would be.
  test.sequential('another unit converts a stored figure, and gives it back', async (context) => {
    const at = phoneOf()
    const editor = await at.open(keyz.pounds, context)
    await at.enter('weight', '', { unit: 'kg' })
    context.expect(await at.shown('weight')).toBe('3,402 kg')
    await at.enter('weight', '', { unit: 'lb' })
    context.expect(await at.shown('weight')).toBe('7 lb 8 oz')
    // but it only names what was typed
    await at.enter('weight', '3.5', { unit: 'kg' })
    await editor.save()
    context.expect(await at.stored(keyz.pounds, 'weight')).toBe('3.5 KG')
  })

  // the ounces that stand in the first two were there before
  const weights = [
    ['4', '', '4 KG'],
    ['3.5', '', '3.5 KG'],
    ['7', '8', '3.402 KG'],
  ].map(([pounds = '', ounces = '', stored = '']) => ({ key: entryOf('pounds'), ounces, pounds, stored }))
  // The stored weight is 7 lb 8 oz. If just the first box is typed into, the figure is taken to be
  // in kilograms, and the old 8 oz don't count. If the ounces are typed as well, the figures were
  // meant as pounds and ounces, so 7.5 lb are converted to 3.402 kg.
  test.sequential.for(weights)(
    'kilograms chosen after "$pounds" pounds and "$ounces" ounces: $stored',
    async ({ key, ounces, pounds, stored }, context) => {
      const at = phoneOf()
      const editor = await at.open(key, context)
      // The unit may be chosen only after the last figure, so with ounces to come it waits for the
      // second call.
      await at.enter('weight', pounds, ounces ? {} : { unit: 'kg' })
      if (ounces) await at.enter('weight!oz', ounces, { unit: 'kg' })
      const shown = await at.shown('weight')
      await editor.save()
      context.expect(await at.stored(key, 'weight')).toBe(stored)
      // German shows a decimal comma and a small "kg"; brought into the stored form, the text must
      // be the same as what was saved.
      context.expect(shown?.replace(',', '.').toUpperCase()).toBe(stored)
    },
  )

  // Millilitres and milligrams measure different things, so there is nothing to convert: 1 mL
  // becomes 1 mg.
  test.sequential('a dose keeps its figure in another unit', async (context) => {
    const at = phoneOf()
    const editor = await at.open(keyz.medical, context)
    await at.enter('medicinez_Advil', '', { unit: 'mg' })
    await editor.save()
    context.expect(await at.stored(keyz.medical, 'medicinez_Advil')).toBe('1 MG')
  })

  // The right side is still empty when its unit is chosen. The 3 fl oz on the left follow, 3 ×
  // 29.5735 = 88.72 mL, so both sides share one unit, and the 60 typed afterwards count as
  // millilitres.
  test.sequential('the unit of one side of a pumping converts the other', async (context) => {
    const at = phoneOf()
    const editor = await at.open(keyz.pump, context)
    await at.enter('breastRightVolume', '', { unit: 'mL' })
    await at.enter('breastRightVolume', '60')
    await editor.save()
    context.expect(await at.stored(keyz.pump, 'breastLeftVolume')).toBe('88.72 ML')
    context.expect(await at.stored(keyz.pump, 'breastRightVolume')).toBe('60 ML')
  })

  // Inches are chosen in one entry, which is closed without saving. The next entry has its height
  // in centimetres, and the head size added there has to follow that and not the unit chosen last.
  test.sequential('what is added to an entry is in the unit of the entry', async (context) => {
    const at = phoneOf()
    const other = await at.open(keyz.kilos, context)
    await at.enter('headSize', '', { unit: 'in' })
    await other.close()
    const editor = await at.open(keyz.height, context)
    await at.enter('headSize', '36')
    await editor.save()
    context.expect(await at.stored(keyz.height, 'headSize')).toBe('36 CM')
  })
})
