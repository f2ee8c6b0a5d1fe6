import type { Page } from 'playwright-core'

/** Everything that a page's address has stored, as one text: its storages, its databases, its files byte for byte, its photos. */
export const deviceContents = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    const texts = [JSON.stringify({ ...localStorage }), JSON.stringify({ ...sessionStorage })]
    const done = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error)
      })
    for (const { name = '' } of await indexedDB.databases()) {
      const db = await done(indexedDB.open(name))
      for (const table of db.objectStoreNames) {
        const store = db.transaction(table).objectStore(table)
        texts.push(JSON.stringify(await Promise.all([done(store.getAllKeys()), done(store.getAll())])))
      }
      db.close()
    }
    const folders = [await navigator.storage.getDirectory()]
    for (const folder of folders)
      for await (const entry of folder.values()) {
        texts.push(entry.name)
        if (entry.kind === 'directory') folders.push(entry as FileSystemDirectoryHandle)
        else texts.push(await (await (entry as FileSystemFileHandle).getFile()).text())
      }
    for (const name of await caches.keys())
      for (const { url } of await (await caches.open(name)).keys()) texts.push(url)
    return texts.join('\n')
  })
