import { createHash } from 'node:crypto'
import type { Family } from '../server/family/context'
import { newestTrackz, renewedAlert } from '../server/reminder/plannedAlert'
import { following, GRACE_MS, isOver, leftMs, MAX_DEVICES, ownPart, retryMs } from '../server/reminder/ringing'
import type { Outcome } from '../server/reminder/WebPush'
import { finish } from '../server/steps'
import { toSyncKey } from '../server/store/records'
import type { Alert, ReminderPlan, Schedule } from '../src/commons/reminder/schedule'
import { MINUTE } from '../src/util/date'
import { unique } from '../src/util/list'
import { isBranch } from '../src/util/treeValue'
import type { Snapshot } from './snapshot'

/**
 * A device's schedule, kept as one text in `schedulez/<owner>/<device>`. `scheduleOwnerz/<device>` names its owner, and
 * `schedulezByTime/<time>-<device>` says when to look at it, once for each device: whoever hands in thousands of schedules would else
 * have each minute look at them all. An owner is the hash of a user's key, which must be nowhere when the account is gone.
 */
interface Kept extends Pick<Schedule, 'subscription' | 'device' | 'timeZone'> {
  userKey: string
  plans: { key: string; plan: ReminderPlan }[]
  alerts: Waiting[]
  /** Grows with each that the user hands in. */
  stamp: number
}
/** Nobody sends it before `tryDt`. */
type Waiting = Alert & { tryDt: number }

/** When to look at a device, and whom that concerns. */
export interface Due {
  owner: string
  id: string
  service: string
}
interface Sending extends Pick<Schedule, 'subscription' | 'device'> {
  alert: Alert
  keepMs: number
}
export interface Sent {
  alert: Alert
  outcome: Outcome
}

/** How long a run may take. Then the next one has the alerts that it has neither sent nor given back. */
export const RUN_MS = 5 * MINUTE

const waiting = (alert: Alert): Waiting => ({ ...alert, tryDt: alert.dueMs + GRACE_MS })
const byId = (alerts: Waiting[]) => new Map(alerts.map((alert) => [alert.notification.id, alert]))

/** Of a user's key; of an endpoint, with which the names of its devices begin. */
export const hashOf = (text: string): string => createHash('sha256').update(text).digest('base64url')

function devicesOf({ tree }: Snapshot, owner: string): { owner: string; id: string; kept: Kept }[] {
  const found = tree.get(`schedulez/${owner}`)
  return isBranch(found)
    ? Object.entries(found).map(([id, text]) => ({ owner, id, kept: JSON.parse(String(text)) as Kept }))
    : []
}

/** It alone, since all of an owner's may have 4 MB. */
function deviceOf({ tree }: Snapshot, owner: string, id: string): Kept | undefined {
  const text = tree.get(`schedulez/${owner}/${id}`)
  return text === null ? undefined : JSON.parse(String(text))
}

function keep(store: Snapshot, owner: string, id: string, kept: Kept | null): void {
  const former = deviceOf(store, owner, id)
  store.tree.update({
    [`schedulez/${owner}/${id}`]: kept && JSON.stringify(kept),
    [`scheduleOwnerz/${id}`]: kept && owner,
    ...(former?.alerts.length ? { [timePath(id, former)]: null } : {}),
  })
  if (!kept?.alerts.length) return
  const due: Due = { owner, id, service: new URL(kept.subscription.endpoint).host }
  store.tree.update({ [timePath(id, kept)]: { ...due } })
}

const timePath = (id: string, { alerts }: Kept): string =>
  `schedulezByTime/${toSyncKey(Math.min(...alerts.map((alert) => alert.tryDt)))}-${id}`

/** After a log-out. */
export function endSubscription(store: Snapshot, ownerz: Record<string, string>): void {
  for (const [id, owner] of Object.entries(ownerz)) keep(store, owner, id, null)
}

export const createSchedules = (store: Snapshot): Family['schedules'] => ({
  removeMember(familyKey, userKey) {
    for (const { owner, id, kept } of devicesOf(store, hashOf(userKey))) {
      const plans = kept.plans.filter(({ plan }) => plan.familyKey !== familyKey)
      const alerts = kept.alerts.filter((alert) => alert.familyKey !== familyKey)
      keep(store, owner, id, { ...kept, plans, alerts })
    }
  },
  removeUser(userKey) {
    for (const { owner, id } of devicesOf(store, hashOf(userKey))) keep(store, owner, id, null)
  },
})

/** Has the families' plans renewed with the next minute, as of the first change since the last time. */
export function noteChanges({ tree, nowMs }: Snapshot, changes: readonly { familyKey: string }[]): void {
  for (const { familyKey } of changes) tree.update({ [`unplannedz/${familyKey}/${nowMs}`]: true })
}

