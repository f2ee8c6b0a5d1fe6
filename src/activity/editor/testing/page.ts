import '~/app/fonts.css'
import type { NotificationRequest } from '~/native/localNotification'
import { installPlatform } from '~/platform'
import { browserPlatform } from '~/platform/browser'

/** The whole app, with what a test needs to sign in and to open a screen without the way that leads there. */
const platform = await browserPlatform()
installPlatform(platform)
const { auth, database, callable } = platform.firebase
const [{ urlFromNavTarget }, { start }] = await Promise.all([import('~/native/navLink'), import('~/app/start')])

const phone = {
  async signUp(name: string) {
    const { user } = await auth.createUserWithEmailAndPassword(`${name}@example.org`, 'correct horse')
    // or the app takes the account for one of an earlier installation
    await platform.prefs.set('auth.hasLoggedIn', 'true')
    return user.uid
  },
  async createFamily(userKey: string, familyKey: string, childKey: string) {
    await database.ref().update({
      [`familyz/${familyKey}/cryptConfig`]: { photoV1: 'A'.repeat(43) },
      [`familyz/${familyKey}/userKey`]: userKey,
      [`familyz/${familyKey}/userKeyz/${userKey}`]: true,
      [`userz/${userKey}/familyKeyz/${familyKey}`]: true,
    })
    await database.ref(`familyz/${familyKey}/childz/${childKey}`).update({ type: 'CHILD', name: 'Mia', birthDate: '2026-01-05' })
  },
  async call(action: string, args: object) {
    return (await (
      await callable('app')({ action, ...args })
    ).data) as unknown
  },
  async remind(request: NotificationRequest, routeName: string, params: { [name: string]: unknown }) {
    const { scheduleReminderNotification } = await import('~/native/notification')
    await scheduleReminderNotification({ ...request, userInfo: { url: urlFromNavTarget({ routeName, params }) } })
  },
  open: (routeName: string, params: { [name: string]: unknown }) => platform.host.openURL(urlFromNavTarget({ routeName, params }) ?? ''),
}
export type Phone = typeof phone
Object.assign(window, { phone })
// without the mark, the account is prepared before the app begins
if (location.search === '?app') start()
document.body.dataset.ready = 'true'
