/** What was saved stays, whatever happens to the phone. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { wait } from '../src/util/async'
import { openApp, type Phone } from './browser'
import { Device } from './device'
import { fillIn, notes, record, save } from './diaper'
import { card } from './editor'
import { keptText } from './kept'
import { seedFamily } from './seed'
import { pickPhoto } from './tour/stops'

let app: Awaited<ReturnType<typeof openApp>>
let device: Device
let anna: Phone
let ben: Phone
/** Everything that Anna has saved. */
const saved: string[] = []

beforeAll(async () => {
  app = await openApp()
  await seedFamily({
    url: app.server.url,
    email: 'anna@home.test',
    days: 0,
    caregiver: { name: 'Ben', email: 'ben@home.test' },
  })
  device = new Device(app.server.url)
  anna = await device.start()
  await anna.logIn('anna@home.test')
  ben = await app.newPhone()
  await ben.logIn('ben@home.test')
  await anna.see('Mia')
  await anna.installed()
})
afterAll(async () => {
  await device?.remove()
  await app?.close()
})

const add = async (note: string) => {
  await record(anna, note)
  saved.push(note)
}
/** Each record once on both phones. */
const checkAll = async (...phones: Phone[]) => {
  for (const phone of phones) await expect.poll(() => notes(phone), { timeout: 30_000 }).toEqual(saved)
}

test('records saved offline outlive a killed browser, and reach the other caregiver once', async () => {
  for (const round of [1, 2]) {
    await device.context.setOffline(true)
    await add(`note a${round}`)
    await device.kill()
    anna = await device.start({ offline: round === 2 })
    await checkAll(anna)
    await anna.gone('note')
    await device.context.setOffline(false)
    await checkAll(ben)
  }
})

test('after another site and Back, and after a reload offline, everything is there and goes on', async () => {
  await anna.page.goto(`http://127.0.0.1:${app.server.port}/manifest.webmanifest`)
  await anna.page.goBack()
  await checkAll(anna)
  await add('note b1')
  await device.context.setOffline(true)
  await anna.page.reload()
  await checkAll(anna)
  await add('note b2')
  await device.context.setOffline(false)
  await checkAll(anna, ben)
})

test.each([
  ['files that the phone has closed while it slept are opened again', closeFiles],
  ['a database that has stopped is started again', () => self.close()],
])('%s, and the save goes through', async (_, breakDatabase) => {
  await device.context.setOffline(true)
  const round = saved.length
  await add(`note c${round}`)
  const worker = anna.page.workers().find((each) => each.url().includes('sqliteWorker')) ?? expect.fail('no database')
  await Promise.race([worker.evaluate(breakDatabase), wait(1000)])
  await add(`note c${round + 1}`)
  await device.kill()
  anna = await device.start({ offline: true })
  await checkAll(anna)
  await device.context.setOffline(false)
  await checkAll(ben)
})

test('a damaged database is fetched anew: what was unsent reaches everybody, and the open form keeps its content', async () => {
  await device.context.setOffline(true)
  await fillIn(anna, 'note d1')
  await anna.tap('Add Photo')
  await pickPhoto(anna)
  await anna.page.getByLabel('Saving photo').waitFor({ state: 'detached' })
  await save(anna)
  await anna.gone('note')
  saved.push('note d1')
  await fillIn(anna, 'note d2')
  await expect.poll(() => keptText(anna.page, '.navState')).toContain('note d2')
  await device.kill()
  device.damageDatabase()
  anna = await device.start({ offline: true })
  await anna.see('Getting your entries again')
  expect(await anna.at('note').inputValue()).toBe('note d2')
  await save(anna)
  await anna.gone('note')
  saved.push('note d2')
  await device.context.setOffline(false)
  await checkAll(anna, ben)
  await card(ben, 'DIAPER').getByText('note d1').click()
  const photo = ben.page.getByRole('dialog').locator('img')
  await expect.poll(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(512)
  await ben.page.goBack()
  await ben.gone('note')
})

test('a full disk is named in the form, which keeps what was typed until there is room', async () => {
  const phone = await app.newPhone({ serviceWorkers: 'block' })
  await phone.page.route(/sqliteWorker.*js$/, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: `(${limitDisk})();${await response.text()}` })
  })
  await phone.page.reload()
  await phone.logIn('anna@home.test')
  await checkAll(phone)
  const setFull = (full: Full) => phone.page.evaluate((data) => new BroadcastChannel('disk').postMessage(data), full)

  for (const [note, full] of [
    ['note e1', 'refuses'],
    ['note e2', 'takes a part'],
  ] as const) {
    await setFull(full)
    await fillIn(phone, note)
    await save(phone)
    await phone.see('Not saved yet: this phone is full. Make some room, then save again')
    await setFull(undefined)
    expect(await phone.at('note').inputValue()).toBe(note)
    await save(phone)
    await phone.gone('note')
    saved.push(note)
  }
  await checkAll(phone, anna, ben)
  await phone.page.reload()
  await checkAll(phone)
})

test('when the browser has deleted everything, logging in brings all records back', async () => {
  const session = await device.context.newCDPSession(anna.page)
  await session.send('Storage.clearDataForOrigin', { origin: app.server.url, storageTypes: 'all' })
  await add('note f1')
  await checkAll(ben)
  await anna.page.reload()
  await anna.logIn('anna@home.test')
  await checkAll(anna)
  expect([...anna.errors, ...ben.errors]).toEqual([])
})

/** Runs in the database's worker. */
function closeFiles() {
  const files = FileSystemSyncAccessHandle.prototype
  for (const name of ['read', 'write', 'getSize', 'truncate', 'flush'] as const) {
    const method = files[name] as (...args: unknown[]) => unknown
    Object.assign(files, {
      [name](this: FileSystemSyncAccessHandle, ...args: unknown[]) {
        this.close()
        return method.apply(this, args)
      },
    })
  }
}

/** What a disk does with a write that it has no room for. */
type Full = 'refuses' | 'takes a part' | undefined

/** Runs in the database's worker. */
function limitDisk() {
  const { write } = FileSystemSyncAccessHandle.prototype
  let full: Full
  new BroadcastChannel('disk').onmessage = ({ data }) => {
    full = data
  }
  FileSystemSyncAccessHandle.prototype.write = function (data, options) {
    if (full === 'refuses') throw new DOMException('No space available for this operation', 'QuotaExceededError')
    if (full) return write.call(this, new Uint8Array(data as ArrayBuffer).subarray(0, 1), options)
    return write.call(this, data, options)
  }
}
