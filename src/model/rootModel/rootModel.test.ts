import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Reminder } from '~/commons/reminder/types'
import type { TrackForm } from '~/commons/types'
import * as sessions from '~/native/runningSessions'
import { installPlatform } from '~/platform'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { type MemoryPlatform, memoryPlatform } from '~/platform/memory'
import { setClock } from '~/util/clock'
import { addDuration, beginOfMinute, HOUR, toTimePartial } from '~/util/date'

// one phone with the whole data layer, and a second caregiver's device as the other end of the line
let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let phone: MemoryPlatform
let app: Device
let ben: Device
let RootModel: typeof import('./RootModel').RootModel
let background: typeof import('~/reminder/handleMessage')
let kit: typeof import('~/model/testKit')
let sqlite: typeof import('~/model/sqlite/Sqlite').sqlite

beforeAll(async () => {
  backEnd = await startBackEnd()
  app = await backEnd.join('anna')
  ben = await backEnd.join('ben')
  phone = memoryPlatform({ firebase: app })
  await phone.notifications.requestPermission()
  installPlatform(phone)
  // loaded now, since some modules look at the phone only once
  ;({ RootModel } = await import('./RootModel'))
  ;({ sqlite } = await import('~/model/sqlite/Sqlite'))
  background = await import('~/reminder/handleMessage')
  kit = await import('~/model/testKit')
})
afterAll(() => backEnd.end())

const open = () => RootModel.open(app.auth, app.database, app.messaging, sqlite)
const nowDt = beginOfMinute(Date.now())
/** That many hours from now. */
const at = (hours: number) => addDuration(nowDt, hours * HOUR)
const diaper = (note: string): TrackForm => ({ trackTypeKey: 'DIAPER', beginDt: at(-2), diaperTypePee: true, note })
const bottle = (hours: number): TrackForm => ({
  trackTypeKey: 'FEED.BOTTLE',
  beginDt: at(hours),
  bottleTypeFormula: true,
})
const mia = { name: 'Mia', birthDate: at(-2000) }

/** In how many hours each notification will come. */
const due = async (): Promise<Record<string, number>> =>
  Object.fromEntries(
    (await phone.notifications.pending()).map(({ notification, trigger }) => [
      notification.id,
      (trigger.timestamp - Number(nowDt)) / HOUR,
    ]),
  )

