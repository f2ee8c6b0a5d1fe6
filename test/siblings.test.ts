/** Babies of one family who don't get the same. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import { addDuration, HOUR } from '../src/util/date'
import { pushKey } from '../src/util/dbKey'
import { Decimal } from '../src/util/decimal'
import { openApp, type Phone } from './browser'
import { Editor } from './editor'
import { watchRecords } from './records'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let records: Awaited<ReturnType<typeof watchRecords>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  const { url } = app.server
  const bottle = (formulaName: string, hours: number): TrackForm => ({
    trackTypeKey: 'FEED.BOTTLE',
    beginDt: addDuration(new Date(), -hours * HOUR),
    bottleTypeFormula: true,
    bottleFormulaVolume: Decimal(3),
    bottleFormulaVolumeUnitKey: 'FLOZ',
    formulaName,
  })
  const born = { type: 'CHILD', birthDate: '2025-01-01' }
  const seed = await seedFamily({
    url,
    email: 'anna@home.test',
    days: -1,
    nowDt: new Date('2025-01-02'),
    more: [bottle('Goat', 3)],
    profiles: {
      [pushKey()]: { stored: { ...born, name: 'Leo' }, trackz: [bottle('Oat', 1)] },
      [pushKey()]: { stored: { ...born, name: 'Zoe' } },
    },
  })
  records = await watchRecords(url, seed)
  phone = await app.newPhone({ reducedMotion: 'reduce' })
  await phone.logIn(seed.email)
})
afterAll(async () => {
  await records?.close()
  await app?.close()
})

test.each([
  { baby: 'Mia', brand: 'Goat' },
  { baby: 'Leo', brand: 'Oat' },
  { baby: 'Zoe', brand: 'Select' },
])('the formula of $baby begins with the brand “$brand”, whatever the others got last', async ({ baby, brand }) => {
  if ((await phone.read('childName')) !== baby) {
    await phone.press('childName')
    await phone.page.getByRole('dialog').getByText(baby, { exact: true }).click()
    await expect.poll(() => phone.read('childName')).toBe(baby)
  }
  const editor = await new Editor(phone).add('FEED', 'FEED.BOTTLE')
  await editor.toggle('formula')
  await editor.sheet.getByRole('button', { name: `Formula Brand ${brand}` }).waitFor()
  await editor.type('bottleFormulaVolume', '4')
  await phone.pressDone()
  await editor.save()
  await expect.poll(async () => (await records.added()).at(-1)?.formulaName ?? 'Select').toBe(brand)
})
