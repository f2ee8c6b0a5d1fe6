import { isDiskFull } from '~/util/toError'
import type { Disk } from '../firebase'
import type { PrefBacking } from '../shared/prefs'

/**
 * Texts in the browser's database, read once at the start. `localStorage` reaches the disk only seconds later: a phone that ends
 * the browser in between would bring the app up signed out.
 */
export async function browserPrefBacking(disk: Disk, table: string): Promise<PrefBacking> {
  const prefix = `${table}/`
  const texts = new Map((await disk.entries(prefix)).map(([key, text]) => [key.slice(prefix.length), text]))
  return {
    read: (key) => texts.get(key) ?? null,
    async write(key, raw) {
      // every start writes much that is there already. A write that failed is still with the disk, and is waited for below
      if (raw !== (texts.get(key) ?? null)) disk.set(prefix + key, raw)
      if (raw === null) texts.delete(key)
      else texts.set(key, raw)
      try {
        await disk.saved()
      } catch (error) {
        if (!isDiskFull(error)) throw error
        throw Object.assign(new Error('no space left on this device for settings'), {
          code: 'prefs/diskFull',
          cause: error,
        })
      }
    },
    keys: () => [...texts.keys()],
  }
}
