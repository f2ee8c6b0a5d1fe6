/** Units, errors and unsaved forms in the editors. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { HOUR } from '../src/util/date'
import { Decimal } from '../src/util/decimal'
import { openApp, type Phone } from './browser'
import { card, Editor } from './editor'
import { keptText } from './kept'
import { watchRecords } from './records'
import { seedFamily } from './seed'
import { zoneAt } from './zoneAt'

let app: Awaited<ReturnType<typeof openApp>>
let records: Awaited<ReturnType<typeof watchRecords>>
let phone: Phone

/** It is three in the afternoon on the phone, so that there are hours before and after. */
const threeDt = new Date(new Date().setUTCMinutes(0, 0, 0))
/**
 * threeDt is cut down to the full UTC hour, and the zone is chosen so that this moment reads 15:00
 * on the phone. The helper below counts from it: today(10) lies five hours before threeDt, and
 * today(-72) is midnight three days back.
 */
const timezoneId = zoneAt(15, threeDt)
// from that one moment: the next hour may begin before the records are made
const today = (hours: number) => new Date(threeDt.getTime() + (hours - 15) * HOUR)

// The seeded entries are the "last readings" that later tests lean on: 38 °C at 8:00, a sleep from
// 10:00 to 12:00, 120 mL of breast milk at 11:00 and 3 fl oz of Kendamil at 13:00. Changing an
// hour or an amount here breaks the figures expected further down.
beforeAll(async () => {
  app = await openApp()
  const seed = await seedFamily({
    url: app.server.url,
    email: 'anna@home.test',
    days: 0,
    nowDt: today(-72),
    more: [
      { trackTypeKey: 'SLEEP', beginDt: today(10), endDt: today(12) },
      { trackTypeKey: 'MEDICAL.MEDICINE', beginDt: today(8), temperature: Decimal(38), temperatureUnitKey: 'C' },
      { trackTypeKey: 'MEDICAL.MEDICINE', beginDt: today(9), medicinez: { Zinc: {} } },
      {
        trackTypeKey: 'FEED.BOTTLE',
        beginDt: today(11),
        bottleTypeBreastMilk: true,
        bottleBreastMilkVolume: Decimal(120),
        bottleBreastMilkVolumeUnitKey: 'ML',
      },
      {
        trackTypeKey: 'FEED.BOTTLE',
        beginDt: today(13),
        bottleTypeFormula: true,
        bottleFormulaVolume: Decimal(3),
        bottleFormulaVolumeUnitKey: 'FLOZ',
        formulaName: 'Kendamil',
      },
    ],
  })
  // The watch starts before the phone makes anything. What it later lists as added leaves the
  // seeded entries out, as the first test shows by expecting exactly one record.
  records = await watchRecords(app.server.url, seed)
  phone = await app.newPhone({ timezoneId })
  await phone.logIn(seed.email)
  await phone.see('Mia')
})
// The optional calls matter when the setup failed halfway: whatever was never assigned is skipped,
// and the rest is still closed.
afterAll(async () => {
  await records?.close()
  await app?.close()
})

/**
 * The radio is looked up anew on each call, so the same helper serves whichever field is open at
 * that moment.
 */
const chosenUnit = () => phone.page.getByRole('radiogroup', { name: 'Unit' }).getByRole('radio', { checked: true })
/**
 * Polled, since the message may be drawn only after the action that causes it has returned.
 */
const seeError = (field: string, text: string) => expect.poll(() => phone.read(`${field}!error`)).toBe(text)
/** A field that was open shows its value only once it has closed. */
const expectRow = (field: string) => expect.poll(() => phone.read(`${field}!editor`))
const addMedical = () => new Editor(phone, 'Medical').add('MEDICAL', 'MEDICAL.MEDICINE')

