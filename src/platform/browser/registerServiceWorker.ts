import { afterFirstScreen } from './firstScreen'

/** Keeps the app's files on this device and answers photo addresses. Browsers offer it only with https or on localhost. */
export async function registerServiceWorker(): Promise<void> {
  if (!navigator.serviceWorker) return
  // a new worker fetches all files of the app at once
  if (!(await navigator.serviceWorker.getRegistration())) await afterFirstScreen()
  const registration = await navigator.serviceWorker.register('/sw.js')
  // a forced reload goes past the worker
  if (!navigator.serviceWorker.controller) return registration.active?.postMessage('claim')

  changeOnceReady(registration.installing)
  registration.addEventListener('updatefound', () => changeOnceReady(registration.installing))
}

/** Loads the newer version of the app, unless the user has begun to do something. Then it comes with the next start. */
const changeOnceReady = (next: ServiceWorker | null) =>
  next?.addEventListener('statechange', () => {
    if (next.state === 'installed' && !touched) location.reload()
  })

let touched = false
for (const event of ['pointerdown', 'keydown'])
  addEventListener(
    event,
    () => {
      touched = true
    },
    { capture: true, once: true },
  )
