/** The local list of a family's photos: which record shows each, and what is still to do with it. */
import type { Connection, SqlFragment } from '~/model/sqlite/Sqlite'
import { TRACK_SCHEME } from '~/native/photoFile'

/** What is still to be done with a photo, by the status that says so. Phones have these names stored. */
export const photoSteps = [
  // on this device only; the editor waits for the copy that the others get
  'upload',
  // shown already, and sent as soon as the network lets it
  'uploadLater',
  // on this device; whether the others can fetch it has to be seen
  'check',
  // the answer is on its way, and counts for nothing if there is a new reason to ask meanwhile
  'checking',
  // another device's, to be fetched
  'download',
  // to be removed here once no open editor shows it; the hosted file of one that was saved goes by itself
  'delete',
  // the same for a change of this device, whose editor is done with it
  'deleteAll',
] as const
export type PhotoStep = (typeof photoSteps)[number]
export type PhotoStatus = PhotoStep | 'done' | 'error'

export const isPhotoStep = (status: PhotoStatus | undefined): status is PhotoStep =>
  photoSteps.some((step) => step === status)

/**
 * The name comes in with records, so from any caregiver: a family's photos lie in the family's own folder, and nothing else
 * is ever fetched, sent or deleted for a record.
 */
export function isFamilyPhoto(uri: string, familyKey: string): boolean {
  const folder = `${TRACK_SCHEME}:${familyKey}/`
  return (
    uri.startsWith(folder) &&
    !uri.includes('..') &&
    /^[-_~%a-z0-9][-_~%.a-z0-9]{0,199}$/i.test(uri.slice(folder.length))
  )
}

/** Run with each write of a record; `photoUri` is null for one without a photo and for a deleted one. */
export function stmtzUpdatePhotoz(
  { stmt }: Pick<Connection, 'stmt'>,
  trackKey: string,
  familyKey: string,
  photoUri: string | null | undefined,
  { source }: { source?: 'local' } = {},
): SqlFragment[] {
  const isLocal = source === 'local'
  const uri = photoUri && isFamilyPhoto(photoUri, familyKey) ? photoUri : null
  const [added, removed]: PhotoStatus[] = isLocal ? ['uploadLater', 'deleteAll'] : ['download', 'delete']
  // the echo of an own deletion must not make it wait for editors that are open, hence the last condition
  const dropOthers = stmt`update trackPhotoz set status = ${removed}
    where familyKey = ${familyKey} and trackKey = ${trackKey} and uri is not ${uri} and status is not 'deleteAll'`
  // this device has the only copy, and the change that brought it may still win
  const spareUnsent = stmt`update trackPhotoz set trackKey = null
    where familyKey = ${familyKey} and trackKey = ${trackKey} and uri is not ${uri} and status in ('upload', 'uploadLater', 'error')`
  const drop = isLocal ? [dropOthers] : [spareUnsent, dropOthers]
  if (!uri) return drop
  return [
    ...drop,
    stmt`insert into trackPhotoz (familyKey, uri, trackKey, status) values (${familyKey}, ${uri}, ${trackKey}, ${added})
      on conflict (familyKey, uri) do update set trackKey = excluded.trackKey,
        status = case
          when ifnull(trackPhotoz.status, 'delete') in ('delete', 'deleteAll') then excluded.status
          when trackPhotoz.status in ${isLocal ? [] : ['done', 'checking']} then 'check'
          else trackPhotoz.status end`,
  ]
}

/** For a back end that went back to an older copy of its data: whatever lies here and is missing there is sent again. */
export const stmtOfferPhotoz = ({ stmt }: Pick<Connection, 'stmt'>, familyKey: string): SqlFragment =>
  stmt`update trackPhotoz set status = 'check' where familyKey = ${familyKey} and status in ('done', 'checking')`

export const stmtzClearPhotoz = ({ stmt }: Pick<Connection, 'stmt'>, familyKey: string): SqlFragment[] => [
  stmt`delete from trackPhotoz where familyKey = ${familyKey}`,
]
