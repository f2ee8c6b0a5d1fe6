/**
 * What a user leaves on this device when their session ends by itself, as after a new password. Most come back, so it stays; but
 * it goes before somebody else's data open. Only what the server hasn't got yet waits for its owner's return.
 */
import { named } from '~/client/log'
import { FamilyModel } from '~/model/familyModel/FamilyModel'
import { migrate } from '~/model/migrate/sqlite'
import { ReminderzModel } from '~/model/reminder/reminderzModel'
import type { Connection } from '~/model/sqlite/Sqlite'
import { LocalStorageModel } from '~/model/util'
import { appGroup } from '~/native/appGroup'
import { setAppIconBadgeNumber, setReminderPlanz } from '~/native/notification'
import { deleteAllAvatarPhotos, deletePhoto, existsPhoto, TRACK_SCHEME, toPath } from '~/native/photoFile'
import { type Auth, type Database, type Messaging, platform } from '~/platform'

const log = named('model/userModel/leftBehind')

interface Unsent {
  trackz: { key: string; familyKey: string; stamp: string; json: string }[]
  photoz: { familyKey: string; uri: string; trackKey: string | null }[]
}

/** Under the user's key: the next user may belong to the same family, and must neither send nor delete it. */
const unsentOf = (userKey: string) => new LocalStorageModel<Unsent>(`${userKey}.unsent`)
const asideOf = (userKey: string, uri: string) => `${TRACK_SCHEME}:${userKey}/${toPath(uri)}`

interface Services {
  database: Database
  messaging: Messaging
  sqlite: { open(): Promise<Connection>; close(): Promise<void> }
}

/** Can be repeated, wherever it was cut off. A log-out has warned of what is unsent, and keeps nothing. */
export async function clearLeftBehind(
  userKey: string,
  { database, messaging, sqlite }: Services,
  { keepsUnsent }: { keepsUnsent: boolean },
): Promise<void> {
  const conn = await sqlite.open()
  try {
    // the app may have been updated since
    await migrate({ conn })
    if (keepsUnsent) await setUnsentAside(userKey, conn)
    await clearFamilyz(userKey, conn, database, messaging)
  } finally {
    await sqlite.close()
  }
  await new ReminderzModel(userKey).close(true)
  await setReminderPlanz([])
  await setAppIconBadgeNumber(0)
  for (const key of await appGroup.keys()) await appGroup.setString(key, null)
  await deleteAllAvatarPhotos()
  await database.clearCache(userKey, { keepsUnsent })
  await clearPrefsOf(userKey, keepsUnsent ? unsentOf(userKey).key : undefined)
}

async function clearFamilyz(userKey: string, conn: Connection, database: Database, messaging: Messaging) {
  const { rows } = await conn.q<{ familyKey: string }>`select familyKey from trackz
    union select familyKey from trackPhotoz union select familyKey from unsentTrackz
    union select replace(replace(path, 'familyz/', ''), '/trackz', '') from syncz`
  for (const { familyKey } of rows) {
    const family = new FamilyModel({} as Auth, conn, database, familyKey, messaging, userKey, { background: true })
    await family.close(true)
    messaging.unsubscribeFromTopic(family.messagingTopic).catch((error) => log.debug(familyKey, error))
  }
}

/** Also those that a log-out leaves for the user's return, such as how far their data are migrated. */
export async function clearPrefsOf(userKey: string, keptKey?: string): Promise<void> {
  const { prefs } = platform
  for (const key of await prefs.keys()) if (key.includes(userKey) && key !== keptKey) await prefs.clear(key)
}

async function setUnsentAside(userKey: string, conn: Connection): Promise<void> {
  const { rows: trackz } = await conn.q<Unsent['trackz'][0]>`select key, familyKey, stamp, json from unsentTrackz`
  const { rows: photoz } = await conn.q<Unsent['photoz'][0]>`select familyKey, uri, trackKey from trackPhotoz
    where status in ('upload', 'uploadLater', 'error')`
  if (trackz.length + photoz.length === 0) return
  for (const { uri } of photoz) await copyPhoto(uri, asideOf(userKey, uri))
  const unsent = unsentOf(userKey)
  // an earlier run may have come as far as to delete some of the rows
  const earlier = await unsent.get()
  await unsent.set({
    trackz: [...(earlier?.trackz ?? []), ...trackz],
    photoz: [...(earlier?.photoz ?? []), ...photoz],
  })
}

/** Puts it back in its place, from where it is sent. What belongs to a family that the user has left since is dropped. */
export async function takeBackUnsent(
  userKey: string,
  { conn, familyKeyz }: { conn: Connection; familyKeyz: readonly string[] },
): Promise<void> {
  const unsent = await unsentOf(userKey).get()
  if (!unsent) return
  const isOurs = ({ familyKey }: { familyKey: string }) => familyKeyz.includes(familyKey)
  const photoz = unsent.photoz.filter(isOurs)
  for (const { uri } of photoz) await copyPhoto(asideOf(userKey, uri), uri)
  await conn.execAll([
    ...unsent.trackz
      .filter(isOurs)
      .map(
        ({ key, familyKey, stamp, json }) =>
          conn.stmt`insert or replace into unsentTrackz (key, familyKey, stamp, json) values (${key}, ${familyKey}, ${stamp}, ${json})`,
      ),
    ...photoz.map(
      ({ familyKey, uri, trackKey }) =>
        conn.stmt`insert or replace into trackPhotoz (familyKey, uri, trackKey, status) values (${familyKey}, ${uri}, ${trackKey}, 'uploadLater')`,
    ),
  ])
  for (const { uri } of unsent.photoz) await deletePhoto(asideOf(userKey, uri))
  await unsentOf(userKey).clear()
}

async function copyPhoto(fromUri: string, toUri: string): Promise<void> {
  if (!(await existsPhoto(fromUri))) return
  const { files } = platform
  await files.writePhoto(toPath(toUri), TRACK_SCHEME, await files.readPhoto(toPath(fromUri), TRACK_SCHEME))
}
