import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import firebase from 'firebase/compat/app'
import 'firebase/compat/auth'
import 'firebase/compat/database'
import 'firebase/compat/functions'
import 'firebase/compat/storage'
import { type ServerOptions, startServer } from '../index'

/** One device on which the official SDK runs. */
export interface Phone {
  uid: string
  auth: firebase.auth.Auth
  database: firebase.database.Database
  storage: firebase.storage.Storage
  call(action: string, args?: object): Promise<unknown>
  stop(): Promise<void>
}

/** A phone with nobody signed in. */
export function connectPhone(port: number): Phone {
  const app = firebase.initializeApp(
    {
      apiKey: 'key',
      projectId: 'kuvi',
      appId: 'kuvi',
      databaseURL: `http://localhost:${port}?ns=kuvi`,
      storageBucket: 'kuvi',
    },
    `phone${count++}`,
  )
  const auth = app.auth()
  point(auth, auth.useEmulator, `http://localhost:${port}`, { disableWarnings: true })
  const functions = app.functions()
  point(functions, functions.useEmulator, 'localhost', port)
  const storage = app.storage()
  point(storage, storage.useEmulator, 'localhost', port)
  return {
    get uid() {
      return auth.currentUser?.uid ?? ''
    },
    auth,
    database: app.database(),
    storage,
    call: async (action, args = {}) => (await functions.httpsCallable('app')({ action, ...args })).data as unknown,
    async stop() {
      app.database().goOffline()
      await app.delete()
    },
  }
}

/** A server in a folder of its own, and phones that talk to it through the official SDK. */
export async function startTestServer(options: Partial<ServerOptions> = {}) {
  const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-server-'))
  const server = await startServer({ port: 0, dataDir, ...options })
  const phones: Phone[] = []

  function phone(): Phone {
    const made = connectPhone(server.port)
    phones.push(made)
    return made
  }

  return {
    server,
    dataDir,
    phone,
    /** A phone whose user has just registered as <name>@example.org. */
    async join(name: string): Promise<Phone> {
      const made = phone()
      await made.auth.createUserWithEmailAndPassword(`${name}@example.org`, PASSWORD)
      return made
    },
    /** Another phone of the same user. */
    async logIn(name: string): Promise<Phone> {
      const made = phone()
      await made.auth.signInWithEmailAndPassword(`${name}@example.org`, PASSWORD)
      return made
    },
    /** What whoever runs the server tells it, as `admin.ts` does. */
    async command(...args: string[]): Promise<{ token?: string }> {
      const headers = { Authorization: `Bearer ${server.accounts.commandToken()}` }
      const answer = await fetch(`${server.url}/command`, { method: 'POST', headers, body: JSON.stringify({ args }) })
      return (await answer.json()) as { token?: string }
    },
    async stop() {
      await Promise.all(phones.map((made) => made.stop().catch(() => {})))
      await server.close()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}
export type TestServer = Awaited<ReturnType<typeof startTestServer>>

/** Calls the SDK's `useEmulator`, whose name the linter takes for a React hook's. */
const point = (service: object, method: (...args: never[]) => void, ...args: unknown[]) =>
  Reflect.apply(method, service, args)

// refusals are what many tests are about
firebase.setLogLevel('silent')

const PASSWORD = 'secret1'
let count = 0

/** The update with which the app makes a family. */
export async function createFamily({ uid, database }: Phone, familyKey: string, self = false): Promise<void> {
  await database.ref().update({
    [`familyz/${familyKey}/cryptConfig`]: { photoV1: 'key' },
    [`familyz/${familyKey}/userKey`]: uid,
    [`familyz/${familyKey}/userKeyz/${uid}`]: true,
    [`userz/${uid}/familyKeyz/${familyKey}`]: true,
    ...(self ? { [`familyz/${familyKey}/userSelfKey`]: uid, [`userz/${uid}/familySelfKey`]: familyKey } : {}),
  })
}

/** Brings a user into the family by an invitation. */
export async function invite(owner: Phone, guest: Phone, familyKey: string): Promise<void> {
  await owner.call('/familyInvite/create', { email: guest.auth.currentUser?.email, familyKey, name: 'Guest' })
  await guest.call('/familyInvite/join', { familyKey, multiFamily: true })
}

/** What a promise came to: "ok", or the code of its error. */
export const outcome = (promise: Promise<unknown>): Promise<string> =>
  promise.then(
    () => 'ok',
    (error: unknown) => String((error as { code?: string }).code ?? error).toLowerCase(),
  )

/** As long as a machine may take that is busy with other tests. */
export async function until<T>(read: () => T | Promise<T>, ms = 30_000): Promise<NonNullable<T>> {
  const end = Date.now() + ms
  for (;;) {
    const value = await read()
    if (value) return value
    if (Date.now() > end) throw new Error(`waited ${ms} ms in vain for ${read}`)
    await new Promise((resolve) => setTimeout(resolve, 10))
  }
}
