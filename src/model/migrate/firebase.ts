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
  update(track: TrackForm): Promise<void>
}
interface Child {
  trackHistoryByType(trackTypeKey: TrackTypeKey): { get(): Promise<readonly Track[]> }
  track(trackKey: string): TrackEditor
}
/** The user model, as far as these steps need it. */
export interface FirebaseOwner {
  readonly database: Database
  readonly userKey: string
  mapFamilyModelz<R>(
    fn: (family: { mapChildModelz<S>(fn: (child: Child) => Promise<S>): Promise<S[]> }) => Promise<R>,
  ): Promise<R[]>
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
  await userModel.mapFamilyModelz((family) =>
    family.mapChildModelz(async (child) => {
      const trackz = await child.trackHistoryByType('ROUTINE').get()
      await asyncMapSeries(trackz, (track) => nameRoutine(child.track(track.key), track))
    }),
  )
}

async function nameRoutine(trackModel: TrackEditor, track: Track): Promise<void> {
  const { rows } = await trackModel.dbSync.q<TrackRow>`select * from trackz where key = ${track.key}`
  const record = parse(rows[0]?.json)
  const [first] = Array.isArray(record?.routinez) ? record.routinez : []
  const routineName = isObject(first) && typeof first.key === 'string' ? first.key : undefined
  if (routineName && !record?.routineName) await trackModel.update({ ...track, routineName })
}

function parse(json: string | undefined): Record<string, unknown> | undefined {
  try {
    const record: unknown = JSON.parse(json ?? 'null')
    return isObject(record) ? record : undefined
  } catch {
    return undefined
  }
}
