/** What a push message does while the app has no screen: timers and reminders follow what other caregivers record. */
import { tagError, tagErrorLog } from '~/client/crash'
import { firebase } from '~/client/firebase'
import { dlog, named } from '~/client/log'
import { popTagScreen, pushTagScreen } from '~/client/tag'
import { UnstoppedTimerzModel } from '~/model/familyModel/UnstoppedTimerzModel'
import { checkNeedsMigrate_background } from '~/model/migrate'
import { RootModel } from '~/model/rootModel/RootModel'
import { type Connection, sqlite } from '~/model/sqlite/Sqlite'
import { ReminderzSubModel } from '~/model/userModel/ReminderzSubModel'
import { currentUserKey } from '~/model/userModel/UserModel'
import * as nativeN10n from '~/native/notification'
import type { Auth, RemoteMessage, ServiceError } from '~/platform'
import { createAsyncQueue, wait } from '~/util/async'

const log = named('background')
const diagnostics = dlog('background')

class NoUserError extends Error {
  override name = 'NoUserError'
}

const PLANNING_TYPEZ = [
  'stopTimer',
  'reminderFeedGapDay',
  'reminderSleepGapDay',
  'reminderPumpGapDay',
  'reminderCustomGapDay',
]

const queue = createAsyncQueue()

export async function handleMessage(message: RemoteMessage): Promise<void> {
  const rootModel = RootModel.getAlreadyOpen()
  const line = `onMessage${rootModel ? ' (skipping...RootModel already open)' : ''}`
  for (const logger of [log, diagnostics]) logger.debug(line, JSON.stringify(message, null, 1))
  if (!rootModel) return queue.add(() => withTagScreen('background', () => work(message)))
  trace('background (rootModel already open)...')
  await rootModel.user().sync()
  // the open app plans by itself; the system must not put it to sleep before that
  await wait(1500)
  trace('background (rootModel already open)...done')
}

/** Never fails: nobody but the system would hear of it. */
async function work({ data = {} }: RemoteMessage): Promise<void> {
  const { familyKey, trackKey, type } = data
  const title = `background${type ? ` type=${type}` : ''}`
  trace(`${title}...`)
  try {
    const userKey = await requireUserKey(firebase.auth)
    if (type === 'stopTimer') {
      if (!familyKey || !trackKey) return
      await UnstoppedTimerzModel.background_clearTrack(familyKey, trackKey, userKey)
    }
    if (!type || !PLANNING_TYPEZ.includes(type) || !familyKey) return
    await withModel_background(
      ({ conn }) => ReminderzSubModel.background_update(familyKey, userKey, { conn, nativeN10n }),
      {
        tag: 'ReminderzSubModel.background_update',
        userKey,
      },
    )
  } catch (error) {
    for (const logger of [log, diagnostics]) logger.error('background error', error)
    if (!(error instanceof NoUserError)) tagError(error)
  } finally {
    trace(`${title}...done`)
  }
}

async function requireUserKey(auth: Auth): Promise<string> {
  await restored(auth)
  try {
    await auth.currentUser?.getIdToken(true)
  } catch (error) {
    // offline, the user is still the same one
    if (!(error as ServiceError).code) throw error
  }
  const userKey = currentUserKey(auth)
  if (!userKey) throw new NoUserError('no user is signed in')
  return userKey
}

/** A start for a push message is faster than the stored session. */
const restored = (auth: Auth): Promise<void> =>
  new Promise((resolve) => {
    const off = auth.onAuthStateChanged(() => {
      resolve()
      // it may call back before it has returned
      queueMicrotask(() => off())
    })
  })

interface BackgroundOptions {
  tag: string
  userKey: string
}

/** Runs the work on the local database, unless that still waits for the open app to migrate it. */
async function withModel_background<T>(
  work: (context: { conn: Connection; userKey: string }) => Promise<T>,
  { tag, userKey }: BackgroundOptions,
): Promise<T | undefined> {
  const conn = await sqlite.open()
  try {
    if (await checkNeedsMigrate_background({ conn, userKey })) {
      log.warn(`background skipped (${tag}): needs migrate`)
      return undefined
    }
    return await work({ conn, userKey })
  } finally {
    await sqlite.close().catch((error) => log.error('withModel_background error sqlite.close()', error))
  }
}

async function withTagScreen<T>(name: string, work: () => Promise<T>): Promise<T> {
  pushTagScreen(name)
  try {
    return await work()
  } finally {
    popTagScreen()
  }
}

function trace(text: string): void {
  tagErrorLog(text)
  log.debug(text)
  diagnostics.debug(text)
}
