import { platform } from '~/platform'

export { openAppStoreReview } from './appStore'
export { wakeLock } from './wakeLock'

/** "ios" or "android": which phone this is. */
export const { os } = platform.host
export const { buildVariant, versionName, versionCode, deviceModel, deviceName } = platform.kuvi
