/** The road of one record: from one caregiver's press on Save to the other's home screen, through everything that a day brings. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { beginOfDay } from '../src/util/date'
import { openApp, type Phone } from './browser'
import { seedFamily } from './seed'

/** Where a phone fetches what it has missed. */
const ACTIONS = '**/kuvi/own/app*'

let app: Awaited<ReturnType<typeof openApp>>
beforeAll(async () => {
  app = await openApp()
})
afterAll(() => app?.close())

const diaper = (phone: Phone) => phone.page.getByTestId('section_DIAPER')
const entries = (phone: Phone) => diaper(phone).getByTestId('item')

async function record(phone: Phone, kind: 'wet' | 'dirty' | 'dry', note: string) {
  await diaper(phone).getByTestId('add').click()
  await phone.press(kind)
  await writeNote(phone, note)
}
async function change(phone: Phone, position: number, note: string) {
  await entries(phone).nth(position).click()
  await writeNote(phone, note)
}
async function writeNote(phone: Phone, note: string) {
  await phone.press('note!editor')
  await phone.type('note', note)
  await phone.page.getByRole('button', { name: 'Save' }).click()
  await phone.gone('note')
}
/** The notes on the diaper card, newest record first. */
const notes = (phone: Phone) =>
  entries(phone).evaluateAll((rows) =>
    rows.map((row) => /(first|second|edited by \w+)/.exec(row.textContent ?? '')?.[0] ?? ''),
  )
const show = async (phones: Phone[], expected: string[]) => {
  for (const phone of phones) await expect.poll(() => notes(phone), { timeout: 15_000 }).toEqual(expected)
}

test('two caregivers share a day', async () => {
  const nowDt = beginOfDay(new Date())
  await seedFamily({
    url: app.server.url,
    email: 'anna@home.test',
    days: 0,
    nowDt,
    caregiver: { name: 'Ben', email: 'ben@home.test' },
  })
  const [anna, ben] = [await app.newPhone(), await app.newPhone()]
  const both = [anna, ben]
  await anna.logIn('anna@home.test')
  await ben.logIn('ben@home.test')
  for (const phone of both) await phone.see('Track a diaper change')
  for (const phone of both) await phone.installed()

  // the other's screen is told at once: his phone can't ask what is new
  await ben.page.route(ACTIONS, (route) => route.abort())
  await record(anna, 'wet', 'first')
  await show(both, ['first'])
  await ben.page.unroute(ACTIONS)

  // both go on while one is offline; the later edit of the same record stays
  await ben.page.context().setOffline(true)
  await change(ben, 0, 'edited by Ben')
  await record(ben, 'dirty', 'second')
  await show([ben], ['second', 'edited by Ben'])
  await change(anna, 0, 'edited by Anna')
  await ben.page.context().setOffline(false)
  await show(both, ['second', 'edited by Anna'])

  // a reload without network shows everything, and what is recorded then arrives later
  await ben.page.context().setOffline(true)
  await ben.page.reload()
  await show([ben], ['second', 'edited by Anna'])
  await change(ben, 0, 'edited by Ben')
  await ben.page.context().setOffline(false)
  await show(both, ['edited by Ben', 'edited by Anna'])

  // the server goes away and comes back; nobody has to do anything
  await app.restartServer()
  await entries(anna).nth(1).click()
  await anna.press('delete')
  await anna.answer('Delete')
  await show(both, ['edited by Ben'])
  expect([...anna.errors, ...ben.errors]).toEqual([])
})
