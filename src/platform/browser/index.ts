import { version } from '../../../package.json'
import { browserStore, createFirebase, Disk } from '../firebase'
import type { OutsideLook } from '../outsideLook'
import { emptyTray, LocalNotifications, type TrayState } from '../shared/localNotifications'
import { initialOutside, Outside, type OutsideState, outsideParts } from '../shared/outside'
import { createPrefs } from '../shared/prefs'
import { ScheduleHandOver } from '../shared/ScheduleHandOver'
import { createSinks } from '../shared/sinks'
import { StoredState } from '../shared/store'
import type { Platform } from '../types'
import { backEnd, buildVariant, urlScheme } from './build'
import { afterFirstScreen } from './firstScreen'
import { browserHost } from './host'
import { browserKuvi } from './kuvi'
import { explainNotificationSettings } from './notificationPermission'
import { isPanelVisible, mountOutside } from './outside/mount'
import { showBanner } from './page'
import { browserPhotos } from './photos'
import { browserPrefBacking } from './prefBacking'
import { browserPushAddress } from './pushAddress'
import { registerServiceWorker } from './registerServiceWorker'
import { takePressed } from './ring'
import { deviceSettings } from './settings'
import { claimTab } from './singleTab'
import { BrowserSqlite } from './sqlite'
import { storageNotices } from './storageNotices'
import { systemNotifications } from './systemNotifications'
import { SpareWorker } from './workerCalls'

/** The phone that a browser makes. Settles once this tab may run the app; until then it shows why not. */
export async function browserPlatform(loadLook: () => Promise<OutsideLook>): Promise<Platform> {
  const device = deviceSettings()
  // on a first visit, the first screen's files come first
  const spare = navigator.serviceWorker?.controller ? new SpareWorker() : undefined
  const tab = await claimTab(device.prefix)
  const sqlite = new BrowserSqlite(device.prefix, tab, storageNotices(), spare)
  tab.guard(sqlite)

  const upToDate = () => tab.untilUpToDate()
  const store = browserStore(device.prefix, upToDate)
  const sinks = createSinks()
  const firebase = createFirebase({
    ...backEnd(),
    store,
    beforeMessaging: afterFirstScreen,
    onLostWrite: (error, path) => sinks.crash.recordError(error, `lost write to ${path}`),
    onRefusedRecord: warnRefused,
  })
  tab.onClose(() => firebase.close())
  // nobody else has records
  firebase.auth.onAuthStateChanged((user) => {
    if (user) sqlite.prepare()
  })

  // a full disk may make the browser lose the store: then it also gets back what nobody here asks for, such as the unsent records
  // of another user
  afterFirstScreen()
    .then(() => store.entries(''))
    .catch((error: unknown) => console.warn('what is stored can’t be read', error))

  const disk = new Disk(store)
  tab.onClose(() => disk.saved())
  const keep = async (table: string) => createPrefs(await browserPrefBacking(disk, table))
  const [system, prefs] = await Promise.all([keep('system'), keep('pref')])

  const outside = new Outside(await StoredState.load<OutsideState>(system, 'outside', initialOutside), {
    isIos: device.os === 'ios',
    isForeground: () => !document.hidden,
  })
  // a settings page that was open when the tab closed
  outside.closeSettings()
  const tray = await StoredState.load<TrayState>(system, 'tray', emptyTray)
  const pressed = await takePressed(device.name, takeQuery('notification')).catch(() => null)
  const surface = systemNotifications({
    device: device.name,
    service: () => notifications,
    needsBanner: () => !isPanelVisible(),
    mayShow: upToDate,
    onAsked: () => handOver.renew(),
  })
  const notifications: LocalNotifications = new LocalNotifications(tray, outside, surface, pressed)
  const handOver = new ScheduleHandOver({
    device: device.name,
    tray,
    auth: firebase.auth,
    backEnd: {
      ...firebase.schedule,
      handIn: (schedule) => upToDate().then(() => firebase.schedule.handIn(schedule)),
    },
    address: browserPushAddress,
    onRefused: (error) => sinks.crash.recordError(error, 'schedule refused'),
  })
  tab.onClose(async () => handOver.close())
  addEventListener('online', handOver.renew)
  document.addEventListener('visibilitychange', () => {
    // timers stand still while the device sleeps
    notifications.showDue()
    if (!document.hidden) handOver.renew()
  })

  whenLoaded(() => registerServiceWorker().catch((error: unknown) => console.warn('no offline start', error)))
  mountOutside(outside, notifications, loadLook)
  if (navigator.storage?.persist) navigator.storage.persist().catch(() => undefined)

  const host = browserHost({
    os: device.os,
    serverUrl: backEnd().url,
    urlScheme,
    openSettings: (part) => (part === 'notifications' ? explainNotificationSettings() : outside.openSettings()),
    onClose: (closer) => tab.onClose(closer),
  })
  return {
    host,
    prefs,
    sqlite,
    kuvi: browserKuvi({ buildVariant, versionName: version, versionCode: toCode(version) }, device.name, device.os),
    files: browserPhotos(device.name, outside),
    notifications,
    ...outsideParts(outside),
    sinks,
    firebase,
  }
}

/** Later, so that keeping the app's files doesn't slow down the first start. */
const whenLoaded = (fn: () => void) =>
  document.readyState === 'complete' ? fn() : addEventListener('load', fn, { once: true })

let closeRefused = (): void => undefined
/** One line at a time, however many entries it is about. */
const warnRefused = (count: number) => {
  closeRefused()
  closeRefused = showBanner({
    title: count === 1 ? 'One entry is only on this phone' : `${count} entries are only on this phone`,
    text: `${count === 1 ? 'It is' : 'They are'} saved here, but the other caregivers can’t see ${count === 1 ? 'it' : 'them'} yet. Kuvi tries again each time you open it.`,
  })
}

/** Reads a part of the address once: after a reload it would be old news. */
function takeQuery(name: string): string | null {
  const url = new URL(location.href)
  const value = url.searchParams.get(name)
  if (value === null) return null
  url.searchParams.delete(name)
  history.replaceState(history.state, '', url)
  return value
}

/** "1.2.3" gives 10203: every later version has a higher number. */
const toCode = (text: string) => text.split('.').reduce((code, part) => code * 100 + Number.parseInt(part, 10), 0)
