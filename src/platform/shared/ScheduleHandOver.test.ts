import { expect, onTestFinished, test, vi } from 'vitest'
import { HOUR } from '~/util/date'
import { startPushService } from '../../../server/testing/pushService'
import { startBackEnd } from '../firebase/testKit'
import { memoryPlatform } from '../memory'
import { emptyTray, type TrayState } from './localNotifications'
import { ScheduleHandOver } from './ScheduleHandOver'
import { StoredState } from './store'

const timestamp = Date.now() + HOUR

async function start() {
  const service = await startPushService()
  const backEnd = await startBackEnd({ webPush: { allowedOrigin: service.origin } })
  onTestFinished(async () => {
    await backEnd.end()
    await service.close()
  })
  return {
    backEnd,
    /** A reminder is to ring on that phone in an hour. */
    handOver(device: string, { auth, schedule }: Awaited<ReturnType<typeof backEnd.join>>) {
      const { subscription } = service.subscribe()
      const pending = [{ notification: { id: 'bath', title: 'Mia', body: 'Bath', data: {} }, trigger: { timestamp } }]
      const handOver = new ScheduleHandOver({
        device,
        tray: StoredState.start<TrayState>(memoryPlatform().prefs, 'tray', { ...emptyTray, pending }),
        auth,
        backEnd: schedule,
        address: { subscribe: async () => subscription, unsubscribe: async () => undefined },
        onRefused: (error) => expect.fail(error.message),
      })
      onTestFinished(() => handOver.close())
    },
    /** The phones that the server would wake for it. */
    woken() {
      const { store } = backEnd.server.reminders
      return store.dueDevices(timestamp + HOUR).map((id) => store.device(id)?.device)
    },
  }
}

test('the phone on which the password is changed goes on being woken, any other of the user’s doesn’t', async () => {
  const { backEnd, handOver, woken } = await start()
  const phones = [await backEnd.join('anna'), await backEnd.logIn('anna')]
  for (const [i, phone] of phones.entries()) handOver(`${i}`, phone)
  await vi.waitFor(() => expect(woken()).toHaveLength(2))
  await phones[0]?.auth.currentUser?.updatePassword('secret2')
  await vi.waitFor(() => expect(woken()).toEqual(['0']))
})

test('an open phone is woken for what was set since the copy to which the server went back', async () => {
  const { backEnd, handOver, woken } = await start()
  const phone = await backEnd.join('anna')
  const restore = await backEnd.copy()
  // the phone knows of the start that will be lost
  await phone.database.ref(`userz/${phone.auth.currentUser?.uid}/_/name`).set('Anna')
  handOver('phone', phone)
  await vi.waitFor(() => expect(woken()).toEqual(['phone']))
  await restore()
  expect(woken()).toEqual([])
  await vi.waitFor(() => expect(woken()).toEqual(['phone']))
})
