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
