/** The hosted services as the app calls them. Errors carry `code`, e.g. "auth/wrong-password" or "database/permission-denied". */
export interface Firebase {
  /** Which back end this is, for the developer page. */
  readonly options: { readonly databaseURL: string; readonly projectId: string }
  readonly auth: Auth
  readonly database: Database
  /** Rejects with `code` (without prefix, e.g. "unavailable"), `message` and `details`. */
  callable(name: string): (payload: unknown) => Promise<{ data: unknown }>
  /** The endpoint of the content pages. */
  readonly pagesUrl: string
  readonly messaging: Messaging
  readonly installations: { getId(): Promise<string> }
  readonly storage: FileStorage
}

export interface ServiceError extends Error {
  code?: string
  details?: unknown
}

/** `sendsMail` is false where the server keeps each mail for whoever runs it: then none arrives. */
export interface Mailed {
  readonly sendsMail: boolean
}

export interface AuthUser {
  readonly uid: string
  readonly email: string | null
  readonly emailVerified: boolean
  readonly metadata: { readonly creationTime?: string }
  /** Forced for a deleted or disabled account, it fails and the session ends. */
  getIdToken(force?: boolean): Promise<string>
  sendEmailVerification(): Promise<Mailed>
  updateEmail(email: string): Promise<void>
  updatePassword(password: string): Promise<void>
  reauthenticate(email: string, password: string): Promise<void>
}

export interface Auth {
  readonly currentUser: AuthUser | null
  /** First called once a stored session is restored. */
  onAuthStateChanged(handler: (user: AuthUser | null) => void): () => void
  signInWithEmailAndPassword(email: string, password: string): Promise<{ user: AuthUser }>
  createUserWithEmailAndPassword(email: string, password: string): Promise<{ user: AuthUser }>
  signInWithCustomToken(token: string): Promise<{ user: AuthUser }>
  sendPasswordResetEmail(email: string): Promise<Mailed>
  signOut(): Promise<void>
}

export type TreeValue = string | number | boolean | null | TreeValue[] | { [key: string]: TreeValue | undefined }

export interface DataSnapshot {
  readonly key: string | null
  readonly ref: DatabaseReference
  val(): unknown
  exists(): boolean
  child(path: string): DataSnapshot
  /** In database order; true from the callback stops. */
  forEach(fn: (child: DataSnapshot) => unknown): boolean
  numChildren(): number
}

export type DatabaseEvent = 'value' | 'child_added' | 'child_changed' | 'child_removed'
export type SnapshotHandler = (snapshot: DataSnapshot) => void

export interface DatabaseQuery {
  readonly ref: DatabaseReference
  /** Events come from the local copy at once, also while offline. */
  on(event: DatabaseEvent, handler: SnapshotHandler, onCancel?: (error: ServiceError) => void): SnapshotHandler
  off(event?: DatabaseEvent, handler?: SnapshotHandler): void
  once(event: 'value'): Promise<DataSnapshot>
  orderByKey(): DatabaseQuery
  limitToFirst(n: number): DatabaseQuery
  keepSynced(on: boolean): void
}

export interface DatabaseReference extends DatabaseQuery {
  readonly key: string | null
  readonly parent: DatabaseReference | null
  child(path: string): DatabaseReference
  /** A child under a new key that is made at once and sorts by time. */
  push(): DatabaseReference
  /** The local copy changes at once; the promise settles on the server's answer, after a restart too late for it. */
  set(value: unknown): Promise<void>
  update(values: Record<string, unknown>): Promise<void>
  /**
   * An update that somebody waits for: done once this device has kept it, with or without a network. It fails when the server
   * refuses it right away; a later refusal takes it back and is reported.
   */
  save(values: Record<string, unknown>): Promise<void>
  /** For a key that was just made: nothing lies below it, so reads there needn't wait for the server to say so. */
  assumeEmpty(): void
  remove(): Promise<void>
  transaction(
    step: (value: unknown) => unknown,
    applyLocally?: boolean,
  ): Promise<{ committed: boolean; snapshot: DataSnapshot }>
  onDisconnect(): { remove(): Promise<void>; cancel(): Promise<void> }
}

export interface Database {
  ref(path?: string): DatabaseReference
  /** Put in place of a value, it becomes the server's time at commit. */
  readonly SERVER_TIMESTAMP: object
  goOffline(): void
  goOnline(): void
  /**
   * Forgets the local copy and the unsent writes of a user, whose data must leave the device; of the last one when none is named.
   * With `keepsUnsent`, the writes wait until that user is back.
   */
  clearCache(userKey?: string, options?: { keepsUnsent?: boolean }): Promise<void>
  /** Resolves once all writes made so far would outlive the end of the app, sent or not. */
  saved(): Promise<void>
  /** The runs of the server that this device has heard of, from that one on; all when it isn't among them. Nothing from a server without a list. */
  serverRunzFrom(first: string | null): Promise<string[]>
  /**
   * What this device has written below a path and the server hasn't confirmed, also before a restart; oldest first. A record is
   * confirmed once it has left the outgoing queue.
   */
  unconfirmed(path: string): Promise<unknown[]>
}

export interface RemoteMessage {
  data?: Record<string, string>
}
export interface Messaging {
  readonly isDeviceRegisteredForRemoteMessages: boolean
  setBackgroundMessageHandler(handler: (message: RemoteMessage) => Promise<void>): void
  onMessage(handler: (message: RemoteMessage) => void): () => void
  onTokenRefresh(handler: (token: string) => void): () => void
  getToken(): Promise<string>
  getAPNSToken(): Promise<string | null>
  subscribeToTopic(topic: string): Promise<void>
  unsubscribeFromTopic(topic: string): Promise<void>
}

export interface FileStorage {
  put(path: string, data: Uint8Array): Promise<void>
  get(path: string): Promise<Uint8Array>
  has(path: string): Promise<boolean>
  delete(path: string): Promise<void>
}
