import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type BackEnd, createFamily, openDatabase } from '~/model/testKit'
import { copyToAvatarPhoto, existsPhoto } from '~/native/photoFile'
import { installPlatform } from '~/platform'
import type { Device } from '~/platform/firebase/testKit'
import { startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'
import { ChildModel, onChildDeleting } from '../childModel/ChildModel'
import { FamilyInvitezModel } from '../familyInvitez'
import { FamilyTrackzDao } from '../familyTrackzDao/FamilyTrackzDao'
import { FamilyUserConfigModel, FamilyUserConfigModel_Background } from '../familyUserConfigModel'
import { FamilyUserzModel } from '../familyUserz'
import { FamilyCryptConfigModel } from '../photoModel'
import {
  FamilyChildAvatarzModel,
  FamilyChildzModel,
  FamilyChildzModel_Background,
  toFamilyName,
} from './FamilyChildzModel'

const F = 'family1'
let backEnd: BackEnd
let device: Device
let uid: string
let child: (key: string) => ChildModel
let phone: ReturnType<typeof memoryPlatform>

beforeAll(async () => {
  backEnd = await startBackEnd()
  device = await backEnd.join('anna')
  uid = device.auth.currentUser?.uid ?? ''
  phone = memoryPlatform({ firebase: device })
  installPlatform(phone)
  await createFamily(device)
  const dao = new FamilyTrackzDao(await openDatabase(), device.database, `familyz/${F}/trackz`, F, uid)
  child = (key) => new ChildModel(device.database, dao, { updateTrack: async () => undefined }, key, F, uid)
})
afterAll(() => backEnd.end())

test('a family is named after its profiles, the eldest first', () => {
  const named = (...names: string[]) =>
    names.map((name, i) => ({ key: `${i}`, name, birthDate: new Date(2025 - i, 1) }))
  expect([[], ['Ann'], ['Bo', 'Ann'], ['Cy', 'Bo', 'Ann']].map((names) => toFamilyName(named(...names)))).toEqual([
    'Family',
    'Ann',
    'Ann & Bo',
    'Ann, Bo & Cy',
  ])
})

test('profiles: saved with their checks, listed with those that are off counted, copied for work without screens', async () => {
  await expect(child('child1').update({ name: 'Mia' })).rejects.toMatchObject({ formError: { birthDate: 'required' } })
  await child('child1').update({ name: 'Mia', birthDate: new Date('2025-03-01T00:00'), genderKey: 'FEMALE' })
  await child('self').update({ childTypeKey: 'PARENT', name: 'Anna', disabled: true })
  await device.database.ref(`familyz/${F}/childz/other`).update({ type: 'TWIN', name: 'From a newer app' })
  const list = new FamilyChildzModel(device.database, F, uid)
  const copy = new FamilyChildzModel_Background(F, uid)
  copy.attachToSource(list)
  const mia = { key: 'child1', familyKey: F, childTypeKey: 'CHILD', familyName: 'Mia & Anna', index: 0 }
  expect(await list.get()).toMatchObject([mia])
  expect(await new FamilyChildzModel(device.database, F, uid, true).get()).toMatchObject([
    mia,
    { key: 'self', index: 1 },
  ])
  await vi.waitFor(async () =>
    expect(await copy.get()).toMatchObject([{ ...mia, familyName: 'Mia', genderKey: 'FEMALE' }]),
  )
  await copy.close(true)
  expect(await copy.get()).toEqual([])
})

test('a profile creates records in its own name, and keeps one model for one question', async () => {
  const mia = child('child1')
  const track = await mia.createTrack({ trackTypeKey: 'DIAPER', beginDt: new Date(), createUserKey: 'somebody else' })
  expect(await track.get()).toMatchObject({ childKey: 'child1', createUserKey: uid, userKey: uid })
  expect(mia.trackHistoryChunk(27)).toBe(mia.trackHistoryChunk(15))
  expect(mia.trackHistoryChunk(28)).not.toBe(mia.trackHistoryChunk(27))
  expect(mia.trackSummary(new Date('2025-03-05T20:00'))).toBe(mia.trackSummary(new Date('2025-03-05T21:00')))
  expect(mia.trackTrend(new Date('2025-03-05T01:00'))).toBe(mia.trackTrend(new Date('2025-03-05T23:00')))
})

test('deleting a profile first clears what lies outside the app, and a failure there changes nothing', async () => {
  await child('gone').update({ name: 'Gone', birthDate: new Date() })
  const cleared = vi.fn(() => Promise.reject(new Error('no storage')))
  const off = onChildDeleting(cleared)
  await child('gone').delete()
  off()
  expect(cleared).toHaveBeenCalledWith({ familyKey: F, childKey: 'gone' })
  await vi.waitFor(async () => expect(await child('gone').get()).toBeNull())
})

test('invitations: never to oneself, never to what is no address', async () => {
  const invitez = new FamilyInvitezModel(device.auth, device.database, F, uid)
  const ownAuth = { currentUser: { email: 'anna@kuvi.test' } } as typeof device.auth
  const own = new FamilyInvitezModel(ownAuth, device.database, F, uid)
  await expect(own.create({ email: 'ANNA@kuvi.test', name: 'Me' })).rejects.toMatchObject({
    formError: { email: 'inviteSelf' },
  })
  await expect(invitez.create({ email: 'ben', name: '' })).rejects.toMatchObject({
    formError: { email: 'invalid', name: 'required' },
  })
  await invitez.create({ email: 'Ben@kuvi.test', name: ' Ben  B ' })
  const [invite] = await invitez.awaitValue((all) => all.length > 0)
  expect(invite).toMatchObject({ email: 'ben@kuvi.test', name: 'Ben B' })
  await invitez.delete(invite?.key ?? '')
  await invitez.awaitValue((all) => all.length === 0)
  expect(await new FamilyUserzModel(device.database, F).get()).toMatchObject([{ key: uid }])
})

test('what a user records: changes add up, also made at once and offline', async () => {
  const config = new FamilyUserConfigModel(device.database, F, uid)
  const copy = new FamilyUserConfigModel_Background(F, uid)
  copy.attachToSource(config)
  await config.updateTrackTypeConfig([
    ['SLEEP', true],
    ['DIAPER', false],
  ])
  // "not now" for one activity leaves all the others as they were for the family
  await config.ignoreChildHiddenWarningTrackType('DIAPER', 'child1')
  const typez = async (key: string) => (await config.get()).childz?.[key]?.trackTypeKeyz.slice(0, 2).join(' ')
  expect(await typez('child1')).toBe('SLEEP ROUTINE')
  expect((await config.get()).childz?.child1?.ignoreHiddenWarningTrackTypeKeyz).toEqual(['DIAPER'])

  device.database.goOffline()
  const changes = [
    config.enableChildTrackType('DIAPER', 'child1'),
    config.enableChildTrackType('PUMP', 'other'),
    config.updateChildLiveActivityPreferences({ optOut: true }, 'child1'),
  ]
  await vi.waitFor(async () => expect((await config.get()).liveActivities).toEqual({ optOut: { child1: true } }))
  expect([await typez('child1'), await typez('other')]).toEqual(['DIAPER SLEEP', 'PUMP SLEEP'])
  expect((await config.get()).childz?.child1?.ignoreHiddenWarningTrackTypeKeyz).toEqual([])
  device.database.goOnline()
  await Promise.all(changes)
  await config.updateChildLiveActivityPreferences({ optOut: false }, 'child1')
  expect((await config.get()).liveActivities).toBeNull()
  await vi.waitFor(async () => expect(await copy.get()).toEqual(await config.get()))
  await copy.close(true)
  await expect(config.enableChildTrackType('PUMP', '')).rejects.toThrow("'childKey' is required")
})

test('two devices that find no photo key agree on one', async () => {
  const other = await backEnd.logIn('anna')
  const key = `familyz/keyless`
  await device.database
    .ref()
    .update({ [`${key}/userKey`]: uid, [`${key}/userKeyz/${uid}`]: true, [`userz/${uid}/familyKeyz/keyless`]: true })
  const configz = [device, other].map(({ database }) => new FamilyCryptConfigModel(database, 'keyless'))
  const [a, b] = await Promise.all(configz.map((config) => config.awaitValue((value) => Boolean(value?.photoV1))))
  expect(a?.photoV1).toBeTruthy()
  expect(b).toEqual(a)
})

test('the pictures of the profiles leave the device with their user', async () => {
  phone.photos.files.set('picked', new Uint8Array([1]))
  const { photoUri: uri } = await copyToAvatarPhoto('picked')
  const avatarz = new FamilyChildAvatarzModel(F, uid)
  const offset = { top: '0.000%', right: '-16.667%', bottom: '0.000%', left: '-16.667%' } as const
  await avatarz.updateChild('child1', { uri, offset })
  await avatarz.close()
  expect(await avatarz.getChild('child1')).toEqual({ uri, offset })
  await avatarz.close(true)
  expect([await avatarz.getChild('child1'), await existsPhoto(uri)]).toEqual([null, false])
})
