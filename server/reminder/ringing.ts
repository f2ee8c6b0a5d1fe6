/** What becomes of alerts, wherever they are kept. */
import { setTimePartialAfter } from '../../src/commons/reminder/dayWindow'
import { nextAlertKey } from '../../src/commons/reminder/next'
import type { Alert, Schedule } from '../../src/commons/reminder/schedule'
import { HOUR, MINUTE, SECOND } from '../../src/util/date'
import type { Value } from '../../src/util/treeValue'
import { clamp } from '../../src/util/value'
import { isMember } from '../family/access'
import { isRunning } from '../family/signals'
import type { Store } from '../family/store'
import { isDeleted } from './plannedAlert'

/** Later than this, an alert would only confuse. */
const SENSE_MS = HOUR
/** An open app rings by itself and then takes the alert back. A push before that would be a second one. */
export const GRACE_MS = 5000
/** Beyond these, a user's device that hasn't been heard of for the longest is forgotten. */
export const MAX_DEVICES = 10

/** Nothing of a family that the user isn't in. `followed` are the ids of the notifications that follow records from now on. */
export function ownPart({ tree }: Store, uid: string, schedule: Schedule) {
  const isOwn = ({ familyKey }: { familyKey?: string }) => !familyKey || isMember(tree, familyKey, uid)
  const alerts = schedule.alerts.filter(isOwn)
  const plans = schedule.plans.filter(isOwn).flatMap((plan) => {
    const key = nextAlertKey(plan.reminder)
    return key ? [{ key, plan }] : []
  })
  const timerz = alerts.flatMap(({ notification, timerTrackKey }) => (timerTrackKey ? [notification.id] : []))
  return { alerts, plans, followed: [...timerz, ...plans.map(({ key }) => key)] }
}

/** True when it concerns nobody any more. A record that isn't here is still on its way from the device. */
export function isOver(backend: Store, alert: Alert): boolean {
  const { familyKey, timerTrackKey } = alert
  const record = familyKey && timerTrackKey ? backend.records.get(familyKey, timerTrackKey) : undefined
  return isDeleted(backend, alert) || (record !== undefined && !isRunning(JSON.parse(record.json) as Value))
}

/** How long it still makes sense to ring. */
export const leftMs = ({ dueMs }: Alert, nowMs: number): number => dueMs + SENSE_MS - nowMs

/** When to try again after the push service was down. */
export const retryMs = ({ dueMs }: Alert, nowMs: number): number =>
  nowMs + clamp(nowMs - dueMs, 10 * SECOND, 5 * MINUTE)

/** The next one after it has rung, if it is daily. Days that the server has missed are passed over. */
export function following(alert: Alert, timeZone: string, nowMs: number): Alert | undefined {
  const afterDt = new Date(Math.max(alert.dueMs, nowMs - SENSE_MS))
  return alert.daily && { ...alert, dueMs: setTimePartialAfter(afterDt, alert.daily, timeZone).getTime() }
}