// The tests in this file share one phone and one family and run in order, so units that were
// chosen and records that were saved carry over from one to the next.
test('a unit starts as that of the last reading; one chosen alone is no change, and is remembered', async () => {
  const first = await addMedical()
  await phone.press('temperature!editor')
  expect(await chosenUnit().innerText()).toBe('°C')
  await first.chooseUnit('°F')
  // Only the unit was touched, so the sheet is left with a plain close, where the tests that leave
  // a changed form behind use discard.
  await first.close()

  const second = await addMedical()
  // Zero is a typed value but lies below the lower limit of 0.01, so it must bring the range error
  // and not be treated as an empty field.
  await second.type('temperature', '0')
  expect(await chosenUnit().innerText()).toBe('°F')
  await second.press('Save')
  await seeError('temperature', 'Must be between 0.01 and 999.99')
  await phone.see('Whoops')
  await expectRow('temperature').toMatch(/0 °F$/)

  await second.type('temperature', '37')
  await second.chooseUnit('°C')
  // This goes to whatever has the focus. The figure becomes 37.5 only if choosing °C left the
  // cursor in the field, behind the 37.
  await phone.page.keyboard.type('.5')
  await second.save()
  // Temperatures are stored in tenths, so 37.5 becomes 375. Matching against an array also
  // compares its length: the sheet that was closed and the refused zero must have left no record.
  await expect
    .poll(records.added)
    .toMatchObject([{ type: 'MEDICAL.TEMPERATURE', temperatureNum: 375, temperatureUnit: 'C' }])
})

test('typing goes on when a unit takes the field of the ounces away; a measurement is required', async () => {
  const editor = await new Editor(phone, 'Growth').add('GROW', 'GROW')
  await editor.press('Save')
  // Nothing was entered, so the one rule that spans three fields is reported at each of them.
  for (const field of ['weight', 'height', 'headSize']) await seeError(field, 'At least one measurement is required')
  await phone.see('Whoops')
  await phone.press('weight!editor')
  await editor.chooseUnit('lb')
  // With lb the weight has a second field for the ounces, and Tab moves the focus there. Choosing
  // kg removes that field, so the 4.2 typed next arrives only if the focus goes back to the one
  // that remains.
  await phone.page.keyboard.press('Tab')
  await editor.chooseUnit('kg')
  await phone.page.keyboard.type('4.2')
  // Opening the height closes the weight, which is what makes the row of the weight readable.
  await phone.press('height!editor')
  await expectRow('weight').toBe('Weight 4.2 kg')
  await editor.discard()
})

test('an overlap and a time in the future are said beside the field, and the times stay', async () => {
  const editor = await new Editor(phone, 'Sleep').add('SLEEP')
  await editor.pickTime('Start Time', '9:00 AM')
  // From 9:00 to 11:00 cuts into the seeded sleep that begins at 10:00. The error is expected
  // without pressing Save.
  await editor.pickTime('End Time', '11:00 AM')
  await seeError('endDt', 'Overlaps an existing entry')
  await phone.see('Overlaps an existing entry', '9:00 AM', '11:00 AM')
  await editor.pickTime('Start Time', '1:00 PM')
  // The phone's clock stands in the hour after 15:00, so 21:00 is still to come. The start at
  // 13:00 is clear of the sleep that ended at 12:00, which leaves the future as the only
  // complaint.
  await editor.pickTime('End Time', '9:00 PM')
  await editor.press('Save')
  await seeError('endDt', 'Cannot be in the future')
  await phone.see('Whoops', '1:00 PM', '9:00 PM')

  // once the total was touched, it is what stays
  await editor.pickTime('End Time', '2:00 PM')
  // From 13:00 to 14:00 is already one hour, so typing 1 changes no time but marks the total as
  // touched. Moving the start to 12:30 then carries the end along to 13:30 instead of stretching
  // the sleep to an hour and a half.
  await editor.typeDigits('duration!hours', '1')
  await editor.pickTime('Start Time', '12:30 PM')
  await phone.see('12:30 PM', '1:30 PM')
  await editor.discard()
})

