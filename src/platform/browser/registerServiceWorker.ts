/** Keeps the app's files on this device and answers photo addresses. Browsers offer it only with https or on localhost. */
export async function registerServiceWorker(): Promise<void> {
  if (!navigator.serviceWorker) return
  const registration = await navigator.serviceWorker.register('/sw.js')
  // a forced reload goes past the worker
  if (!navigator.serviceWorker.controller) return registration.active?.postMessage('claim')

  changeTo(registration.waiting)
  changeOnceReady(registration.installing)
  registration.addEventListener('updatefound', () => changeOnceReady(registration.installing))
}

const changeOnceReady = (next: ServiceWorker | null) =>
  next?.addEventListener('statechange', () => {
    if (next.state === 'installed') changeTo(next)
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

/** Loads the newer version of the app, unless the user has begun to do something that would be lost. Then it comes with the next start. */
function changeTo(next: ServiceWorker | null): void {
  if (!next || touched) return
  navigator.serviceWorker.addEventListener('controllerchange', () => location.reload(), { once: true })
  next.postMessage('activate')
}