/** Replaces the device's schedule. Gives the ids of the notifications that follow records here from now on. */
export function takeSchedule(
  { accounts, backend }: Family,
  store: Snapshot,
  userKey: string,
  schedule: Schedule,
): string[] {
  // it may have been deleted since it was asked who this is
  if (!accounts.find(userKey)) return []
  const { subscription, device, timeZone } = schedule
  const { alerts, plans, followed } = ownPart(backend, userKey, schedule)
  const owner = hashOf(userKey)
  const id = hashOf(subscription.endpoint) + device
  const former = store.tree.get(`scheduleOwnerz/${id}`)
  if (former !== null && former !== owner) keep(store, String(former), id, null)
  const others = devicesOf(store, owner).filter((other) => other.id !== id)
  others.sort((a, b) => b.kept.stamp - a.kept.stamp)
  for (const other of others.slice(MAX_DEVICES - 1)) keep(store, owner, other.id, null)
  const apart = [...byId(alerts.map(waiting)).values()]
  const stamp = store.nextStamp(owner)
  keep(store, owner, id, { userKey, subscription, device, timeZone, plans, alerts: apart, stamp })
  // the device may not have heard of the latest record yet
  noteChanges(
    store,
    plans.map(({ plan }) => plan),
  )
  return followed
}

/** Keeps the alerts that follow the family's records in line with them, on all devices. */
export function renewPlans({ backend }: Family, store: Snapshot, familyKey: string): void {
  const [sinceDt] = store.tree.keys(`unplannedz/${familyKey}`)
  if (sinceDt === undefined) return
  store.tree.update({ [`unplannedz/${familyKey}`]: null })
  const members = store.tree.keys(`familyz/${familyKey}/userKeyz`)
  const devices = store.each(members, (userKey) => devicesOf(store, hashOf(userKey))).flat()
  const planned = devices.filter(({ kept }) => kept.plans.some(({ plan }) => plan.familyKey === familyKey))
  if (!planned.length) return
  const trackz = finish(newestTrackz(backend, familyKey)).result
  for (const { owner, id, kept } of planned) {
    const alerts = byId(kept.alerts)
    for (const { key, plan } of kept.plans) {
      if (plan.familyKey !== familyKey) continue
      const before = alerts.get(key)
      const next = renewedAlert(backend, { plan, timeZone: kept.timeZone }, trackz, before, Number(sinceDt))
      if (next && next !== before) alerts.set(key, waiting(next))
      if (!next) alerts.delete(key)
    }
    keep(store, owner, id, { ...kept, alerts: [...alerts.values()] })
  }
}

/** On whose records the device's due alerts may depend. */
export function familyKeyzOf(store: Snapshot, { owner, id }: Due): string[] {
  const alerts = deviceOf(store, owner, id)?.alerts ?? []
  return unique(alerts.flatMap(({ familyKey, tryDt }) => (familyKey && tryDt <= store.nowMs ? [familyKey] : [])))
}

/** Notes what came of the last alert, and gives the device's next one if any, which no other instance sends meanwhile. */
export function nextAlert(
  family: Family,
  store: Snapshot,
  due: Due,
  sent: Sent | undefined,
  isLast: boolean,
): Sending | undefined {
  const { nowMs, tree } = store
  const { owner, id } = due
  // what was saved since they were planned may call them off
  for (const familyKey of familyKeyzOf(store, due)) renewPlans(family, store, familyKey)
  const kept = deviceOf(store, owner, id)
  if (kept && sent?.outcome === 'gone') keep(store, owner, id, null)
  if (!kept || sent?.outcome === 'gone') return undefined
  const alerts = byId(kept.alerts)
  const finish = (alert: Alert) => {
    const next = following(alert, kept.timeZone, nowMs)
    if (next) alerts.set(next.notification.id, waiting(next))
    else alerts.delete(alert.notification.id)
  }
  // unless it was moved or taken back meanwhile
  const tried = kept.alerts.find(
    ({ dueMs, notification }) => notification.id === sent?.alert.notification.id && dueMs === sent.alert.dueMs,
  )
  if (sent?.outcome === 'down') {
    // its other alerts wait as well, or each of them would be tried in vain
    const tryDt = retryMs(sent.alert, nowMs)
    for (const [key, alert] of alerts) if (alert === tried || alert.tryDt < tryDt) alerts.set(key, { ...alert, tryDt })
  } else if (tried) finish(tried)
  // once the days that were missed are passed over, today's may be due
  for (const alert of alerts.values()) if (alert.tryDt <= nowMs && leftMs(alert, nowMs) <= 0) finish(alert)
  let next: Waiting | undefined
  for (const alert of [...alerts.values()].filter(({ tryDt }) => tryDt <= nowMs).sort((a, b) => a.tryDt - b.tryDt)) {
    if (isOver(family.backend, alert)) alerts.delete(alert.notification.id)
    else if (tree.has(`blockedUserKeyz/${kept.userKey}`)) finish(alert)
    else if (!isLast) next ??= alert
  }
  if (next) alerts.set(next.notification.id, { ...next, tryDt: nowMs + RUN_MS })
  keep(store, owner, id, { ...kept, alerts: [...alerts.values()] })
  return next && { alert: next, device: kept.device, subscription: kept.subscription, keepMs: leftMs(next, nowMs) }
}
