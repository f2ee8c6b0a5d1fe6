import { wait } from '~/util/async'

/** An app that shows no screen by then is kept all the same. */
const LONGEST_WAIT_MILLIS = 3000

let onShown: () => void
const shown = new Promise<void>((resolve) => {
  onShown = resolve
})
/** A new worker fetches all files of the app at once, so on a first visit it waits for this. */
export const firstScreenShown = (): void => onShown()

/** Keeps the app's files on this device and answers photo addresses. Browsers offer it only with https or on localhost. */
export async function registerServiceWorker(): Promise<void> {
  if (!navigator.serviceWorker) return
  if (!(await navigator.serviceWorker.getRegistration())) await Promise.race([shown, wait(LONGEST_WAIT_MILLIS)])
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
