/**
 * The running feed, pump session and sleep, for the home screen's widgets and the voice assistant, which run outside the app.
 * Nothing here ever fails: a save or a deletion must not, because a widget couldn't be told.
 */
import { named } from '~/client/log'
import type { TrackForm, TrackTypeKey } from '~/commons/types'
import { now, timeZone } from '~/util/clock'
import { isObject } from '~/util/value'
import { appGroup } from './appGroup'

const log = named('native/runningSessions')

export interface SessionInput {
  trackKey?: string | null
  childKey?: string | null
  familyKey?: string | null
  userKey?: string | null
  form?: Partial<TrackForm> | null
}
type Session = { [field: string]: unknown }

interface SessionKind {
  name: string
  /** Pumping belongs to the family. */
  isFamily?: boolean
  /** What it adds to the fields of every session; nothing when there is no session to tell of. */
  toFields(form: Partial<TrackForm>): Session | undefined
}

/** A form that was stored or restored may hold its times as numbers or texts. */
function toMs(dt: unknown): number | null {
  const ms = dt instanceof Date ? dt.getTime() : typeof dt === 'string' ? Date.parse(dt) : dt
  return typeof ms === 'number' && Number.isFinite(ms) ? ms : null
}

function running(kind: SessionKind) {
  const prefix = `active${kind.name}Session_`
  const entryOf = (key: string) => prefix + key

  async function syncSessionToAppGroups({ trackKey, childKey, familyKey, userKey, form }: SessionInput): Promise<void> {
    const fields = childKey && form ? kind.toFields(form) : undefined
    const key = kind.isFamily ? familyKey : childKey
    if (!fields || !form || !key) return
    const session = {
      trackKey: trackKey ?? '',
      childKey,
      familyKey: familyKey ?? '',
      userKey: userKey ?? '',
      beginDt: toMs(form.beginDt) ?? now().getTime(),
      tz: form.tz ?? timeZone(),
      ...fields,
    }
    await write(key, JSON.stringify(session), 'sync')
  }

  async function getSessionFromAppGroups(key: string | null | undefined): Promise<Session | null> {
    if (!key) return null
    try {
      const session: unknown = JSON.parse((await appGroup.getString(entryOf(key))) ?? 'null')
      return isObject(session) ? session : null
    } catch (error) {
      log.warn(`Failed to get ${kind.name.toLowerCase()} session from App Groups:`, error)
      return null
    }
  }

  async function clearSessionFromAppGroups(key: string | null | undefined): Promise<void> {
    if (key) await write(key, null, 'clear')
  }

  /** Whichever of this kind are kept, by what they hold. */
  async function clearWhere(matches: (session: Session) => boolean): Promise<void> {
    const entries = await appGroup.keys().catch((error) => void log.warn('Failed to list App Groups:', error))
    for (const key of entries?.flatMap((entry) => (entry.startsWith(prefix) ? entry.slice(prefix.length) : [])) ?? []) {
      const session = await getSessionFromAppGroups(key)
      if (session && matches(session)) await clearSessionFromAppGroups(key)
    }
  }

  async function write(key: string, text: string | null, what: 'sync' | 'clear') {
    try {
      await appGroup.setString(entryOf(key), text)
    } catch (error) {
      log.warn(
        `Failed to ${what} ${kind.name.toLowerCase()} session ${what === 'sync' ? 'to' : 'from'} App Groups:`,
        error,
      )
    }
  }

  return { syncSessionToAppGroups, getSessionFromAppGroups, clearSessionFromAppGroups, clearWhere }
}

export const breastfeedSession = running({
  name: 'Breastfeed',
  toFields({
    beginDt,
    breastBeginSide,
    breastEndSide,
    breastLeftBeginDt,
    breastLeftDuration,
    breastRightBeginDt,
    breastRightDuration,
  }) {
    const currentSide = breastRightBeginDt ? 'RIGHT' : breastLeftBeginDt ? 'LEFT' : breastEndSide
    return {
      breastBeginSide: breastBeginSide ?? currentSide ?? 'LEFT',
      currentSide: currentSide ?? breastBeginSide ?? 'LEFT',
      isPaused: Boolean(!breastLeftBeginDt && !breastRightBeginDt && beginDt),
      breastLeftBeginDt: toMs(breastLeftBeginDt),
      breastRightBeginDt: toMs(breastRightBeginDt),
      breastLeftDuration: breastLeftDuration || 0,
      breastRightDuration: breastRightDuration || 0,
      lastPausedAt: null,
    }
  },
})

export const pumpSession = running({
  name: 'Pump',
  isFamily: true,
  toFields: ({ beginDt, breastLeftBeginDt, breastLeftDuration }) => ({
    isPaused: Boolean(!breastLeftBeginDt && beginDt),
    breastLeftBeginDt: toMs(breastLeftBeginDt),
    breastLeftDuration: breastLeftDuration || 0,
    lastPausedAt: null,
  }),
})

export const sleepSession = running({ name: 'Sleep', toFields: ({ beginDt }) => (beginDt ? {} : undefined) })

const byType: { [K in TrackTypeKey]?: typeof sleepSession } = {
  'FEED.BREAST': breastfeedSession,
  'FEED.COMBO': breastfeedSession,
  PUMP: pumpSession,
  SLEEP: sleepSession,
}

/** After a record was deleted: its own session goes, not one that was begun since. */
export async function clearSiriSessionIfMatches(at: {
  trackKey?: string | null
  familyKey?: string | null
  childKey?: string | null
  trackTypeKey?: TrackTypeKey | null
}): Promise<void> {
  const { trackKey, familyKey, childKey, trackTypeKey } = at
  const session = trackKey && childKey && trackTypeKey ? byType[trackTypeKey] : undefined
  const key = trackTypeKey === 'PUMP' ? familyKey : childKey
  if ((await session?.getSessionFromAppGroups(key))?.trackKey === trackKey)
    await session?.clearSessionFromAppGroups(key)
}

export async function clearAllSiriSessionsForChild(
  familyKey: string,
  childKey: string | null | undefined,
): Promise<void> {
  if (!childKey) return
  await Promise.all([
    breastfeedSession.clearSessionFromAppGroups(childKey),
    // the family's one session may have been started under a sibling
    pumpSession.clearWhere((session) => session.familyKey === familyKey && session.childKey === childKey),
    sleepSession.clearSessionFromAppGroups(childKey),
  ])
}

/** At log-out, and on leaving the family. */
export async function clearAllSiriSessionsForFamily(familyKey: string): Promise<void> {
  const kinds = [breastfeedSession, pumpSession, sleepSession]
  await Promise.all(kinds.map((kind) => kind.clearWhere((session) => session.familyKey === familyKey)))
}
