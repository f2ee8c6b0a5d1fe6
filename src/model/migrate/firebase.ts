/** Changes to the user's data in the tree database: run by the first device that opens, for all of them. */
import { named } from '~/client/log'
import type { Track, TrackForm, TrackTypeKey } from '~/commons/types'
import type { Query, TrackRow } from '~/model/sqlite/Sqlite'
import { DbHelper } from '~/model/util'
import type { Database, DatabaseReference } from '~/platform'
import { asyncMapSeries } from '~/util/async'
import { isObject } from '~/util/value'
import { type Migration, MigrationSet } from './runner'

interface TrackEditor {
  readonly dbSync: { readonly q: Query }
  update(track: TrackForm, options: { byItself: true }): Promise<void>
}
interface Child {
  trackHistoryByType(trackTypeKey: TrackTypeKey): { get(): Promise<readonly Track[]> }
  track(trackKey: string): TrackEditor
}
interface Family {
  mapChildModelz<R>(fn: (child: Child) => Promise<R>): Promise<R[]>
  sync(): Promise<unknown>
}
/** The user model, as far as these steps need it. */
export interface FirebaseOwner {
  readonly database: Database
  readonly userKey: string
  mapFamilyModelz<R>(fn: (family: Family) => Promise<R>): Promise<R[]>
}

interface Args {
  userModel: FirebaseOwner
}
const userOf = ({ database, userKey }: FirebaseOwner) => new DbHelper(database.ref(`userz/${userKey}`))

/** What these once extended is completed whenever it is read. */
const nothing = async () => undefined

const stepz: readonly Migration<Args>[] = [
  { version: 30, up: nothing },
  { version: 42, up: nothing },
  { version: 44, up: nothing },
  { version: 48, up: nothing },
  { version: 146, up: ({ userModel }) => nameRoutinez(userModel) },
]

export const firebaseSet = new MigrationSet<Args>(named('model/migrate/firebase'), stepz, {
  async read({ userModel }) {
    const version = userOf(userModel).ref('migrateVersion')
    // every start asks for it, also those without network
    version.keepSynced(true)
    // it only rises: a device that knows it to be the latest needn't wait for the server to say so again
    const known = await firstValue(version)
    return known === stepz.at(-1)?.version ? known : userOf(userModel).get('migrateVersion')
  },
  write: ({ userModel }, migrateVersion) => userOf(userModel).update({ migrateVersion }),
})

/** What this device has kept, or else the server's. */
function firstValue(ref: DatabaseReference): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const handler = ref.on(
      'value',
      (snapshot) => {
        ref.off('value', handler)
        resolve(snapshot.val())
      },
      reject,
    )
  })
}

/** Routines were once a list; the first one became the record's name. */
async function nameRoutinez(userModel: FirebaseOwner): Promise<void> {
  await userModel.mapFamilyModelz(async (family) => {
    if ((await findNameless(family)).length === 0) return
    // after a long time away, saving this device's versions would undo what others have changed since
    await family.sync()
    await asyncMapSeries(await findNameless(family), ({ editor, track }) => editor.update(track, { byItself: true }))
  })
}

/** The routines without a name, each with the one that it gets. */
async function findNameless(family: Family): Promise<{ editor: TrackEditor; track: Track }[]> {
  const found = await family.mapChildModelz(async (child) => {
    const trackz = await child.trackHistoryByType('ROUTINE').get()
    return asyncMapSeries(trackz, async (track) => {
      const editor = child.track(track.key)
      const { rows } = await editor.dbSync.q<TrackRow>`select * from trackz where key = ${track.key}`
      const record = parse(rows[0]?.json)
      const [first] = Array.isArray(record?.routinez) ? record.routinez : []
      const routineName = isObject(first) && typeof first.key === 'string' ? first.key : undefined
      return routineName && !record?.routineName ? [{ editor, track: { ...track, routineName } }] : []
    })
  })
  return found.flat(2)
}

function parse(json: string | undefined): Record<string, unknown> | undefined {
  try {
    const record: unknown = JSON.parse(json ?? 'null')
    return isObject(record) ? record : undefined
  } catch {
    return undefined
  }
}
