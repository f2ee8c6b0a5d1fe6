import { setting } from '~/client/constants'
import { named } from '~/client/log'
import { platform } from '~/platform'

const log = named('native/attribution')
// without an id nothing leaves the device
const appId = setting(platform.host.os === 'ios' ? 'ATTRIBUTION_IOS_APP_ID' : 'ATTRIBUTION_ANDROID_APP_ID', '')

/** Starts the service that counts installs; it asks the system itself whether the user may be tracked, and keeps to the answer. */
export function initKochava(): void {
  platform.sinks.attribution.start(appId).catch((error) => log.warn('start', error))
}

export function setFacebookAdvertiserTrackingEnabled(): void {
  platform.sinks.adEvents.start().catch((error) => log.warn('ad events start', error))
}

/** Neither event may hold up a sign-up. */
export function kochavaSendRegistrationCompleteEvent(userId: string, userEmail: string): void {
  const attributes = { ...(userEmail && { user_email: userEmail }), ...(userId && { user_id: userId }) }
  platform.sinks.attribution
    .event('Registration Complete', attributes)
    .catch((error) => log.warn('registration event', error))
}

export async function facebookSendRegistrationCompleteEvent(userId: string, userEmail: string): Promise<void> {
  try {
    await platform.sinks.adEvents.event('CompletedRegistration', {
      currency: 'USD',
      user_email: userEmail,
      user_id: userId,
    })
  } catch (error) {
    log.warn('ad registration event', error)
  }
}
