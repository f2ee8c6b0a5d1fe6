import type { PrefBacking } from '../shared/prefs'

/**
 * The browser's synchronous store: a text is kept as soon as it is written, also when the page closes in the same moment.
 * In memory where the browser refuses storage.
 */
export function browserPrefBacking(prefix: string): PrefBacking {
  const storage = usableStorage()
  const full = (key: string) => `${prefix}/${key}`
  return {
    read: (key) => storage.getItem(full(key)),
    write(key, raw) {
      if (raw === null) return storage.removeItem(full(key))
      try {
        storage.setItem(full(key), raw)
      } catch (error) {
        throw Object.assign(new Error('no space left on this device for settings'), { code: 'prefs/diskFull', cause: error })
      }
    },
    keys: () =>
      storage
        .keys()
        .filter((key) => key.startsWith(full('')))
        .map((key) => key.slice(full('').length)),
  }
}

function usableStorage() {
  try {
    const storage = localStorage
    storage.getItem('')
    return {
      getItem: (key: string) => storage.getItem(key),
      setItem: (key: string, text: string) => storage.setItem(key, text),
      removeItem: (key: string) => storage.removeItem(key),
      keys: () => Object.keys(storage),
    }
  } catch {
    const texts = new Map<string, string>()
    return {
      getItem: (key: string) => texts.get(key) ?? null,
      setItem: (key: string, text: string) => void texts.set(key, text),
      removeItem: (key: string) => void texts.delete(key),
      keys: () => [...texts.keys()],
    }
  }
}
