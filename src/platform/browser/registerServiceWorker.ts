/** Keeps the app's files on this device and answers photo addresses. Browsers offer it only with https or on localhost. */
export async function registerServiceWorker(): Promise<void> {
  if (!navigator.serviceWorker) return
  const registration = await navigator.serviceWorker.register('/sw.js')
  // a forced reload goes past the worker
  if (registration.active && !navigator.serviceWorker.controller) registration.active.postMessage('claim')
  if (!registration.waiting || !navigator.serviceWorker.controller) return
  // a newer version came with the last visit: change to it now, before anything has been typed
  navigator.serviceWorker.addEventListener('controllerchange', () => location.reload(), { once: true })
  registration.waiting.postMessage('activate')
}
