/** What the app has written to the browser's disk, for tests that must know before they end it. */
import type { Page } from 'playwright-core'

/** The setting whose key ends so, e.g. ".navState" for the open editor with its form; empty when there is none. */
export const keptText = (page: Page, keyEnd: string): Promise<string> =>
  page.evaluate(async (end) => {
    const result = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener('success', () => resolve(request.result)))
    const database = await result(indexedDB.open('kuvi'))
    const texts = database.transaction('text').objectStore('text')
    const key = (await result(texts.getAllKeys())).find((each) => String(each).endsWith(end))
    const text: unknown = key && (await result(texts.get(key)))
    database.close()
    return String(text ?? '')
  }, keyEnd)

/** Sets what the app finds at its next start. Its first screen must be there: before that, it has no storage yet. */
export const keepText = (page: Page, key: string, text: string): Promise<void> =>
  page.evaluate(
    ([key, text]) =>
      new Promise<void>((resolve, reject) => {
        const request = indexedDB.open('kuvi')
        request.onerror = () => reject(request.error)
        request.onsuccess = () => {
          const change = request.result.transaction('text', 'readwrite')
          change.objectStore('text').put(text, key)
          change.onabort = () => reject(change.error)
          change.oncomplete = () => {
            request.result.close()
            resolve()
          }
        }
      }),
    [key, text] as const,
  )
