/** For tests of the data layer: phones of one family with their own databases, in one process with the real back end. */
import { type FamilyTrackzSync, toFormError } from '~/client/cloudfn'
import type { TrackDbObj, TrackForm } from '~/commons/types'
import type { Database } from '~/platform'
import { createFirebase, memoryStore } from '~/platform/firebase'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'
import { FamilyTrackzDao, toRemoteChanges } from './familyModel/familyTrackzDao/FamilyTrackzDao'
import { getServerTime, TrackModel } from './familyModel/trackModel'
import { migrate } from './migrate/sqlite'
import { type Connection, Sqlite, type TrackRow } from './sqlite/Sqlite'
import type { RemoteChanges } from './util/dao/BaseDao'

/** An empty, current database of its own. */
export async function openDatabase(): Promise<Connection> {
  const { sqlite } = memoryPlatform()
  const conn = await new Sqlite(() => sqlite, 'test').open()
  await migrate({ conn })
  return conn
}

/** The tree database of a phone that never connects. */
export function offlineDatabase(): Database {
  const { database } = createFirebase({ url: 'http://localhost:1', store: memoryStore() })
  database.goOffline()
  return database
}

export const callAction = async (device: Device, action: string, args: object): Promise<unknown> =>
  (await device.callable('app')({ action, ...args })).data

/** A new family of that user with one baby, as the app creates it. */
export async function createFamily(owner: Device, familyKey = 'family1', childKey = 'child1') {
  const uid = owner.auth.currentUser?.uid ?? ''
  await owner.database.ref().update({
    [`familyz/${familyKey}/cryptConfig`]: { photoV1: 'key' },
    [`familyz/${familyKey}/userKey`]: uid,
    [`familyz/${familyKey}/userKeyz/${uid}`]: true,
    [`userz/${uid}/familyKeyz/${familyKey}`]: true,
  })
  await owner.database.ref(`familyz/${familyKey}/childz/${childKey}`).update({ type: 'CHILD', name: 'Mia' })
  return { familyKey, childKey }
}

/** One phone's copy of the family's records. */
export class FamilyPhone {
  readonly device: Device
  readonly dao: FamilyTrackzDao
  readonly family: { familyKey: string; childKey: string }

  constructor(device: Device, conn: Connection, family: { familyKey: string; childKey: string }) {
    const { familyKey } = family
    this.device = device
    this.family = family
    this.dao = new DeviceDao(device, conn, familyKey)
    // as the app does: the first save would go by this phone's own clock
    getServerTime(device.database)
  }

  track(trackKey: string): TrackModel {
    const { familyKey, childKey } = this.family
    const timerz = { updateTrack: async () => undefined }
    return new TrackModel(this.device.database, this.dao, timerz, trackKey, childKey, familyKey, this.dao.userKey)
  }

  /** Creates or edits it, as the editors do. */
  async save(trackKey: string, track: TrackForm): Promise<void> {
    const model = this.track(trackKey)
    await model.update({ createUserKey: this.dao.userKey, ...(await model.get()), ...track })
  }

  /** What this phone holds, by record. */
  async recordz(): Promise<Record<string, TrackDbObj>> {
    const { rows } = await this.dao.q<TrackRow>`select key, json from trackz order by key`
    return Object.fromEntries(rows.map(({ key, json }) => [key, JSON.parse(json) as TrackDbObj]))
  }
}

/** Each phone asks the back end as its own user. */
class DeviceDao extends FamilyTrackzDao {
  private readonly device: Device

  constructor(device: Device, conn: Connection, familyKey: string) {
    super(conn, device.database, `familyz/${familyKey}/trackz`, familyKey, device.auth.currentUser?.uid ?? '')
    this.device = device
  }

  protected override async syncRemote(
    prevSyncKey: string | null,
    serverRunz: readonly string[],
  ): Promise<RemoteChanges<TrackDbObj>> {
    try {
      const args = { familyKey: this.familyKey, prevSyncKey, startz: serverRunz }
      return toRemoteChanges((await callAction(this.device, '/family/trackz/sync2', args)) as FamilyTrackzSync)
    } catch (error) {
      throw toFormError(error) ?? error
    }
  }
}

export type BackEnd = Awaited<ReturnType<typeof startBackEnd>>

/** Anna's family, which Ben has joined, with both phones open. */
export async function openCouple() {
  const backEnd = await startBackEnd()
  const [a, b] = [await backEnd.join('anna'), await backEnd.join('ben')]
  const family = await createFamily(a)
  await callAction(a, '/familyInvite/create', { email: 'ben@example.org', familyKey: family.familyKey, name: 'Ben' })
  await callAction(b, '/familyInvite/join', { familyKey: family.familyKey, multiFamily: true })
  const [anna, ben] = [
    new FamilyPhone(a, await openDatabase(), family),
    new FamilyPhone(b, await openDatabase(), family),
  ]
  await anna.dao.open()
  await ben.dao.open()
  return { backEnd, anna, ben, family }
}
