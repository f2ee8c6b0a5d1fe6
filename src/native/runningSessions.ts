/**
 * The running feed, pump session and sleep, for the home screen's widgets and the voice assistant, which run outside the app.
 * Nothing here ever fails: a save or a deletion must not, because a widget couldn't be told.
 */
import { named } from '~/client/log'
import type { TrackForm, TrackTypeKey } from '~/commons/types'
import { createAsyncQueue } from '~/util/async'
import { now, timeZone } from '~/util/clock'
import { isEqual, isObject } from '~/util/value'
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
type ReadTrack = (trackKey: string) => Promise<TrackForm | null>

interface SessionKind {
  name: string
  /** Pumping belongs to the family. */
  isFamily?: boolean
  /** What it adds to the fields of every session; nothing when there is no session to tell of. */
  toFields(form: Partial<TrackForm>): Session | undefined
  isRunning(form: Partial<TrackForm>): boolean
}

/** Or a session that was read a moment ago would be written over a newer one, or come back after the log-out. */
const inTurn = createAsyncQueue()

/** A form that was stored or restored may hold its times as numbers or texts. */
function toMs(dt: unknown): number | null {
  const ms = dt instanceof Date ? dt.getTime() : typeof dt === 'string' ? Date.parse(dt) : dt
  return typeof ms === 'number' && Number.isFinite(ms) ? ms : null
}

function running(kind: SessionKind) {
  const prefix = `active${kind.name}Session_`
  const entryOf = (key: string) => prefix + key

  const keyOf = ({ childKey, familyKey }: SessionInput) => (kind.isFamily ? familyKey : childKey)

  function toSession({ trackKey, childKey, familyKey, userKey, form }: SessionInput): Session | undefined {
    const fields = childKey && form ? kind.toFields(form) : undefined
    if (!fields || !form) return undefined
    return {
      trackKey: trackKey ?? '',
      childKey,
      familyKey: familyKey ?? '',
      userKey: userKey ?? '',
      beginDt: toMs(form.beginDt) ?? now().getTime(),
      tz: form.tz ?? timeZone(),
      ...fields,
    }
  }

  async function syncSessionToAppGroups(input: SessionInput): Promise<void> {
    const [key, session] = [keyOf(input), toSession(input)]
    if (key && session) await inTurn.add(() => write(key, session))
  }

  /** After a timer was stored here: it is shown while it runs, and taken away when it has stopped. */
  async function keep(input: SessionInput): Promise<void> {
    if (!input.form?.beginDt) return
    await (kind.isRunning(input.form) ? syncSessionToAppGroups(input) : clearSessionFromAppGroups(keyOf(input)))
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
    if (key) await inTurn.add(() => write(key, undefined))
  }

  /** Puts in the place of each one that is kept what `change` makes of it; nothing takes it away. */
  const changeEach = (change: (session: Session) => Promise<Session | undefined>): Promise<void> =>
    inTurn.add(async () => {
      const entries = await appGroup.keys().catch((error) => void log.warn('Failed to list App Groups:', error))
      for (const entry of entries?.filter((each) => each.startsWith(prefix)) ?? []) {
        const key = entry.slice(prefix.length)
        const session = await getSessionFromAppGroups(key)
        const changed = session && (await change(session))
        if (!isEqual(changed, session)) await write(key, changed ?? undefined)
      }
    })

  /** Whichever of this kind are kept, by what they hold. */
  const clearWhere = (matches: (session: Session) => boolean) =>
    changeEach(async (session) => (matches(session) ? undefined : session))

  const follow = (familyKey: string, readTrack: ReadTrack) =>
    changeEach(async (session) => {
      if (session.familyKey !== familyKey) return session
      const [trackKey, childKey, userKey] = [session.trackKey, session.childKey, session.userKey].map(String)
      const form = trackKey ? await readTrack(trackKey) : null
      return form && kind.isRunning(form) ? toSession({ trackKey, childKey, familyKey, userKey, form }) : undefined
    })

  async function write(key: string, session: Session | undefined) {
    const text = session && JSON.stringify(session)
    if (text) log.debug(`[${kind.name}Sync] Syncing session:`, text)
    try {
      await appGroup.setString(entryOf(key), text)
    } catch (error) {
      const name = kind.name.toLowerCase()
      log.warn(`Failed to ${text ? `sync ${name} session to` : `clear ${name} session from`} App Groups:`, error)
    }
  }

  return { syncSessionToAppGroups, getSessionFromAppGroups, clearSessionFromAppGroups, clearWhere, follow, keep }
}

export const breastfeedSession = running({
  name: 'Breastfeed',
  isRunning: (form) => Boolean(form.breastLeftBeginDt ?? form.breastRightBeginDt),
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
  isRunning: (form) => Boolean(form.breastLeftBeginDt),
  toFields: ({ beginDt, breastLeftBeginDt, breastLeftDuration }) => ({
    isPaused: Boolean(!breastLeftBeginDt && beginDt),
    breastLeftBeginDt: toMs(breastLeftBeginDt),
    breastLeftDuration: breastLeftDuration || 0,
    lastPausedAt: null,
  }),
})

export const sleepSession = running({
  name: 'Sleep',
  isRunning: ({ endDt }) => !endDt,
  toFields: ({ beginDt }) => (beginDt ? {} : undefined),
})

const kinds = [breastfeedSession, pumpSession, sleepSession]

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

/**
 * Brings the family's sessions in line with their records, which also change without an editor's timer: by Save, on the watch,
 * on another caregiver's phone. It begins none.
 */
export async function followSessionsOfFamily(familyKey: string, readTrack: ReadTrack): Promise<void> {
  await Promise.all(kinds.map((kind) => kind.follow(familyKey, readTrack))).catch((error) =>
    log.warn('Failed to read the record of a session:', error),
  )
}

/** At log-out, and on leaving the family. */
export async function clearAllSiriSessionsForFamily(familyKey: string): Promise<void> {
  await Promise.all(kinds.map((kind) => kind.clearWhere((session) => session.familyKey === familyKey)))
}
