import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import type { Connection } from '~/model/sqlite/Sqlite'
import { type BackEnd, callAction, createFamily, FamilyPhone, openDatabase } from '~/model/testKit'
import { copyToTrackPhoto, existsPhoto, resolvePhotoUri } from '~/native/photoFile'
import { installPlatform } from '~/platform'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'
import { PhotoModel } from '../photoModel'
import { instreamPath } from '../trackModel/pushTrackInstream'
import { isFamilyPhoto, PhotoStorageHelper } from '.'

const F = 'family1'
const PICTURE = new Uint8Array([1, 2, 3])
const phone = memoryPlatform()
const photoKey = {
  onValue: (listener: (value: { photoV1: string }) => void) => listener({ photoV1: 'A'.repeat(43) }),
  offValue: () => undefined,
}
let backEnd: BackEnd
let anna: Person
let ben: Person

interface Person {
  device: Device
  records: FamilyPhone
  photos: PhotoStorageHelper
}
async function openPerson(device: Device, conn?: Connection): Promise<Person> {
  const records = new FamilyPhone(device, conn ?? (await openDatabase()), { familyKey: F, childKey: 'child1' })
  const photos = new PhotoStorageHelper(records.dao, photoKey, F, 'u', { storage: device.storage })
  await records.dao.open()
  await photos.open()
  return { device, records, photos }
}

beforeAll(async () => {
  installPlatform(phone)
  backEnd = await startBackEnd()
  const [a, b] = [await backEnd.join('anna'), await backEnd.join('ben')]
  await createFamily(a)
  await callAction(a, '/familyInvite/create', { email: 'ben@example.org', familyKey: F, name: 'Ben' })
  await callAction(b, '/familyInvite/join', { familyKey: F, multiFamily: true })
  anna = await openPerson(a)
  ben = await openPerson(b)
})
afterAll(async () => {
  for (const { photos, records } of [anna, ben]) {
    await photos.close()
    await records.dao.close()
  }
  await backEnd.end()
})

const instream = ({ records: { dao } }: Person) => instreamPath(F, dao.userKey)
const offline = () => Object.assign(new Error('offline'), { code: 'storage/retry-limit-exceeded' })
const pick = async () => {
  phone.photos.files.set('picked', PICTURE)
  return (await copyToTrackPhoto('picked', { pathPrefix: F })).photoUri
}
const record = (uri?: string) =>
  ({
    trackTypeKey: 'DIAPER',
    beginDt: new Date('2026-03-01T10:00Z'),
    diaperTypePee: true,
    photo: uri ? { uri } : undefined,
  }) as TrackForm
const becomes = (person: Person, uri: string, status: string | undefined) =>
  vi.waitFor(async () => expect((await person.photos.get(uri))?.status).toBe(status))
const hosted = (uri: string) =>
  anna.device.storage.get(`photo/${uri.split(':')[1]}`).then(
    (data) => data.length,
    (error) => error.code,
  )
/** Both phones of this test share one disk, so what the other one must fetch is taken off it first. */
const loseFile = (uri: string) => phone.photos.files.delete(resolvePhotoUri(uri))

test('a photo reaches the other caregiver encrypted, and leaves every device and the server with its record', async () => {
  const uri = await pick()
  const photo = new PhotoModel(anna.photos, uri, F, 'u')
  const seen: (string | undefined)[] = []
  const off = photo.onValue((value) => seen.push(value?.status))
  photo.beginUpload()
  expect(await photo.awaitValue((value) => value?.status === 'done')).toEqual({
    uri,
    status: 'done',
    wh: phone.photos.size,
  })
  expect(seen).toEqual([undefined, 'upload', 'done'])
  off()
  expect(await hosted(uri)).toBeGreaterThan(PICTURE.length)

  loseFile(uri)
  await anna.records.save('t1', record(uri))
  await becomes(ben, uri, 'done')
  expect(phone.photos.files.get(resolvePhotoUri(uri))).toEqual(PICTURE)

  await anna.records.save('t1', record())
  await becomes(anna, uri, undefined)
  await becomes(ben, uri, undefined)
  expect([await existsPhoto(uri), await hosted(uri)]).toEqual([false, 'storage/object-not-found'])
})

test('without a network a photo can be saved and seen, and goes out later', async () => {
  const put = vi.spyOn(anna.device.storage, 'put').mockRejectedValue(offline())
  const uri = await pick()
  anna.photos.beginUpload(uri)
  await becomes(anna, uri, 'done')
  await anna.records.save('t2', record(uri))
  expect(await hosted(uri)).toBe('storage/object-not-found')
  put.mockRestore()
  anna.device.database.goOffline()
  anna.device.database.goOnline()
  await vi.waitFor(async () => expect(await hosted(uri)).toBeGreaterThan(0))
})

