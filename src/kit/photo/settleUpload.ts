import type { Photo } from '~/commons/types'
import type { PhotoInfo } from '~/model/familyModel/photoModel'

/** What a photo in a form becomes once its upload has ended; nothing while there is nothing to change. */
export function settleUpload(photo: Photo | null | undefined, info: PhotoInfo | null | undefined): Photo | undefined {
  // the report may be about a photo that has been replaced since
  if (!photo?.uploading || !info?.uri || info.uri !== photo.uri) return undefined
  if (info.status === 'done') return { uri: info.uri, ...(info.wh && { wh: info.wh }) }
  // a picture that can't be read never gets done either: waiting for it would block the form for ever
  const failed = info.status === 'error' || info.status === 'invalid'
  return failed && !photo.error ? { ...photo, error: true } : undefined
}
