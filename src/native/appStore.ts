import { iosAppStoreReviewUrl, playStoreUrl } from '~/client/constants'
import { named } from '~/client/log'
import { platform } from '~/platform'

const log = named('native/appStore')

/** Asks for a review inside the app where the phone can, else on the store's page. */
export async function openAppStoreReview(inApp = true): Promise<void> {
  try {
    const { inAppReview } = platform.kuvi
    if (inApp && inAppReview.isAvailable())
      void inAppReview.request().catch((error) => log.warn('in-app review', error))
    else await openAppStoreReviewUrl()
  } catch (error) {
    log.warn('openAppStoreReview', error)
  }
}

export async function openAppStoreReviewUrl(): Promise<void> {
  try {
    await platform.host.openURL(platform.host.os === 'android' ? playStoreUrl : iosAppStoreReviewUrl)
  } catch (error) {
    log.warn(`openAppStoreReview error ${error}`)
  }
}