test('a sync that is through before the connection keeps an edit made offline, also after a restart', async () => {
  await ben.records.save('t4', record())
  await vi.waitFor(async () => expect(await anna.records.recordz()).toHaveProperty('t4'))
  anna.device.database.goOffline()
  const put = vi.spyOn(anna.device.storage, 'put').mockRejectedValue(offline())
  const uri = await pick()
  await anna.records.save('t4', record(uri))
  await anna.records.dao.sync()
  expect((await anna.records.recordz()).t4?.photo).toMatchObject({ uri })

  await anna.device.database.saved()
  await anna.photos.close()
  await anna.records.dao.close()
  anna = await openPerson(anna.device, anna.records.dao.conn)
  await anna.records.dao.resync(true)
  await anna.records.dao.sync()
  expect((await anna.records.recordz()).t4?.photo).toMatchObject({ uri })

  put.mockRestore()
  anna.device.database.goOnline()
  await vi.waitFor(async () => expect(await hosted(uri)).toBeGreaterThan(0))
  await vi.waitFor(async () => expect((await ben.records.recordz()).t4?.photo).toMatchObject({ uri }))
})

test('a version from elsewhere never deletes a photo that isn’t uploaded', async () => {
  const put = vi.spyOn(anna.device.storage, 'put').mockRejectedValue(offline())
  const uri = await pick()
  await anna.records.save('t5', record(uri))
  // the server knows nothing of the deletion below: a late echo of the save would bring the record back
  await vi.waitFor(async () => expect(await ben.records.recordz()).toHaveProperty('t5'))
  await anna.records.dao.sync()
  anna.records.dao.onSubscriptionUpdate({ t5: { deleteDt: Date.now() + 60_000 } })
  await vi.waitFor(async () => expect(await anna.records.recordz()).not.toHaveProperty('t5'))
  await becomes(anna, uri, 'done')
  expect(await existsPhoto(uri)).toBe(true)
  put.mockRestore()
})

/** Saved, and there for everybody. */
async function savePhoto(trackKey: string) {
  const uri = await pick()
  await anna.records.save(trackKey, record(uri))
  // its state says "done" as soon as it can be shown
  const { q } = anna.records.dao
  await vi.waitFor(async () =>
    expect((await q`select status from trackPhotoz where uri = ${uri}`).rows).toEqual([{ status: 'done' }]),
  )
  await vi.waitFor(async () => expect(await ben.records.recordz()).toHaveProperty(trackKey))
  return uri
}
const reconnect = ({ device: { database } }: Person) => {
  database.goOffline()
  database.goOnline()
}

test('a photo whose upload was cut off by the end of the app can be saved without a network', async () => {
  const put = vi.spyOn(anna.device.storage, 'put').mockImplementation(() => new Promise(() => undefined))
  const uri = await pick()
  anna.photos.beginUpload(uri)
  await vi.waitFor(() => expect(put).toHaveBeenCalled())
  await becomes(anna, uri, 'upload')
  await anna.photos.close()
  await anna.records.dao.close()
  anna.device.database.goOffline()
  anna = await openPerson(anna.device, anna.records.dao.conn)
  await becomes(anna, uri, 'done')
  put.mockRestore()
  anna.device.database.goOnline()
  await vi.waitFor(async () => expect(await hosted(uri)).toBeGreaterThan(0))
})

test('a saved photo stays visible here when its upload fails, and goes out later', async () => {
  const put = vi.spyOn(anna.device.storage, 'put').mockRejectedValue(new Error('refused'))
  const uri = await pick()
  await anna.records.save('t6', record(uri))
  await vi.waitFor(() => expect(put).toHaveBeenCalled())
  await becomes(anna, uri, 'done')
  reconnect(anna)
  await vi.waitFor(() => expect(put).toHaveBeenCalledTimes(2))
  await becomes(anna, uri, 'done')
  put.mockRestore()
  reconnect(anna)
  await vi.waitFor(async () => expect(await hosted(uri)).toBeGreaterThan(0))
})

