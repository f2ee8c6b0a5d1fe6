/** Tells the customer-messaging service who uses the app, so that its mails and messages fit. */

import { setting } from '~/client/constants'
import { named } from '~/client/log'
import type { TrackForm, TrackTypeKey } from '~/commons/types'
import { platform } from '~/platform'
import { isPresent } from '~/util/maybe'

const log = named('messaging')

/** Without a key of one's own, nothing leaves the device. */
const publicKey = setting('CUSTOMER_MESSAGING_KEY', '')

export class KlaviyoManager {
  private readonly userModel: { readonly email: string | null }

  constructor(userModel: { readonly email: string | null }) {
    this.userModel = userModel
  }

  open(): void {
    const { email } = this.userModel
    log.debug(`setting email in Klaviyo to: ${email}`)
    // Initialization is asked for before the email is set, but nobody waits for it. If either
    // fails, that is only logged.
    start()
    if (email) quietly('setEmail', platform.sinks.customerMessaging.setEmail(email))
  }

  /**
   * Unlike `open`, this lets a failure through to the caller.
   */
  async close(): Promise<void> {
    log.debug('resetting Klaviyo profile')
    await platform.sinks.customerMessaging.resetProfile()
  }
}

export const setCustomerPushToken = (token: string): Promise<void> =>
  platform.sinks.customerMessaging.setPushToken(token)

/**
 * Undefined means that this save sends no event.
 */
type EventOf = (track: Partial<TrackForm>) => { name: string; properties: Record<string, unknown> } | undefined

/**
 * Only a bottle marked as formula counts. A save without `beginDt` gives an undefined time, which
 * `withoutNothing` takes out, so the event goes without that property.
 */
const formulaEvent =
  (combo: boolean): EventOf =>
  ({ beginDt, bottleTypeFormula, formulaName }) =>
    bottleTypeFormula === true
      ? {
          name: 'Kuvi App: tracked_formula',
          properties: withoutNothing({ formula: formulaName, time: beginDt?.toISOString(), combo }),
        }
      : undefined

/**
 * A type without an entry, such as DIAPER, sends nothing.
 */
const eventz = new Map<TrackTypeKey, EventOf>([
  ['FEED.BOTTLE', formulaEvent(false)],
  ['FEED.COMBO', formulaEvent(true)],
])

/** Called at every save. No save fails because of it. */
export function tagTrack(trackTypeKey: TrackTypeKey, track: Partial<TrackForm>): void {
  const event = eventz.get(trackTypeKey)?.(track)
  if (!event) return
  platform.sinks.customerMessaging
    .createEvent(event)
    .catch((error) => log.warn('tagTrack: unable to send event', error))
}

const withoutNothing = (properties: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(properties).filter(([, value]) => isPresent(value)))

/**
 * Shared by the whole module, so that managers opened one after another initialize the service
 * once at most.
 */
let started = false
function start() {
  if (started || !publicKey) return
  started = true
  quietly('initialize', platform.sinks.customerMessaging.initialize(publicKey))
}

/**
 * The task is already running when it gets here. This only logs its rejection, which would
 * otherwise go unhandled; an error thrown while the task is being made isn't caught.
 */
const quietly = (name: string, task: Promise<void>) => void task.catch((error) => log.warn(name, error))
