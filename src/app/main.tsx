import './fonts.css'
import { type Auth, installPlatform } from '~/platform'
import { browserPlatform } from '~/platform/browser'
import { firstScreenShown } from '~/platform/browser/firstScreen'
import { showPage } from '~/platform/browser/page'
import { isDiskFull } from '~/util/toError'

// the phone takes the address for a link into the app, and clears it
const path = location.pathname

// once the phone keeps the app's files, the home screen's cost no network: they are read and compiled beside the start
if (navigator.serviceWorker?.controller)
  for (const link of document.querySelectorAll<HTMLLinkElement>('link[rel="kept"]')) link.rel = 'modulepreload'

try {
  const phone = await browserPlatform(async () => (await import('~/widget/outsideLook')).outsideLook)
  installPlatform(phone)
  // only now: every other module may read the phone's facts while it loads
  if (__DEV__ && path === '/gallery') await showGallery()
  else await startApp(phone.firebase.auth)
} catch (error) {
  console.error(error)
  showPage({
    title: 'Kuvi couldn’t start',
    text: isDiskFull(error)
      ? 'Your entries are still on this phone, but it is full. Make some room, then try again.'
      : 'Your entries are still on this phone. Check your connection and try again. If that doesn’t help, restart your phone.',
    button: { label: 'Try again', onPress: () => location.reload() },
  })
}

/** Every control in all its states, for whoever works on them. */
async function showGallery(): Promise<void> {
  history.replaceState(null, '', path)
  const { show } = await import('./gallery/testing/show')
  show()
}

async function startApp(auth: Auth): Promise<void> {
  const starting = import('./start')
  loadHome(auth)
  const { start } = await starting
  start(firstScreenShown)
}

/** Most who are signed in go home. Its code comes beside the rest, not once the rest has asked for it. */
function loadHome(auth: Auth): void {
  const off = auth.onAuthStateChanged((user) => {
    queueMicrotask(() => off())
    if (!user) return
    // whoever needs them asks again, and says what went wrong
    for (const part of [import('~/model/rootModel/RootModel'), import('~/activity/home/ActivityScreen')])
      part.catch(() => undefined)
  })
}
