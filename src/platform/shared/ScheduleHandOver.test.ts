import { expect, onTestFinished, test, vi } from 'vitest'
import { HOUR } from '~/util/date'
import { startPushService } from '../../../server/testing/pushService'
import { startBackEnd } from '../firebase/testKit'
import { memoryPlatform } from '../memory'
import { emptyTray, type TrayState } from './localNotifications'
import { ScheduleHandOver } from './ScheduleHandOver'
import { StoredState } from './store'

test('the phone on which the password is changed goes on being woken, any other of the user’s doesn’t', async () => {
  const service = await startPushService()
  const backEnd = await startBackEnd({ webPush: { allowedOrigin: service.origin } })
  onTestFinished(async () => {
    await backEnd.end()
    await service.close()
  })
  const phones = [await backEnd.join('anna'), await backEnd.logIn('anna')]
  const timestamp = Date.now() + HOUR
  const handOvers = phones.map(({ auth, schedule }, i) => {
    const { subscription } = service.subscribe()
    const notification = { id: 'bath', title: 'Mia', body: 'Bath', data: {} }
    const pending = [{ notification, trigger: { timestamp } }]
    return new ScheduleHandOver({
      device: `${i}`,
      tray: StoredState.start<TrayState>(memoryPlatform().prefs, 'tray', { ...emptyTray, pending }),
      auth,
      backEnd: schedule,
      address: { subscribe: async () => subscription, unsubscribe: async () => undefined },
      onRefused: (error) => expect.fail(error.message),
    })
  })
  const { store } = backEnd.server.reminders
  const woken = () => store.dueDevices(timestamp + HOUR).map((id) => store.device(id)?.device)
  await vi.waitFor(() => expect(woken()).toHaveLength(2))
  await phones[0]?.auth.currentUser?.updatePassword('secret2')
  await vi.waitFor(() => expect(woken()).toEqual(['0']))
  for (const handOver of handOvers) handOver.close()
})
