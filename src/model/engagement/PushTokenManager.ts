/*
 * Passes the device's push tokens from Firebase Messaging to the current user model, once on
 * opening and again at each token refresh. Both ways lead through the same update, which checks
 * the notification permission first and looks up the user only then, so a refresh reaches whoever
 * the user model gives at that moment. Closing ends the subscription, but an update already under
 * way runs on.
 */
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import type { UserSelfModel } from '~/model/userModel/userSelf'
import { os } from '~/native/device'
import { checkPermissions } from '~/native/notification'

const log = named('native/notification')

/** Keeps the back end told where this user's push messages go. */
export class PushTokenManager {
  private readonly userModel: { userSelf(): UserSelfModel }
  private off: (() => void) | undefined

  constructor(userModel: { userSelf(): UserSelfModel }) {
    this.userModel = userModel
  }

  open(): Promise<void> {
    // `??=` keeps a second open from subscribing twice; the tokens are still sent again.
    this.off ??= firebase.messaging.onTokenRefresh(() => {
      log.debug('push token refreshed')
      void this.updateToken()
    })
    return this.updateToken()
  }

  close(): void {
    this.off?.()
    this.off = undefined
  }

  /** Never fails: without a token only the messages are missing. */
  async updateToken(): Promise<void> {
    try {
      log.debug('update push token')
      if (!(await checkPermissions()).alert) {
        log.debug('not updating push token: user has not granted notification permission')
        return
      }
      const userSelf = this.userModel.userSelf()
      const token = await this.getPushToken()
      if (token) await userSelf.setPushToken(token)
      log.debug(token ? 'updated push token' : 'not updating push token: could not get a push token')
      const fcmToken = await this.getFCMToken()
      if (fcmToken) await userSelf.setFCMToken(fcmToken)
      log.debug(fcmToken ? 'updated fcm token' : 'not updating fcm token: could not get device fcm token')
    } catch (error) {
      log.error('update push token error', error)
    }
  }

  /**
   * Only iOS has a separate APNs token. Elsewhere `updateToken` hands the same FCM token to both
   * setters.
   */
  getPushToken(): Promise<string | null> {
    return os === 'ios' ? firebase.messaging.getAPNSToken() : this.getFCMToken()
  }

  getFCMToken(): Promise<string | null> {
    return firebase.messaging.getToken()
  }
}
