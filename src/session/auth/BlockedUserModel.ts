/*
 * Follows the sign-in and, while somebody is signed in, listens to that user's own entry in the
 * database. As soon as the entry exists, it forces a refresh of the token. `on` and `off` bracket
 * all this, and a change of user moves the listener to the new entry.
 */
import { named } from '~/client/log'
import { forceRefreshUserToken } from '~/model/userModel/forceRefreshUserToken'
import type { Auth, AuthUser, Database } from '~/platform'

const log = named('model/blockedUserModel')

/** Learns at once when the signed-in user is blocked: the refused refresh of the token then ends the sign-in. */
export class BlockedUserModel {
  private readonly auth: Auth
  private readonly database: Database
  /**
   * Set from `on` until `off`, so a repeated call of either returns early.
   */
  private offAuth: (() => void) | undefined
  private watched: { uid: string; stop(): void } | undefined

  constructor(auth: Auth, database: Database) {
    this.auth = auth
    this.database = database
  }

  on(): void {
    if (this.offAuth) return
    log.debug('on')
    this.offAuth = this.auth.onAuthStateChanged((user) => {
      log.debug(`onAuthState ${user?.uid}`)
      if (user) this.watch(user)
      else this.unwatch()
    })
  }

  off(): void {
    if (!this.offAuth) return
    log.debug('off')
    // Ends before `unwatch`, so that no report of a sign-in can start a new watch afterwards.
    this.offAuth()
    this.offAuth = undefined
    this.unwatch()
  }

  private watch(user: AuthUser): void {
    const { uid } = user
    if (this.watched?.uid === uid) return
    this.unwatch()
    log.debug(`onDb ${uid}`)
    const ref = this.database.ref(`blockedUserKeyz/${uid}`)
    const handler = ref.on(
      'value',
      (snapshot) => {
        const blocked = snapshot.exists()
        log.debug(`onBlocked ${blocked}${blocked ? ' (refreshing token)' : ''}`)
        if (blocked) void forceRefreshUserToken(this.auth.currentUser ?? user)
      },
      (error) => log.error(`${error.message} userKey='${uid}'`),
    )
    // `off` needs the very handler that was registered, so the closure keeps it together with its
    // `ref`.
    this.watched = { uid, stop: () => ref.off('value', handler) }
  }

  private unwatch(): void {
    if (!this.watched) return
    log.debug(`offDb ${this.watched.uid}`)
    this.watched.stop()
    this.watched = undefined
  }
}
