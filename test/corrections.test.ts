/** Who corrects one thing in what is stored long ago, or adds a note to it, is held up by nothing else in it, and changes nothing else. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import { addDays, addDuration, beginOfMinute, DAY, HOUR, MINUTE } from '../src/util/date'
import { pushKey } from '../src/util/dbKey'
import { openApp, type Phone } from './browser'
import { card, Editor } from './editor'
import { openEntry } from './openEntry'
import { watchRecords } from './records'
import { openReader, seedFamily, seedPregnancy } from './seed'
import { Guide } from './tour/Guide'

const nowDt = new Date()
const ago = (millis: number) => addDuration(nowDt, -millis)
const sleep = (begin: number, end?: number) =>
  ({
    trackTypeKey: 'SLEEP',
    key: pushKey(),
    beginDt: ago(begin),
    tz: 'UTC',
    ...(end !== undefined && { endDt: ago(end) }),
  }) as TrackForm & { key: string }

/** As two phones may store them that were offline. */
const [first, second] = [sleep(3 * DAY, 3 * DAY - 2 * HOUR), sleep(3 * DAY - HOUR, 3 * DAY - 3 * HOUR)]
const forgotten = sleep(21 * DAY)
/** From before the pregnancy, as it is reckoned since a scan. */
const earliest = {
  trackTypeKey: 'PREGNANCY_NOTE',
  key: pushKey(),
  beginDt: addDays(nowDt, -290),
  note: 'A line',
} as TrackForm & { key: string }

let app: Awaited<ReturnType<typeof openApp>>
let family: Awaited<ReturnType<typeof seedFamily>>
let pregnancy: Awaited<ReturnType<typeof seedPregnancy>>
let server: Awaited<ReturnType<typeof openReader>>
let readers: Awaited<ReturnType<typeof watchRecords>>[]
let anna: Phone
let guide: Guide

beforeAll(async () => {
  app = await openApp()
  const { url } = app.server
  const email = 'anna@home.test'
  family = await seedFamily({ url, email, days: -1, nowDt: addDays(nowDt, -60), more: [first, second, forgotten] })
  pregnancy = await seedPregnancy({ url, email, isSeeded: true, dueDate: nowDt, trackz: [earliest] })
  readers = await Promise.all([family, pregnancy].map((seed) => watchRecords(url, seed)))
  server = await openReader(url, email)
  anna = await app.newPhone({ reducedMotion: 'reduce' })
  await anna.logIn(email)
  guide = await Guide.of(anna.page)
})
afterAll(async () => {
  for (const reader of [...(readers ?? []), server]) await reader?.close()
  await app?.close()
})

const stored = async ({ key }: { key: string }) =>
  Object.assign({}, ...(await Promise.all(readers.map(({ all }) => all()))))[key]
const span = ({ beginDt, endDt }: TrackForm) => ({ beginDt: Number(beginDt), ...(endDt && { endDt: Number(endDt) }) })

test('from the due date on, a pregnancy is renamed, gets a sex and is switched off', async () => {
  const profile = async () => (await server.read(`familyz/${pregnancy.familyKey}/childz`))[pregnancy.childKey]
  const before = await profile()
  await anna.press('#tabAccount')
  await anna.tap('Family')
  await anna.tap('Bean')
  await anna.type('name', 'Robin')
  await anna.page.getByRole('radio', { name: 'Girl' }).click()
  await anna.tap('Save')
  await anna.gone('name')
  await expect.poll(profile).toEqual({ ...Object(before), gender: 'FEMALE', name: 'Robin' })

  await anna.tap('Robin')
  await anna.pickDate('dueDate', addDays(nowDt, -1))
  await anna.tap('Save')
  await anna.see('Must be in the future')
  await anna.page.goBack()
  await anna.answer('Discard')
  await anna.gone('name')

  await anna.tap('Robin')
  await anna.press('trackPregnancy')
  await anna.tap('Save')
  await anna.see('Off')
  await expect.poll(profile).toEqual({ ...Object(before), disabled: true, gender: 'FEMALE', name: 'Robin' })
  await guide.closeAll()
})

test('an entry from before a due date that was moved takes a note', async (context) => {
  const editor = await openEntry({ guide, phone: anna }, earliest, pregnancy, context)
  await editor.type('note', ' on the test')
  await editor.save()
  await expect
    .poll(() => stored(earliest))
    .toMatchObject({ beginDt: Number(earliest.beginDt), note: 'A line on the test' })
})

test('a note on a nap that overlaps another is saved, and changes the times of neither', async (context) => {
  const editor = await openEntry({ guide, phone: anna }, first, family, context)
  await editor.type('note', 'in the pram')
  await editor.save()
  await expect.poll(() => stored(first)).toMatchObject({ ...span(first), note: 'in the pram' })
  expect(await stored(second)).toMatchObject(span(second))
})

test('a sleep that was forgotten weeks ago stays open beside a later one, until somebody enters its end', async (context) => {
  const before = await stored(forgotten)
  const [tracker] = readers
  await anna.press('#tabActivity')
  const editor = await new Editor(anna, 'Sleep').add('SLEEP')
  await editor.press('Start Timer')
  await editor.button('Stop Timer').waitFor()
  await editor.close()
  await card(anna, 'SLEEP').getByText('Sleeping', { exact: true }).waitFor()
  await editor.add('SLEEP')
  await editor.press('Stop Timer')
  await editor.save()
  await card(anna, 'SLEEP').getByText('Woke up', { exact: true }).waitFor()
  await expect.poll(() => tracker?.added()).toMatchObject([{ beginDt: expect.any(Number), endDt: expect.any(Number) }])
  expect(await stored(forgotten)).toEqual(before)

  const late = await openEntry({ guide, phone: anna }, forgotten, family, context)
  await late.press('Stop Timer')
  await late.press('Save')
  await anna.see('Over time limit')
  const endDt = beginOfMinute(addDuration(forgotten.beginDt ?? nowDt, 90 * MINUTE))
  await anna.pickDate('endDt', endDt, 'date')
  await late.pickTime('End Time', endDt.toLocaleTimeString('en', { timeStyle: 'short' }).replace(/\s/, ' '))
  await late.save()
  await expect.poll(() => stored(forgotten)).toMatchObject({ beginDt: Number(forgotten.beginDt), endDt: Number(endDt) })
  expect(anna.errors).toEqual([])
})
