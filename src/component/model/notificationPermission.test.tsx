import { expect, test, vi } from 'vitest'
import type { PermissionState } from '~/native/notification'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { drawHidden } from './testing/drawHidden'

test('the permission is asked for once, and read again when the user comes back from the settings', async () => {
  const phone = memoryPlatform({ os: 'android' })
  installPlatform(phone)
  const { withHasNotificationPermission } = await import('./index')
  interface Props {
    notificationPermission: PermissionState | null
    hasNotificationPermission: boolean | null
    onRequestNotificationPermission: () => Promise<void>
  }
  const drawn: Props[] = []
  const Screen = withHasNotificationPermission((props: Props) => {
    drawn.push(props)
    return null
  })
  const { end } = drawHidden(<Screen />)
  const last = () => drawn.at(-1)
  await vi.waitFor(() => expect(last()?.hasNotificationPermission).toBe(false))
  expect(drawn[0]?.hasNotificationPermission).toBeNull()

  const opened = vi.spyOn(phone.notifications, 'openNotificationSettings')
  await Promise.all([last()?.onRequestNotificationPermission(), last()?.onRequestNotificationPermission()])
  expect(opened).toHaveBeenCalledTimes(1)
  // refused: only the settings help now
  expect(phone.host.opened).toEqual(['settings'])

  phone.outside.permit('notifications', 'granted')
  phone.outside.permit('alarms', 'granted')
  phone.host.setAppState('background')
  phone.host.setAppState('active')
  await vi.waitFor(() => expect(last()?.hasNotificationPermission).toBe(true))
  end()
})