test('from the first start to the log-out', async () => {
  let root = await open()
  const user = root.user()
  expect(await user.hasFamily()).toBe(false)

  const family = await user.createFamily()
  const { familyKey } = family
  const [child] = await family.createChildz([mia])
  const childKey = child?.childKey ?? ''
  await user.childz().awaitValue((childz) => childz.length === 1)
  await user.selectChild({ key: childKey, childTypeKey: 'CHILD' })
  expect(await user.localConfig().get()).toMatchObject({ childTypeKey: 'CHILD' })
  await child?.createTrack(diaper('by Anna'))
  await child?.createTrack(bottle(-1))
  // a timer that runs, with its own notice
  await child?.createTrack({ trackTypeKey: 'SLEEP', beginDt: at(-0.25) })

  // the reminder follows the feed, which the back end must know whenever the app is closed
  const { tray } = phone.notifications
  const isFollowed = new Set<boolean>()
  const offTray = tray.subscribe(() => {
    if (tray.get().pending.some(({ notification }) => notification.id === '77'))
      isFollowed.add(tray.get().plans.length > 0)
  })
  await user.reminderz().setItem('r1', {
    type: 'FEED_GAP_DAY',
    childKey,
    familyKey,
    duration: 3 * HOUR,
    nightBeginEnd: { begin: toTimePartial(at(11)), end: toTimePartial(at(-11)) },
    notificationKey: '77',
  })
  await vi.waitFor(async () => expect(await due()).toMatchObject({ 77: 2 }))
  expect([...isFollowed]).toEqual([true])
  offTray()
  expect(Object.values(await due()).sort()).toEqual([11.75, 2])

  // the lock screen and the widgets know of the sleep
  const outside = () => phone.outside.state.get()
  await vi.waitFor(() => expect(outside().activities).toMatchObject([{ childKey, patch: { type: 'SLEEP' } }]))
  await vi.waitFor(() => expect(outside().appGroup[`childzLastTrackz_${user.userKey}`]).toContain('"SLEEP"'))
  expect(Object.keys(outside().appGroup).sort()).toEqual([
    `childzLastTrackz_${user.userKey}`,
    `childz_${user.userKey}`,
    `trackTypeKeyz_${familyKey}`,
    'userKey',
  ])

  // the second caregiver joins, sees what was recorded, and answers
  await kit.callAction(app, '/familyInvite/create', { email: 'ben@example.org', familyKey, name: 'Ben' })
  await kit.callAction(ben, '/familyInvite/join', { familyKey, multiFamily: true })
  const bens = new kit.FamilyPhone(ben, await kit.openDatabase(), { familyKey, childKey })
  await bens.dao.open()
  await vi.waitFor(async () => expect(Object.values(await bens.recordz()).map(({ note }) => note)).toContain('by Anna'))
  await bens.save('b1', diaper('by Ben'))
  await child?.track('b1').awaitValue((track) => track?.note === 'by Ben')
  expect(await user.generateCsvExport()).toContain('"by Ben"')

  // the app is closed, Ben feeds, and a push message moves the reminder
  await root.close()
  expect(RootModel.getAlreadyOpen()).toBeNull()
  await bens.save('b2', bottle(-0.5))
  await vi.waitFor(async () => {
    await background.handleMessage({ data: { type: 'reminderFeedGapDay', familyKey } })
    expect(await due()).toMatchObject({ 77: 2.5 })
  })
  await bens.dao.close()

  root = await open()
  await root
    .user()
    .childz()
    .awaitValue((childz) => childz.length === 1)
  expect(root.user().childKeyByScreenManager().getChildKeyModel().getInMemoryChildKey()).toBe(childKey)
  await sessions.sleepSession.syncSessionToAppGroups({ childKey, familyKey, form: { beginDt: at(-0.25) } })
  // picked, and never saved
  phone.photos.files.set('picked', new Uint8Array(1))
  await phone.files.copyPhoto('picked', 'kuvi.photo.avatar', true)
  await root.logOut()
  expect(root.clearOnClose).toBe(true)
  await root.close(true)

  expect(await due()).toEqual({})
  expect(outside().activities).toEqual([])
  expect(outside().appGroup).toEqual({})
  expect([...phone.photos.files.keys()]).toEqual(['picked'])
  expect((await phone.prefs.keys()).sort()).toEqual([
    // not the user's, or only the time at which this installation was last seen
    `${user.userKey}.installationLastSeenIndex`,
    `${user.userKey}.migrate`,
    'native.notification.prompted',
    'rateAppConfig',
  ])
  const conn = await sqlite.open()
  const { rows } =
    await conn.q`select key from trackz union all select value from trackSetValuez union all select trackKey from trackPhotoz union all select path from syncz`
  expect(rows).toEqual([])
  await sqlite.close()
  expect([...app.kept.keys()].filter((key) => key.startsWith('tree/'))).toEqual([])
})

test('the next user waits until the one before is closed, and finds nothing of theirs', async () => {
  await app.auth.createUserWithEmailAndPassword('cleo@example.org', 'secret1')
  const first = await open()
  const family = await first.user().createFamily()
  await (await family.createChild(mia)).createTrack(diaper('by Cleo'))

  await app.auth.createUserWithEmailAndPassword('dora@example.org', 'secret1')
  const opening = open()
  await expect(Promise.race([opening, new Promise((resolve) => setTimeout(resolve, 200, 'waits'))])).resolves.toBe(
    'waits',
  )
  await first.close(true)
  const second = await opening
  await expect(first.close()).rejects.toThrow('invalid close: not open')
  expect(await second.user().hasFamily()).toBe(false)
  expect([...app.kept.keys()].filter((key) => key.includes(first.user().userKey))).toEqual([])
  expect((await second.user().conn.q`select key from trackz`).rows).toEqual([])

  // a family that the user makes on another device shows its records here at once
  const other = await backEnd.logIn('dora')
  const shared = await kit.createFamily(other, 'family2', 'child2')
  const theirs = new kit.FamilyPhone(other, await kit.openDatabase(), shared)
  await theirs.dao.open()
  await theirs.save('d1', diaper('from the tablet'))
  const here = await second.user().awaitFamily('family2')
  await here
    .child('child2')
    .track('d1')
    .awaitValue((track) => track?.note === 'from the tablet')
  await theirs.dao.close()

  // a profile that is only switched off keeps its reminders
  const daily: Reminder = {
    type: 'CUSTOM_GAP_DAY',
    notificationKeyz: ['1', '2'],
    scheduleTimePartialz: [{ hours: 8 }],
  }
  const reminderz = second.user().reminderz()
  await other.database.ref('familyz/family2/childz/off').update({ type: 'PARENT', name: 'Dora', disabled: true })
  await reminderz.setItemz({
    own: daily,
    off: { ...daily, notificationKeyz: ['3', '4'], familyKey: 'family2', childKey: 'off' },
    pump: { type: 'PUMP_GAP_DAY', notificationKey: '5' },
    deleted: { ...daily, notificationKeyz: ['6', '7'], familyKey: 'family2', childKey: 'child3' },
  })
  await other.database.ref('familyz/family2/childz/child3').update({ type: 'CHILD', name: 'Leo' })
  await kit.callAction(other, '/family/childz/delete', { familyKey: 'family2', childKey: 'child3' })
  await vi.waitFor(async () => expect(Object.keys(await reminderz.get())).toEqual(['own', 'off', 'pump']))

  // leaving the family takes its records and reminders along, whatever else fails
  vi.spyOn(here.childAvatarz(), 'close').mockRejectedValueOnce(new Error('unreadable'))
  await here.detachUserSelf()
  await second
    .user()
    .familyKeyz()
    .awaitValue((keyz) => keyz.length === 0)
  expect((await second.user().conn.q`select key from trackz`).rows).toEqual([])
  await vi.waitFor(async () => expect(Object.keys(await due())).toEqual(['1']))
  await second.close(true)
})

