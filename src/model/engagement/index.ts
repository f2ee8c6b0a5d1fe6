/** What connects the signed-in user to the services around the app. */
export { KlaviyoManager, tagTrack } from './klaviyo'
export { PushTokenManager } from './PushTokenManager'
export { RateAppConfigModel } from './rateApp'
