/** Babies, a pregnancy and the parent's own profile, from the Account tab: added, edited, exported and removed. */
import { readFileSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { allTrackTypeKeyz } from '../src/commons/keyz'
import type { TrackForm } from '../src/commons/types'
import { kindz, parseCsv } from '../src/model/export/testing/examples'
import { addDays, toIsoDate } from '../src/util/date'
import { openApp, type Phone } from './browser'
import { openReader, seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let anna: Phone
let seeded: Awaited<ReturnType<typeof seedFamily>>
let server: Awaited<ReturnType<typeof openReader>>
beforeAll(async () => {
  app = await openApp()
  const beginDt = new Date('2026-03-01T10:00:00Z')
  const more = allTrackTypeKeyz.map(
    (key) => ({ trackTypeKey: key, beginDt, note: 'Müsli 🍌', ...kindz[key] }) as TrackForm,
  )
  seeded = await seedFamily({ url: app.server.url, email: 'anna@home.test', babyName: 'Zoë', days: 1, more })
  server = await openReader(app.server.url, 'anna@home.test')
  anna = await app.newPhone()
  await anna.logIn('anna@home.test')
  await anna.press('#tabAccount')
  await anna.see('Share & Social')
  await anna.tap('Family')
  await anna.see('Children', 'Your Profile')
  // it has all files by then, and needs no network for the next screens
  await anna.installed()
})
afterEach(async () => {
  await setOffline(false)
  expect(anna.errors).toEqual([])
})
afterAll(async () => {
  await server?.close()
  await app?.close()
})

const setOffline = (offline: boolean) => anna.page.context().setOffline(offline)
const inDays = (days: number) => addDays(new Date(), days)
async function save() {
  await anna.tap('Save')
  await anna.gone('name')
}
/** The profile of that name as the server has it, with its family. */
async function stored(name: string) {
  const own = await server.read(`userz/${seeded.userKey}/familyKeyz`)
  const familySelfKey: unknown = await server.read(`userz/${seeded.userKey}/familySelfKey`)
  for (const familyKey of Object.keys(own)) {
    const childz = await server.read<{ name: string }>(`familyz/${familyKey}/childz`)
    const child = Object.values(childz).find((each) => each.name === name)
    if (child) return { ...child, familyKey, isPrivate: familyKey === familySelfKey }
  }
  return undefined
}
const arrived = (name: string) => expect.poll(() => stored(name), { timeout: 30_000 })

test('a baby is added and edited offline; removing it needs the server, and says so', async () => {
  const birthDt = inDays(-17)
  await setOffline(true)
  await anna.tap('Add child')
  await anna.tap('Save')
  await anna.see('Name is required', 'Required')
  await anna.type('name', 'Max')
  await anna.pickDate('birthDate', birthDt)
  await anna.page.keyboard.press('Escape')
  await anna.see('Discard Changes')
  await anna.tap('Cancel')
  await anna.page.getByRole('button', { name: 'Save' }).dblclick()
  await anna.gone('name')
  await anna.see('Max', 'Age 2 weeks')

  await anna.tap('Max')
  await anna.press('birthDateAdjustedEnabled')
  await anna.see('Due Date', 'Nighttime Hours')
  await anna.press('night')
  await anna.press('nightBegin!editor')
  await anna.page.getByRole('spinbutton', { name: 'AM or PM' }).press('a')
  await anna.tap('Done')
  await anna.see('7:01 AM')
  expect(await anna.page.getByRole('button', { name: 'Save' }).count()).toBe(0)
  await anna.page.goBack()
  await anna.see('Child')
  await save()

  await anna.tap('Max')
  await anna.press('stopTracking')
  await anna.press('removeProfile')
  expect(await anna.read('stopTrackingError')).toBe('Failed to connect to the server')
  await anna.see('Remove Profile')
  await setOffline(false)
  const birthDate = toIsoDate(birthDt)
  await arrived('Max').toMatchObject({ birthDate, birthDateAdjusted: birthDate, nightBeginEnd: '07:00,07:01' })
  await anna.press('removeProfile')
  await anna.see('Your family has been updated')
  await anna.gone('name')
  expect(await stored('Max')).toBeUndefined()
})

test('a photo is placed by fingers, keys and the wheel, and the avatar shows that part of it', async () => {
  const { page } = anna
  await anna.tap('Zoë')
  await anna.press('avatar')
  const picker = page.waitForEvent('filechooser')
  await anna.tap('Choose From Library')
  const picture = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { height: 300, width: 400 })
    const pen = canvas.getContext('2d')
    for (let at = 0; pen && at < 12; at++) {
      pen.fillStyle = `hsl(${at * 30} 70% 70%)`
      pen.fillRect((at % 4) * 100, Math.floor(at / 4) * 100, 100, 100)
    }
    return canvas.toDataURL('image/png').split(',')[1] ?? ''
  })
  await (await picker).setFiles({ buffer: Buffer.from(picture, 'base64'), mimeType: 'image/png', name: 'zoe.png' })
  const place = () =>
    expect.poll(async () => {
      const { width = 0, x = 0 } = (await anna.at('imageCrop!photo').boundingBox()) ?? {}
      return [x, width].map(Math.round)
    })
  await place().toEqual([-65, 520])
  await anna.at('imageCrop').hover()
  await anna.see('Select Photo')

  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', ...xs: number[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: xs.map((x, id) => ({ id, x, y: 450 })) })
  await touch('touchStart', 100)
  await touch('touchMove', 140)
  await place().toEqual([-25, 520])
  await touch('touchCancel')
  await place().toEqual([-65, 520])
  await touch('touchStart', 150, 250)
  await touch('touchMove', 100, 300)
  await touch('touchEnd')
  await place().toEqual([-325, 1040])
  await anna.at('imageCrop').press('ArrowRight')
  await place().toEqual([-315, 1040])
  await page.mouse.wheel(0, 5000)
  await place().toEqual([-55, 520])
  await page.mouse.down()
  await page.mouse.move(380, 450)
  await page.mouse.up()
  await place().toEqual([0, 520])

  await anna.tap('Save')
  await anna.gone('imageCrop')
  const [frame, photo] = [await anna.at('avatar').boundingBox(), await anna.at('avatar').locator('img').boundingBox()]
  expect([(photo?.x ?? 0) - (frame?.x ?? 0), photo?.width ?? 0].map(Math.round)).toEqual([1, 85])
  await anna.see('Export Data')
})

