/** The app in several tabs of one browser, which share what this device keeps. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { Device } from './device'
import { notes, record } from './diaper'
import { seedFamily } from './seed'

let app: Awaited<ReturnType<typeof openApp>>
let device: Device
beforeAll(async () => {
  app = await openApp()
  device = new Device(app.server.url)
  await seedFamily({ url: app.server.url, email: 'anna@home.test', days: 0 })
})
afterAll(async () => {
  await device?.remove()
  await app?.close()
})

const useHere = async (tab: Phone, expected: string[]) => {
  await tab.page.bringToFront()
  await tab.see('Kuvi is open in another tab')
  await tab.page.getByRole('button', { name: 'Use here' }).click()
  await expect.poll(() => notes(tab), { timeout: 30_000 }).toEqual(expected)
}

test('one tab at a time runs the app, and takes over all that another has recorded, offline and from one that sleeps', async () => {
  const first = await device.start()
  await first.logIn('anna@home.test')
  await first.see('Mia')
  await first.installed()
  await device.context.setOffline(true)
  await record(first, 'note a')

  const second = await device.open()
  await useHere(second, ['note a'])
  await record(second, 'note b')
  await useHere(first, ['note a', 'note b'])

  await second.page.bringToFront()
  const session = await device.context.newCDPSession(first.page)
  await session.send('Page.setWebLifecycleState', { state: 'frozen' })
  await useHere(second, ['note a', 'note b'])
  await device.context.setOffline(false)
  const other = await app.newPhone()
  await other.logIn('anna@home.test')
  await expect.poll(() => notes(other), { timeout: 30_000 }).toEqual(['note a', 'note b'])
  expect([...first.errors, ...second.errors]).toEqual([])
})
