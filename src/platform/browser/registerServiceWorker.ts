import { wait } from '~/util/async'

/** A new worker fetches all files of the app at once; those of the first screen, and its drawing, come first. */
const FIRST_VISIT_DELAY_MILLIS = 1500

/** Keeps the app's files on this device and answers photo addresses. Browsers offer it only with https or on localhost. */
export async function registerServiceWorker(): Promise<void> {
  if (!navigator.serviceWorker) return
  if (!(await navigator.serviceWorker.getRegistration())) await wait(FIRST_VISIT_DELAY_MILLIS)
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