test('an open that fails closes what it had opened, and lets the next one run', async () => {
  const close = vi.fn(() => sqlite.close())
  const broken = { open: () => Promise.reject(new Error('disk full')), close }
  await expect(RootModel.open(app.auth, app.database, app.messaging, broken)).rejects.toThrow('disk full')
  expect(close).toHaveBeenCalledTimes(1)
  expect(RootModel.getAlreadyOpen()).toBeNull()
  const root = await open()
  expect(RootModel.getAlreadyOpen()).toBe(root)
  await root.close(true)
})

test('the first save after a start goes by the clock of the server, not by that of a phone an hour ahead', async () => {
  setClock(() => Date.now() + HOUR)
  const { FamilyModel } = await import('~/model/familyModel/FamilyModel')
  const device = await backEnd.join('fay')
  const { familyKey, childKey } = await kit.createFamily(device, 'family4', 'child4')
  const userKey = device.auth.currentUser?.uid ?? ''
  const conn = await kit.openDatabase()
  const family = await FamilyModel.open(device.auth, conn, device.database, familyKey, device.messaging, userKey)
  await family.finish()
  await family.child(childKey).createTrack(diaper('by Fay'))
  const { rows } = await conn.q<{ updateDt: number }>`select updateDt from trackz`
  await family.close()
  setClock()
  expect(rows[0]?.updateDt).toBeLessThan(Date.now() + HOUR / 2)
})

test('an invited user finds the family, joins it, adds a profile of their own, and deletes the account', async () => {
  const { familyKey } = await kit.createFamily(ben, 'family3', 'child3')
  await ben.database.ref(`userz/${ben.auth.currentUser?.uid}/_`).update({ name: 'Ben' })
  await kit.callAction(ben, '/familyInvite/create', { email: 'emma+x@example.org', familyKey, name: 'Emma' })
  await app.auth.createUserWithEmailAndPassword('Emma+x@example.org', 'secret1')
  const root = await open()
  const user = root.user()
  expect(await user.familyInvitezSelf().get()).toMatchObject([
    { familyKey, user: { name: 'Ben' }, childz: [{ key: 'child3', name: 'Mia', childTypeKey: 'CHILD' }] },
  ])
  await user.familyInvitezSelf().accept(familyKey)
  expect((await user.childz().get()).map(({ familyName }) => familyName)).toEqual(['Mia'])
  expect(await user.familyInvitezSelf().get()).toEqual([])

  const own = await user.createFamilySelf()
  expect(await user.familySelfKey().get()).toBe(own.familyKey)
  await own.createChild({ childTypeKey: 'PARENT', name: 'Emma', disabled: true })
  expect((await user.childz().get()).map(({ name }) => name)).toEqual(['Mia'])
  expect((await user.childzIncludeDisabled().get()).map(({ name }) => name)).toEqual(['Emma', 'Mia'])
  await expect(own.createChild({ childTypeKey: 'PREGNANCY', name: 'Bean' })).rejects.toMatchObject({
    formError: { dueDate: 'required' },
  })

  expect(await user.delete()).toEqual({ deleted: true })
  expect(root.clearOnClose).toBe(true)
  await root.close(root.clearOnClose)
  expect([...app.kept.keys()].filter((key) => key.includes(user.userKey))).toEqual([])
})
