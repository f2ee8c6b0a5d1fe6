import { firebase } from '~/client/firebase'
import { named } from '~/client/log'

const log = named('background')

/** Registers for push messages; once, at the start of the app. What they need is loaded when the first one comes. */
export function background(): void {
  const { messaging } = firebase
  if (!messaging.isDeviceRegisteredForRemoteMessages) {
    log.info('messaging was not registered (probably iOS simulator)')
    return
  }
  messaging.setBackgroundMessageHandler(async (message) => (await import('./handleMessage')).handleMessage(message))
}
