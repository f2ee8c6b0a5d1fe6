/** For tests: the records of one family in a database of their own. */
import { toDbObj } from '~/commons/dispatch'
import type { TrackDbObj, TrackForm } from '~/commons/types'
import { offlineDatabase, openDatabase } from '~/model/testKit'
import { FamilyTrackzDao } from '../familyTrackzDao/FamilyTrackzDao'

export const KEYZ = ['mia', 'F', 'anna'] as const

export async function openStore(familyKey = 'F') {
  // it reads and writes on this device alone, so it needs no back end
  const store = new FamilyTrackzDao(
    await openDatabase(),
    offlineDatabase(),
    `familyz/${familyKey}/trackz`,
    familyKey,
    'anna',
  )
  await store.setFilled()
  /** Mia's unless it says otherwise; "2025-03-05T10:00" or a time on that day. */
  async function save(key: string, beginDt: string, track: TrackForm | TrackDbObj) {
    const time = Date.parse(beginDt.length > 5 ? beginDt : `2025-03-05T${beginDt}`)
    const record =
      'trackTypeKey' in track ? toDbObj({ childKey: 'mia', ...track } as TrackForm) : { childKey: 'mia', ...track }
    await store.createUpdateDelete({ ...record, beginDt: time, etag: JSON.stringify(record) }, key)
  }
  return { store, save }
}

export const pump: TrackForm = { trackTypeKey: 'PUMP' }
export const diaper: TrackForm = { trackTypeKey: 'DIAPER', diaperTypePee: true }
export const sleepUntil = (endDt: string): TrackForm => ({ trackTypeKey: 'SLEEP', endDt: new Date(endDt) })
export const keyz = (trackz: readonly { key: string }[] | undefined) => (trackz ?? []).map(({ key }) => key).join(' ')
