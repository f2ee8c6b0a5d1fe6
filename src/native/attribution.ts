/*
 * Passes app starts and completed sign-ups on to the two measuring services behind
 * `platform.sinks`. The start functions and the first registration event return without waiting,
 * while the other event returns a promise that a caller can await. A rejected call ends as a
 * warning in the log.
 */
import { setting } from '~/client/constants'
import { named } from '~/client/log'
import { platform } from '~/platform'

const log = named('native/attribution')

/** Starts the service that counts installs. Without an app id nothing leaves the device. */
export function initKochava(): void {
  platform.sinks.attribution
    .start({
      androidAppId: setting('ATTRIBUTION_ANDROID_APP_ID', ''),
      iosAppId: setting('ATTRIBUTION_IOS_APP_ID', ''),
      trackingAuthorization: true,
      trackingAuthorizationWaitSeconds: 90,
    })
    .catch((error) => log.warn('start', error))
}

export function setFacebookAdvertiserTrackingEnabled(): void {
  platform.sinks.adEvents
    .start({ advertiserTracking: true, advertiserIdCollection: true, autoLogAppEvents: true })
    .catch((error) => log.warn('ad events start', error))
}

/** Neither event may hold up a sign-up. */
export function kochavaSendRegistrationCompleteEvent(userId: string, userEmail: string): void {
  // Spreading an empty text adds no field, so ("u1", "") sends just { user_id: "u1" }.
  const attributes = { ...(userEmail && { user_email: userEmail }), ...(userId && { user_id: userId }) }
  platform.sinks.attribution
    .event('Registration Complete', attributes)
    .catch((error) => log.warn('registration event', error))
}

export async function facebookSendRegistrationCompleteEvent(userId: string, userEmail: string): Promise<void> {
  try {
    // Awaited inside the `try`, so that a rejection is caught here and the caller's promise still
    // resolves.
    await platform.sinks.adEvents.event('CompletedRegistration', {
      currency: 'USD',
      user_email: userEmail,
      user_id: userId,
    })
  } catch (error) {
    log.warn('ad registration event', error)
  }
}
