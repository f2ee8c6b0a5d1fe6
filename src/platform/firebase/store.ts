import { isDiskFull } from '~/util/toError'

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
  let hadDatabase = false
  const open = async () => {
    try {
      const request = indexedDB.open(name, 1)
      request.onupgradeneeded = () => request.result.createObjectStore('text')
      const database = await result(request)
      hadDatabase = true
      return database
    } catch (error) {
      // going on in memory would lose what is to be kept
      if (hadDatabase) throw error
      return null
    }
  }
  /** Gives nothing where there is no database. A browser may close the connection at any time, Safari without a word: then another is tried. */
  const transact = async <T>(mode: IDBTransactionMode, work: (transaction: IDBTransaction) => Promise<T>) => {
    for (let isSecond = false; ; isSecond = true) {
      opened ??= open()
      const current = opened
      try {
        const database = await current
        return database && { result: await work(database.transaction('text', mode)) }
      } catch (error) {
        if (opened === current) opened = undefined
        if (isSecond || isDiskFull(error)) throw error
      }
    }
  }
  return {
    async entries(prefix) {
      const read = await transact('readonly', async (transaction) => {
        const table = transaction.objectStore('text')
        const range = IDBKeyRange.bound(prefix, `${prefix}\uffff`)
        const [keys, texts] = await Promise.all([result(table.getAllKeys(range)), result(table.getAll(range))])
        return keys.map((key, i): [string, string] => [String(key), String(texts[i])])
      })
      return read ? read.result : memory.entries(prefix)
    },
    async write(changes) {
      const written = await transact('readwrite', async (transaction) => {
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
      })
      if (!written) await memory.write(changes)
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
