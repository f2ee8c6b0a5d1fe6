/*
 * Records calls to the usage, crash and marketing sinks in memory. Nearly every member is made by
 * keep or keepLater, which fix the names of the sink and the call and append to one list shared by
 * all sinks. That list can be read through entries.
 */
import { throwLater } from '~/util/async'
import type { SinkEntry, Sinks } from '../sinks'

const KEPT = 500

/** Sinks that keep the last entries and send nothing. */
export function createSinks(): Sinks {
  let entries: readonly SinkEntry[] = []
  const keep =
    (sink: string, call: string) =>
    (...args: unknown[]) => {
      // At most 499 old entries stay, so the new one makes 500. The array is replaced, not
      // changed, so a list that entries gave out earlier stays as it was.
      entries = [...entries.slice(1 - KEPT), { at: new Date(), sink, call, args }]
    }
  // For calls that promise a result. The entry is made during the call itself, not when the
  // promise is awaited.
  const keepLater = (sink: string, call: string) => {
    const note = keep(sink, call)
    return async (...args: unknown[]) => note(...args)
  }
  return {
    analytics: {
      click: keep('analytics', 'click'),
      event: keep('analytics', 'event'),
      screen: keep('analytics', 'screen'),
      user: keep('analytics', 'user'),
    },
    crash: {
      recordError: keep('crash', 'recordError'),
      log: keep('crash', 'log'),
      setUserId: keepLater('crash', 'setUserId'),
      crash() {
        keep('crash', 'crash')()
        // outside the caller's try blocks, as a real crash would be
        throwLater(new Error('test crash'))
      },
    },
    attribution: { start: keepLater('attribution', 'start'), event: keepLater('attribution', 'event') },
    adEvents: { start: keepLater('adEvents', 'start'), event: keepLater('adEvents', 'event') },
    customerMessaging: {
      initialize: keepLater('customerMessaging', 'initialize'),
      setEmail: keepLater('customerMessaging', 'setEmail'),
      setPushToken: keepLater('customerMessaging', 'setPushToken'),
      createEvent: keepLater('customerMessaging', 'createEvent'),
      resetProfile: keepLater('customerMessaging', 'resetProfile'),
    },
    entries: () => entries,
  }
}