test('a side over its limit, and a first without a name, are refused where they stand', async () => {
  const feed = await new Editor(phone, 'Breastfeed').add('FEED', 'FEED.BREAST')
  await feed.typeDigits('breastLeftDuration!minutes', '99')
  await seeError('breastLeftDuration', 'Over time limit')
  await phone.see('Over time limit')
  await feed.discard()

  const album = await new Editor(phone, 'Baby First').add('ALBUM')
  // Two spaces count as no name, so a check for mere length would not do.
  await album.type('albumName', '  ')
  await album.press('Save')
  await seeError('albumName', 'Required')
  await phone.see('Required')
  await album.discard()
})

test('a new bottle offers the last amount once, and the last brand; Back leaves the list before the sheet', async () => {
  const editor = await new Editor(phone, 'Bottle Feed').add('FEED', 'FEED.BOTTLE')
  await phone.press('bottleVolume!editor')
  // As long as no type is chosen, no amount is offered. Choosing formula brings up the 3 fl oz of
  // the bottle at 13:00.
  await phone.gone('bottleVolume!suggest')
  await editor.toggle('formula')
  await phone.press('bottleFormulaVolume!suggest')
  // Once taken, the offer has to go, or it would propose what the field already holds.
  await phone.gone('bottleFormulaVolume!suggest')
  await expectRow('bottleFormulaVolume').toBe('Formula Amount 3 fl oz')
  await editor.sheet.getByRole('button', { name: 'Formula Brand Kendamil' }).click()
  await phone.see('Recently Given')
  await phone.page.goBack()
  // The step back may close only the list of brands; the sheet beneath has to be there still,
  // ready for use.
  await editor.loaded()
  await editor.discard()
})

test('the last amount is taken in its own unit, also once another was chosen', async () => {
  const add = async () => {
    const editor = await new Editor(phone, 'Bottle Feed').add('FEED', 'FEED.BOTTLE')
    await editor.toggle('breast milk')
    return editor
  }
  const before = await add()
  await phone.press('bottleBreastMilkVolume!editor')
  // This makes fl oz the unit chosen last, while the last amount was given in mL. The sheet is
  // discarded, so no new bottle becomes the last one.
  await before.chooseUnit('fl oz')
  await before.discard()

  const editor = await add()
  await phone.press('bottleBreastMilkVolume!suggest')
  // Neither 120 fl oz nor a converted figure will do: the offer sets amount and unit together.
  await expectRow('bottleBreastMilkVolume').toBe('Breast Milk Amount 120 mL')
  await editor.discard()
})

test('an amount that was typed while the pump ran keeps its figure when its unit is put right after Stop', async () => {
  const pump = await new Editor(phone, 'Pump').add('PUMP')
  await pump.press('Start Timer')
  // The amount is entered between Start and Stop, so the stop has to leave it alone; the row is
  // checked right after.
  await pump.type('breastLeftVolume', '90')
  await phone.pressDone()
  await pump.press('Stop Timer')
  await expectRow('breastLeftVolume').toBe('Left Side Amount 90 fl oz')
  const stored = async () => (await records.added()).find(({ type }) => type === 'PUMP')
  // Yields undefined while there is no pump record and false while the left side still has a begin
  // time. Only a stored and stopped record gives true, which is what the poll waits for.
  const isStopped = async () => {
    const pumping = await stored()
    return pumping && !pumping.breastLeftBeginDt
  }
  await expect.poll(isStopped).toBe(true)
  await phone.press('breastLeftVolume!editor')
  // Only the label is corrected: 90 fl oz becomes 90 mL and is not converted.
  await pump.chooseUnit('mL')
  await pump.save()
  await expect.poll(stored).toMatchObject({ breastLeftVolumeNum: 90, breastLeftVolumeUnit: 'ML' })
})

