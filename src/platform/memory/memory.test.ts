import { afterEach, describe, expect, test } from 'vitest'
import { setClock } from '~/util/clock'
import type { ServiceNotification } from '../notifications'
import { memoryPlatform } from '.'

afterEach(() => setClock())

describe('preferences', () => {
  test('overlapping changes both last, and every listener of the key sees them in order', async () => {
    const { prefs } = memoryPlatform({ prefs: { count: '1' } })
    const seen: (string | null)[] = []
    prefs.entry('count').onValue((raw) => seen.push(raw))
    const add = () => prefs.entry('count').update((raw) => String(Number(raw) + 1))
    await Promise.all([add(), add(), prefs.clear('count')])
    expect(seen).toEqual(['1', '2', '3', null])
    expect(await prefs.keys()).toEqual([])
  })
})

describe('SQLite', () => {
  const open = async () => {
    const { sqlite } = memoryPlatform()
    const db = await sqlite.open('app')
    await db.run({ sql: 'create table item (name text primary key, n)', params: [] })
    return { sqlite, db }
  }

  test('whole numbers stay whole, also as texts; bytes come back', async () => {
    const { db } = await open()
    await db.run({ sql: 'insert into item values (?, ?)', params: [5, new Uint8Array([1, 2])] })
    expect(await db.run({ sql: 'select * from item', params: [] })).toEqual({
      rows: [{ name: '5', n: new Uint8Array([1, 2]) }],
      changes: 0,
    })
  })

  test('a failed transaction keeps nothing and names the statement', async () => {
    const { db } = await open()
    const insert = (name: string) => ({ sql: 'insert into item (name) values (?)', params: [name] })
    await expect(db.runAll([insert('a'), insert('b'), insert('a')])).rejects.toMatchObject({ index: 2 })
    expect((await db.run({ sql: 'select * from item', params: [] })).rows).toEqual([])
  })

  test('reopened, it holds what it held; closed, it refuses', async () => {
    const { sqlite, db } = await open()
    await db.close()
    await expect(db.run({ sql: 'select 1', params: [] })).rejects.toMatchObject({ code: 'SQL_CLOSED' })
    expect((await (await sqlite.open('app')).run({ sql: 'select count(*) as n from item', params: [] })).rows).toEqual([
      { n: 0 },
    ])
  })
})

describe('notifications', () => {
  const note = (id: string): ServiceNotification => ({ id, title: id, body: '', data: {} })
  const ids = async (list: Promise<ServiceNotification[]>) => (await list).map(({ id }) => id)

  test('a daily one shows once after days of absence and keeps its local time when the clocks change', async () => {
    const phone = memoryPlatform()
    phone.turnClock(new Date(2025, 2, 28, 7))
    await phone.notifications.createTrigger(note('vitamins'), {
      timestamp: new Date(2025, 2, 28, 8).getTime(),
      repeat: 'day',
    })
    await phone.notifications.createTrigger(note('nap'), { timestamp: new Date(2025, 2, 28, 9).getTime() })
    expect(await phone.notifications.displayed()).toEqual([])
    phone.turnClock(new Date(2025, 2, 31, 12))
    expect(await ids(phone.notifications.displayed())).toEqual(['vitamins', 'nap'])
    expect((await phone.notifications.pending()).map(({ trigger }) => new Date(trigger.timestamp))).toEqual([
      new Date(2025, 3, 1, 8),
    ])
  })

  test.each([
    ['is called off by the app', true, 20, []],
    ['is shown once the app has heard of nothing', false, 20, ['vitamins']],
    ['is shown by a hidden page, whose timers run once a minute', false, 60, ['vitamins']],
    ['waits again when the page has slept once more', false, 3600, []],
  ])(
    'what came for a baby while the page slept waits for news of the family, and %s',
    async (_, isCalledOff, seconds, shown) => {
      const phone = memoryPlatform()
      phone.turnClock(0)
      await phone.notifications.createTrigger(note('vitamins'), { timestamp: 60_000, subject: { familyKey: 'f' } })
      phone.turnClock(3_600_000)
      expect(await phone.notifications.displayed()).toEqual([])
      if (isCalledOff) await phone.notifications.cancelDisplayed('vitamins')
      phone.turnClock(3_600_000 + seconds * 1000)
      expect(await ids(phone.notifications.displayed())).toEqual(shown)
    },
  )

  test('a muted phone keeps what is scheduled, and shows it once it may ring again', async () => {
    const phone = memoryPlatform()
    phone.turnClock(0)
    for (const id of ['bath', 'walk'])
      await phone.notifications.createTrigger(note(id), { timestamp: id === 'bath' ? 60_000 : 7_200_000 })
    await phone.notifications.setMuted(true)
    phone.turnClock(3_600_000)
    expect([await ids(phone.notifications.displayed()), (await phone.notifications.pending()).length]).toEqual([[], 2])
    await phone.notifications.setMuted(false)
    expect(await ids(phone.notifications.displayed())).toEqual(['bath'])
    phone.turnClock(7_200_000)
    expect(await ids(phone.notifications.displayed())).toEqual(['bath', 'walk'])
  })

  test('a press reports and clears it; an ongoing one stays when wiped', async () => {
    const { notifications } = memoryPlatform()
    const events: string[] = []
    notifications.onEvent(({ type, notification }) => events.push(`${type} ${notification.id}`))
    await notifications.display(note('a'))
    await notifications.display({
      ...note('timer'),
      android: { channelId: 'timer', importance: 'high', visibility: 'private', ongoing: true },
    })
    notifications.press('a')
    notifications.dismiss('timer')
    expect(events).toEqual(['press a'])
    expect(await ids(notifications.displayed())).toEqual(['timer'])
  })
})

describe('photo files', () => {
  const scheme = 'kuvi.photo.track'
  const withPhoto = async () => {
    const phone = memoryPlatform()
    phone.photos.files.set('picked', new Uint8Array([1, 2, 3]))
    return { phone, files: phone.files, path: (await phone.files.copyPhoto('picked', scheme, true, 'family')).path }
  }

  test('the encrypted copy hides the picture, gives it back, and fails with another key', async () => {
    const { files, path } = await withPhoto()
    const { cryptSecretKey } = await files.createCryptSecretKey()
    await files.encryptPhoto(path, `${path}.enc`, scheme, cryptSecretKey)
    await files.deletePhoto(path, scheme)
    const other = (await files.createCryptSecretKey()).cryptSecretKey
    await expect(files.decryptPhoto(`${path}.enc`, path, scheme, other)).rejects.toThrow('another key')
    await files.decryptPhoto(`${path}.enc`, path, scheme, cryptSecretKey)
    expect(await files.readPhoto(path, scheme)).toEqual(new Uint8Array([1, 2, 3]))
  })

  test.each(['../x', 'a/%2e%2E/x', '/x', '', 'a//b', 'a\\..\\b', '.\t./x', 'x?y'])(
    'refuses to leave its folder by %j',
    async (path) => {
      const { files } = await withPhoto()
      await expect(files.existsPhoto(path, scheme)).rejects.toThrow('invalid photo path')
      await expect(files.deleteAllPhotos(path, scheme)).rejects.toThrow('invalid photo path')
    },
  )

  test('deleting a family leaves a family whose key begins alike', async () => {
    const { phone, files } = await withPhoto()
    const other = await files.copyPhoto('picked', scheme, true, 'family2')
    await files.deleteAllPhotos('family', scheme)
    expect([...phone.photos.files.keys()]).toEqual(['picked', `file:///photos/${scheme}/${other.path}`])
  })
})
