import { useSyncExternalStore } from 'react'
import { PHOTO_PATH } from '../browser/photoAddress'

/**
 * The address, once it can be loaded. The service worker answers for the device's photos, and on a first visit it takes office only
 * when it has fetched all files of the app: a photo that is asked for before would stay broken.
 */
export function usePhotoAddress(uri: string | null | undefined): string | undefined {
  const isEarly = useSyncExternalStore(subscribe, () => navigator.serviceWorker?.controller === null)
  return !uri || (isEarly && uri.startsWith(location.origin + PHOTO_PATH)) ? undefined : uri
}

function subscribe(onChange: () => void): () => void {
  navigator.serviceWorker?.addEventListener('controllerchange', onChange)
  return () => navigator.serviceWorker?.removeEventListener('controllerchange', onChange)
}