test('a name that was only typed is gone with Back; one that was finished with Enter is stored', async () => {
  const editor = await addMedical()
  await editor.pickName(/^Medication/, 'Vitamin K')
  await editor.sheet.getByRole('button', { name: /^Medication/ }).click()
  await phone.press('search')
  await phone.page.keyboard.type('Iron')
  // Leaves the list with "Iron" typed but not finished. Opening the list again must show an empty
  // search, with nothing of it left over.
  await phone.page.goBack()
  await editor.loaded()
  await editor.sheet.getByRole('button', { name: /^Medication/ }).click()
  await expect.poll(() => phone.at('search').inputValue()).toBe('')
  await editor.press('Back')
  await editor.save()
  // The record added last is the one just saved. The array must match in length too, so a stray
  // "Iron" beside "Vitamin K" would fail here.
  await expect.poll(async () => (await records.added()).at(-1)).toMatchObject({ medicinez: [{ key: 'Vitamin K' }] })
})

test('a bottle whose type is corrected keeps its amount; what is added to its note goes after it', async () => {
  const editor = await new Editor(phone, 'Bottle Feed').add('FEED', 'FEED.BOTTLE')
  await editor.type('bottleVolume', '7')
  // Formula goes on, breast milk joins it, formula goes off again. The 7 was typed before any type
  // was chosen and has to end up with the one type that is left.
  for (const type of ['formula', 'breast milk', 'formula']) await editor.toggle(type)
  await expectRow('bottleBreastMilkVolume').toBe('Breast Milk Amount 7 fl oz')
  await editor.type('note', 'warmed')
  await editor.save()

  // The pattern uses \s because the space between figure and unit may be a non-breaking one, which
  // a plain space in a regular expression would not match.
  await card(phone, 'FEED')
    .getByTestId('item')
    .filter({ hasText: /7\sfl\soz/ })
    .click()
  await editor.loaded()
  const notes = editor.sheet.getByText('Notes', { exact: true })
  // once the sheet rests
  await notes.tap({ trial: true })
  // The tap is aimed at coordinates, so the box is measured only after the trial tap has waited
  // for the label to stop moving.
  const label = await notes.boundingBox()
  // as a finger presses: the browser may move it to a control nearby
  if (label) await phone.page.touchscreen.tap(label.x + 10, label.y + label.height / 2)
  // Pressing the label must put the cursor into the note. The text typed next goes to the focused
  // element, so typing earlier would lose it.
  await expect.poll(() => phone.at('note').evaluate((field) => field === document.activeElement)).toBe(true)
  await phone.page.keyboard.type(' twice')
  await editor.save()
  await expect
    .poll(async () => (await records.added()).at(-1))
    .toMatchObject({ bottleTypeBreastMilk: true, bottleTypeFormula: false, bottleVolume: 70, note: 'warmed twice' })
})

test('a stored bottle that was changed comes back from a restart as it was typed', async () => {
  await card(phone, 'FEED').getByTestId('item').filter({ hasText: 'Formula' }).first().click()
  const editor = await new Editor(phone, 'Bottle Feed').loaded()
  // The bottle opened here has formula as its type, so this toggle switches it off. That is why
  // the last step looks for an item without that word.
  await editor.toggle('formula')
  await editor.type('bottleVolume', '5')
  // The form has to be written to the kept state before the reload, or the restart would find an
  // older one. Five fl oz is held in tenths, as 50.
  await expect.poll(() => keptText(phone.page, '.navState')).toContain('"bottleVolume":50')
  await phone.page.reload()
  await editor.loaded()
  await editor.save()
  await card(phone, 'FEED')
    .getByTestId('item')
    .filter({ hasText: /5\sfl\soz/, hasNotText: 'Formula' })
    .waitFor()
  // Errors gather on the phone over the whole file, so this check belongs at the end of the last
  // test.
  expect(phone.errors).toEqual([])
})