test('the export is a file for a spreadsheet, with every kind of record, also offline', async () => {
  await setOffline(true)
  const download = anna.page.waitForEvent('download')
  await anna.press('exportData')
  const file = await download
  expect(file.suggestedFilename()).toMatch(/^export_kuvi_zo_\d{8}\.csv$/)
  const bytes = readFileSync(await file.path())
  expect([...bytes.subarray(0, 3)]).toEqual([0xef, 0xbb, 0xbf])
  const [header, ...rows] = parseCsv(bytes.subarray(3).toString())
  expect(header?.slice(0, 2)).toEqual(['Type', 'Profile Name'])
  // the appointment is left out, and the profile has a line
  expect(new Set(rows.map(([type]) => type)).size).toBe(allTrackTypeKeyz.length)
  const vaccine = rows.find(([type]) => type === 'Vaccine')
  expect([vaccine?.[1], vaccine?.[4], vaccine?.[6]]).toEqual(['Zoë', 'Anna', 'Müsli 🍌'])
  await anna.press('/account/family/child#!headerLeft')
  await anna.gone('name')
})

test('a pregnancy is private, also one that is added offline; its sex is cleared; it is switched off and removed', async () => {
  await setOffline(true)
  await anna.tap('Add pregnancy')
  await anna.page.getByRole('radio', { name: 'Girl' }).click()
  await anna.pickDate('dueDate', inDays(100))
  await anna.see('Add Pregnancy')
  await save()
  await setOffline(false)
  await arrived('Your baby').toMatchObject({ gender: 'FEMALE', isPrivate: true, type: 'PREGNANCY' })

  await anna.tap('Your baby')
  await anna.see('Track Pregnancy', 'Export Data')
  await anna.page.getByRole('radio', { name: 'Girl' }).click()
  await anna.press('trackPregnancy')
  await anna.gone('exportData')
  await save()
  await anna.see('Off')
  await arrived('Your baby').toMatchObject({ disabled: true })
  expect(await stored('Your baby')).not.toHaveProperty('gender')

  await anna.tap('Your baby')
  await anna.press('stopTracking')
  await anna.see('Stop tracking')
  await anna.press('removeProfile')
  await anna.see('Your family has been updated')
  await anna.gone('name')
  expect(await stored('Your baby')).toBeUndefined()
})

test('the own postpartum profile is switched on and off, and follows the user’s name', async () => {
  await setOffline(true)
  await anna.tap('Anna')
  await anna.press('trackParent')
  await save()
  await setOffline(false)
  await arrived('Anna').toMatchObject({ isPrivate: true, type: 'PARENT' })

  await anna.tap('Anna')
  await anna.see('Profile', 'Edit Activities', 'Export Data')
  await anna.type('name', 'Annie')
  await anna.press('trackParent')
  await save()
  await anna.see('Annie')
  await arrived('Annie').toMatchObject({ disabled: true, type: 'PARENT' })
  expect(await stored('Anna')).toBeUndefined()
})

test('a second family is added offline, and stands beside the first', async () => {
  await setOffline(true)
  await anna.tap('Add new family')
  await anna.see('Add Family')
  await anna.type('name', 'Kim')
  await anna.pickDate('birthDate', inDays(-3))
  await save()
  await anna.see('Family with 1 child', 'Kim', 'Zoë')
  await anna.tap('Kim')
  await anna.see('Remove family', 'Add caregiver')
  await setOffline(false)
  await arrived('Kim').toMatchObject({ isPrivate: false })
  expect((await stored('Kim'))?.familyKey).not.toBe(seeded.familyKey)
})

test('the private family takes neither babies nor caregivers, whatever a link names', async () => {
  const link = { childKey: seeded.childKey, familyKey: (await stored('Annie'))?.familyKey ?? '' }
  await anna.open('child/account/family', link)
  await anna.see('Add pregnancy', 'Annie')
  expect(await anna.page.getByText(/^(Add child|Add caregiver|Remove family)$/).count()).toBe(0)

  await anna.open('child/account/family/invite', link)
  await anna.type('name', 'Ben')
  await anna.type('email', 'anna@home.test')
  await anna.press('send')
  await anna.see('You cannot invite yourself')
  await anna.type('email', 'ben@home.test')
  await anna.press('send')
  await anna.answer('OK')
  await anna.gone('send')
  expect(Object.keys(await server.read(`familyz/${seeded.familyKey}/familyInvitez`))).toHaveLength(1)
})
