import { named } from '~/client/log'
import { platform } from '~/platform'
import { alert } from '~/platform/ui'
import { plat } from '~/ui/uiConfig'

const log = named('component/app/photoHelper')

/** What the phone calls a permission in its own settings; only Android tells. */
export const permissionName = async (permission: string): Promise<string | undefined> =>
  platform.kuvi.permissionName?.(permission)

/** Says which permission is missing and leads to the settings. */
export async function showPermissionAlert(source: 'library' | 'camera'): Promise<void> {
  const subject = source === 'camera' ? 'the camera' : await plat(async () => 'photos', namePhotos)()
  await new Promise<void>((done) => {
    const openSettings = () => {
      platform.host.openSettings().catch((error) => log.warn('openSettings', error))
      done()
    }
    alert(
      'Permission Required',
      `Permission to access ${subject} is required`,
      [
        { text: 'Cancel', style: 'cancel', onPress: done },
        { text: 'Settings', onPress: openSettings },
      ],
      { onDismiss: done },
    )
  })
}

async function namePhotos(): Promise<string> {
  const name = await permissionName('android.permission.READ_EXTERNAL_STORAGE')
  return name ? `'${name}'` : 'photos and media'
}
