/** Where this device keeps what must outlive a restart: texts by key. */
export interface TextStore {
  /** All entries whose key begins with the prefix, in key order. */
  entries(prefix: string): Promise<[key: string, text: string][]>
  /** All or nothing; null removes. Resolves once it would survive the end of the process. */
  write(changes: ReadonlyMap<string, string | null>): Promise<void>
}

/** Give a later instance the same map, and it finds what an earlier one kept. */
export function memoryStore(map = new Map<string, string>()): TextStore {
  return {
    entries: async (prefix) => [...map].filter(([key]) => key.startsWith(prefix)).sort(([a], [b]) => (a < b ? -1 : 1)),
    write: async (changes) => {
      for (const [key, text] of changes) {
        if (text === null) map.delete(key)
        else map.set(key, text)
      }
    },
  }
}

/** The browser's database. Where storage is refused, as in a private window, it works and keeps nothing. */
export function browserStore(name: string): TextStore {
  const memory = memoryStore()
  let opened: Promise<IDBDatabase | null> | undefined
  const open = () => {
    opened ??= new Promise((resolve) => {
      const request = indexedDB.open(name, 1)
      request.onupgradeneeded = () => request.result.createObjectStore('text')
      request.onerror = () => resolve(null)
      request.onsuccess = () => {
        const database = request.result
        // the browser may close it, e.g. when the user clears the site's data
        database.onclose = () => {
          opened = undefined
        }
        resolve(database)
      }
    })
    return opened.catch(() => null)
  }
  return {
    async entries(prefix) {
      const database = await open()
      if (!database) return memory.entries(prefix)
      const table = database.transaction('text').objectStore('text')
      const range = IDBKeyRange.bound(prefix, `${prefix}\uffff`)
      const [keys, texts] = await Promise.all([result(table.getAllKeys(range)), result(table.getAll(range))])
      return keys.map((key, i) => [String(key), String(texts[i])])
    },
    async write(changes) {
      const database = await open()
      if (!database) return memory.write(changes)
      const transaction = database.transaction('text', 'readwrite')
      const table = transaction.objectStore('text')
      for (const [key, text] of changes) {
        if (text === null) table.delete(key)
        else table.put(text, key)
      }
      // at once, or a page that closes now takes it back
      transaction.commit()
      await new Promise<void>((resolve, reject) => {
        transaction.oncomplete = () => resolve()
        transaction.onabort = () => reject(transaction.error ?? new Error('the browser refused to store'))
      })
    },
  }
}

const result = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

/** Collects what changes at the same time into one write, in order. */
export class Disk {
  private changes = new Map<string, string | null>()
  private running: Promise<void> | undefined

  constructor(private readonly store: TextStore) {}

  set(key: string, text: string | null): void {
    this.changes.set(key, text)
    // a failure is told to those who wait in `saved`; the changes stay for the next attempt
    this.saved().catch(() => undefined)
  }

  async entries(prefix: string): Promise<[key: string, text: string][]> {
    await this.saved().catch(() => undefined)
    return this.store.entries(prefix)
  }

  /** Resolves once everything set so far is stored. */
  saved(): Promise<void> {
    this.running ??= this.run()
    return this.running
  }

  private async run(): Promise<void> {
    await undefined
    try {
      while (this.changes.size) await this.writeBatch()
    } finally {
      this.running = undefined
    }
  }

  private async writeBatch(): Promise<void> {
    const batch = this.changes
    this.changes = new Map()
    try {
      await this.store.write(batch)
    } catch (error) {
      this.changes = new Map([...batch, ...this.changes])
      throw error
    }
  }
}