test('a record that is saved after another caregiver deleted it brings its photo back', async () => {
  const uri = await savePhoto('t7')
  await ben.photos.close()
  const editor = new PhotoModel(anna.photos, uri, F, 'u')
  const close = editor.onValue(() => undefined)
  await editor.awaitValue((value) => value?.status === 'done')
  await ben.records.track('t7').delete()
  await ben.device.storage.delete(`photo/${uri.split(':')[1]}`)
  await vi.waitFor(async () => expect(await anna.records.recordz()).not.toHaveProperty('t7'))
  await becomes(anna, uri, 'delete')

  await anna.records.save('t7', record(uri))
  await vi.waitFor(async () => expect(await hosted(uri)).toBeGreaterThan(0))
  await ben.records.track('t7').delete()
  await becomes(anna, uri, 'delete')
  close()
  await becomes(anna, uri, undefined)
  expect(await existsPhoto(uri)).toBe(false)
  ben = await openPerson(ben.device, ben.records.dao.conn)
})

test('an edit made offline sends the photo again that another caregiver had replaced meanwhile', async () => {
  const uri = await savePhoto('t8')
  anna.device.database.goOffline()
  await ben.device.storage.delete(`photo/${uri.split(':')[1]}`)
  await anna.records.save('t8', { ...record(uri), note: 'late' } as TrackForm)
  anna.device.database.goOnline()
  await vi.waitFor(async () => expect(await hosted(uri)).toBeGreaterThan(0))
})

test('a back end that went back to an older copy gets the photo again', async () => {
  const uri = await savePhoto('t11')
  await anna.device.storage.delete(`photo/${uri.split(':')[1]}`)
  await anna.photos.offerAgain()
  await vi.waitFor(async () => expect(await hosted(uri)).toBeGreaterThan(0))
})

test('a deletion made offline spares the photo of a record that was changed later', async () => {
  const uri = await savePhoto('t9')
  await becomes(ben, uri, 'done')
  const remove = vi.spyOn(ben.device.storage, 'delete')
  ben.device.database.goOffline()
  await ben.records.track('t9').delete()
  await anna.records.save('t9', { ...record(uri), note: 'later' } as TrackForm)
  await anna.device.database.saved()
  await vi.waitFor(async () => expect(await anna.device.database.unconfirmed(instream(anna))).toEqual([]))
  ben.device.database.goOnline()
  await vi.waitFor(async () => expect(await ben.records.recordz()).toHaveProperty('t9'))
  await becomes(ben, uri, 'done')
  expect([await existsPhoto(uri), remove.mock.calls]).toEqual([true, []])
})

test('a photo that was given up while its slow upload was under way leaves nothing behind', async () => {
  const { put } = anna.device.storage
  let arrive = (): void => undefined
  const slow = vi.spyOn(anna.device.storage, 'put').mockImplementation(async (path, data) => {
    await new Promise<void>((resolve) => {
      arrive = resolve
    })
    return put(path, data)
  })
  const uri = await pick()
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout'] })
  anna.photos.beginUpload(uri)
  await vi.waitFor(() => expect(slow).toHaveBeenCalled())
  anna.photos.beginDeleteIfUnattached(uri)
  await becomes(anna, uri, 'deleteAll')
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  await vi.waitFor(async () => expect(await existsPhoto(uri)).toBe(false))
  arrive()
  await slow.mock.results[0]?.value
  await becomes(anna, uri, undefined)
  expect(await hosted(uri)).toBe('storage/object-not-found')
  slow.mockRestore()
})

test('a photo that a form gave up goes only if no record shows it', async () => {
  const [kept, given] = [await pick(), await pick()]
  anna.photos.beginUpload(given)
  await becomes(anna, given, 'done')
  await anna.records.save('t3', record(kept))
  await becomes(anna, kept, 'done')
  for (const uri of [kept, given]) anna.photos.beginDeleteIfUnattached(uri)
  await becomes(anna, given, undefined)
  expect([await existsPhoto(given), await existsPhoto(kept)]).toEqual([false, true])
})

test.each([
  ['kuvi.photo.track:family1/a.jpg', true],
  ['kuvi.photo.track:family2/a.jpg', false],
  ['kuvi.photo.track:family1/../family2/a.jpg', false],
  ['kuvi.photo.track:family1/x/a.jpg', false],
  ['kuvi.photo.avatar:family1/a.jpg', false],
  ['https://elsewhere.test/family1/a.jpg', false],
])('%s is a photo of this family: %s', (uri, expected) => expect(isFamilyPhoto(uri, 'family1')).toBe(expected))

test('after a log-out no photo of the family is left', async () => {
  await pick()
  await ben.photos.close(true)
  expect([...phone.photos.files.keys()].filter((address) => address.includes(F))).toEqual([])
})
