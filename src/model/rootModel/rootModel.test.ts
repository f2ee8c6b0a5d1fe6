import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import { installPlatform } from '~/platform'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { type MemoryPlatform, memoryPlatform } from '~/platform/memory'

// one phone with the whole data layer, and a second caregiver's device as the other end of the line
let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let phone: MemoryPlatform
let app: Device
let ben: Device
let RootModel: typeof import('.').RootModel
let kit: typeof import('~/model/testKit')
let sqlite: typeof import('~/model/sqlite').sqlite

beforeAll(async () => {
  backEnd = await startBackEnd()
  app = await backEnd.join('anna')
  ben = await backEnd.join('ben')
  phone = memoryPlatform({ firebase: app })
  await phone.notifications.requestPermission()
  installPlatform(phone)
  // loaded now, since some modules look at the phone only once
  ;({ RootModel } = await import('.'))
  ;({ sqlite } = await import('~/model/sqlite'))
  kit = await import('~/model/testKit')
})
afterAll(() => backEnd.end())

const open = () => RootModel.open(app.auth, app.database, app.messaging, sqlite)
const at = (time: string) => new Date(`2026-03-01T${time}:00Z`)
const diaper = (note: string): TrackForm => ({ trackTypeKey: 'DIAPER', beginDt: at('10:00'), diaperTypePee: true, note })

test('from the first start to the log-out', async () => {
  phone.turnClock(at('12:00'))
  const root = await open()
  const user = root.user()
  expect(await user.hasFamily()).toBe(false)

  const family = await user.createFamily()
  const [mia] = await family.createChildz([{ name: 'Mia', birthDate: new Date(2026, 0, 5) }])
  const childKey = mia?.childKey ?? ''
  await user.childz().awaitValue((childz) => childz.length === 1)
  expect(user.childz()).toBeDefined()
  await user.childKeyByScreenManager().setChildKey(childKey)

  await family.child(childKey).createTrack(diaper('by Anna'))
  await family.child(childKey).createTrack({ trackTypeKey: 'FEED.BOTTLE', beginDt: at('11:00'), bottleTypeFormula: true })
  await family.child(childKey).createTrack({ trackTypeKey: 'SLEEP', beginDt: at('11:50') })

  // the reminder follows the feed
  await user.reminderz().setItem('r1', {
    type: 'FEED_GAP_DAY',
    childKey,
    familyKey: family.familyKey,
    duration: 3 * 3_600_000,
    nightBeginEnd: { begin: { hours: 19 }, end: { hours: 7 } },
    notificationKey: '77',
  })
  const due = async () =>
    Object.fromEntries(
      (await phone.notifications.pending()).map(({ notification, trigger }) => [notification.id, new Date(trigger.timestamp).toISOString()]),
    )
  await vi.waitFor(async () => expect((await due())['77']).toBe('2026-03-01T14:00:00.000Z'))
  expect(Object.keys(await due())).toHaveLength(2)

  // the second caregiver joins, sees it and answers
  const { familyKey } = family
  await kit.callAction(app, '/familyInvite/create', { email: 'ben@example.org', familyKey, name: 'Ben' })
  await kit.callAction(ben, '/familyInvite/join', { familyKey, multiFamily: true })
  const bens = new kit.FamilyPhone(ben, await kit.openDatabase(), { familyKey, childKey })
  await bens.dao.open()
  await vi.waitFor(async () => expect(Object.values(await bens.recordz()).map(({ note }) => note)).toContain('by Anna'))
  await bens.save('b1', diaper('by Ben'))
  await family
    .child(childKey)
    .track('b1')
    .awaitValue((track) => track?.note === 'by Ben')
  expect(await user.generateCsvExport()).toContain('"by Ben"')
  await bens.dao.close()

  await root.logOut()
  expect(root._clearOnClose).toBe(true)
  await root.close(true)
  expect(await phone.notifications.pending()).toEqual([])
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
