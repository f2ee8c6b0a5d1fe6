import type { PushObstacle } from '../notifications'

/** What a browser tells of itself. */
export interface BrowserFacts {
  isSecure: boolean
  /** An iPhone or iPad, and the app wasn't opened from its home screen. */
  isAppleTab: boolean
  hasPush: boolean
  permission: NotificationPermission | undefined
}

/** The first thing that the person has to change; a question that is still open is no obstacle. */
export function toPushObstacle({ isSecure, isAppleTab, hasPush, permission }: BrowserFacts): PushObstacle | undefined {
  if (!isSecure)
    return { reason: 'insecure', advice: 'To get reminders, open Kuvi at an address that begins with https.' }
  if (isAppleTab)
    return {
      reason: 'browserTab',
      advice: 'To get reminders, tap Share, choose “Add to Home Screen” and open Kuvi from there.',
    }
  if (permission === 'denied')
    return {
      reason: 'refused',
      advice: 'To get reminders, allow notifications for Kuvi in the settings of your phone or browser.',
    }
  if (!hasPush)
    return {
      reason: 'unsupported',
      advice: 'To get reminders while Kuvi is closed, open it in another browser, and not in a private window.',
    }
  return undefined
}
