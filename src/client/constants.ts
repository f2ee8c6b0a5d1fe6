import { sitePath } from '~/commons/sitePath'
import { platform } from '~/platform'
import type { TimePartial } from '~/util/date'

const env = (import.meta as { env?: Record<string, string | undefined> }).env
/** A setting of the build, e.g. `VITE_SITE_URL=https://… npm start`. */
export const setting = (name: string, standard: string) => env?.[`VITE_${name}`] || standard

export const siteUrl = setting('SITE_URL', platform.host.serverUrl).replace(/\/+$/, '')

export const contactEmail = setting('CONTACT_EMAIL', `support@${new URL(siteUrl).hostname}`)
export const faqUrl = siteUrl + sitePath.faq
export const faqChangeEmailUrl = `${faqUrl}#changeemail`
export const reminderSleepGapDayFaqUrl = `${faqUrl}#napreminder`
export const privacyPolicyUrl = siteUrl + sitePath.privacy
export const termsOfServiceUrl = siteUrl + sitePath.terms
export const shareUrl = siteUrl + sitePath.share
export const shopUrl = setting('SHOP_URL', siteUrl + sitePath.shop)
export const shopAccountUrl = setting('SHOP_ACCOUNT_URL', `${shopUrl}/account`)
export const socialFacebookUrl = siteUrl + sitePath.facebook
export const socialInstagramUrl = siteUrl + sitePath.instagram
export const socialTiktokUrl = setting('TIKTOK_URL', siteUrl + sitePath.tiktok)
export const growthSourceUrl = 'https://www.who.int/tools/child-growth-standards/standards'
export const growthMilestoneSourceUrl = 'https://www.cdc.gov/act-early/milestones/index.html'
export const iosAppStoreReviewUrl = `${setting('APP_STORE_URL', siteUrl + sitePath.appStore)}?action=write-review`
export const playStoreUrl = setting('PLAY_STORE_URL', siteUrl + sitePath.playStore)

/** 19:00 to 07:00, wherever neither the profile nor this device says otherwise. */
export const nightBeginEnd: { readonly begin: TimePartial; readonly end: TimePartial } = {
  begin: { hours: 19 },
  end: { hours: 7 },
}
