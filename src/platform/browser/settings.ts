import type { Os } from '../host'

export interface DeviceSettings {
  /** Empty for the browser's own phone; any other name gives a phone with its own data. */
  name: string
  os: Os
  /** Begins every name under which this phone keeps something. */
  prefix: string
}

const OS_KEY = 'os'

/**
 * `?device=ben` opens a second phone in the same browser, `?os=android` makes it the other kind. The phone belongs to the tab
 * and stays through reloads; its kind is kept with the phone's data.
 */
export function deviceSettings(): DeviceSettings {
  const query = new URLSearchParams(location.search)
  const asked = query.get('device')
  const name = (asked ?? session('device') ?? '').replace(/[^\w-]/g, '').slice(0, 40)
  if (asked !== null) session('device', name)
  const prefix = name ? `kuvi.${name}` : 'kuvi'
  const os =
    toOs(query.get('os')) ??
    toOs(stored(`${prefix}/${OS_KEY}`)) ??
    (/android/i.test(navigator.userAgent) ? 'android' : 'ios')
  if (query.has('os')) stored(`${prefix}/${OS_KEY}`, os)
  return { name, os, prefix }
}

const toOs = (text: string | null): Os | undefined => (text === 'ios' || text === 'android' ? text : undefined)

/** Reads, or writes first when a text is given; a browser that refuses storage has none. */
const access = (storage: () => Storage) => (key: string, text?: string) => {
  try {
    if (text !== undefined) storage().setItem(key, text)
    return storage().getItem(key)
  } catch {
    return null
  }
}
export const session = access(() => sessionStorage)
const stored = access(() => localStorage)
