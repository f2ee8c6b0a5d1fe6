import '~/app/fonts.css'
import type { Reminder } from '~/commons/reminder/types'
import type { NotificationRequest } from '~/native/localNotification'
import type { urlFromNavTarget as UrlOf } from '~/native/navLink'
import { installPlatform, type Platform } from '~/platform'
import { browserPlatform } from '~/platform/browser'

/** The whole app. Without the mark in the address, an account is prepared before the app begins. */
export async function open(): Promise<void> {
  const platform = await browserPlatform(async () => (await import('~/widget/outsideLook')).outsideLook)
  installPlatform(platform)
  const [{ urlFromNavTarget }, { start }] = await Promise.all([import('~/native/navLink'), import('~/app/start')])
  Object.assign(window, { phone: phoneOf(platform, urlFromNavTarget) })
  if (new URLSearchParams(location.search).has('app')) start()
  document.body.dataset.ready = 'true'
}

/** What a test needs to sign in and to open a screen without the way that leads there. */
const phoneOf = (platform: Platform, urlFromNavTarget: typeof UrlOf) => ({
  async signUp(name: string) {
    const { user } = await platform.firebase.auth.createUserWithEmailAndPassword(`${name}@example.org`, 'correct horse')
    // or the app takes the account for one of an earlier installation
    await platform.prefs.set('auth.hasLoggedIn', 'true')
    return user.uid
  },
  async createFamily(userKey: string, familyKey: string, childKey: string) {
    await platform.firebase.database.ref().update({
      [`familyz/${familyKey}/cryptConfig`]: { photoV1: 'A'.repeat(43) },
      [`familyz/${familyKey}/userKey`]: userKey,
      [`familyz/${familyKey}/userKeyz/${userKey}`]: true,
      [`userz/${userKey}/familyKeyz/${familyKey}`]: true,
    })
    await platform.firebase.database
      .ref(`familyz/${familyKey}/childz/${childKey}`)
      .update({ type: 'CHILD', name: 'Mia', birthDate: '2026-01-05' })
  },
  async call(action: string, args: object) {
    return (await (
      await platform.firebase.callable('app')({ action, ...args })
    ).data) as unknown
  },
  /** The names of the clicks since the last time of asking. */
  async takeClicks() {
    const { clearLog, getLog } = await import('~/client/metric')
    const clicks = getLog().flatMap(({ event, target }) => (event === 'click' ? [target] : []))
    clearLog()
    return clicks
  },
  async remind(request: NotificationRequest, routeName: string, params: { [name: string]: unknown }) {
    const { scheduleReminderNotification } = await import('~/native/notification')
    await scheduleReminderNotification({ ...request, userInfo: { url: urlFromNavTarget({ routeName, params }) } })
  },
  async saveReminder(reminder: Reminder) {
    const reminderz = (await rootModel())?.user().reminderz()
    await reminderz?.setItem(reminderz.createReminderKey(), reminder)
  },
  async reminders() {
    const reminderz = await (await rootModel())?.user().reminderz().get()
    return Object.values(reminderz ?? {}).map(({ name, type }) => name ?? type)
  },
  async permissions(what: 'check' | 'request') {
    const { checkPermissions, requestPermissions } = await import('~/native/notification')
    return what === 'check' ? checkPermissions() : requestPermissions()
  },
  logOut: async () => (await rootModel())?.logOut(),
  open: (routeName: string, params: { [name: string]: unknown }) =>
    platform.host.openURL(urlFromNavTarget({ routeName, params }) ?? ''),
})
const rootModel = async () => (await import('~/model/rootModel/RootModel')).RootModel.getAlreadyOpen()
export type Phone = ReturnType<typeof phoneOf>
