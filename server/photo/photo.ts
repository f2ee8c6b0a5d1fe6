import { isValidKey } from '../../src/util/dbKey'
import { URI_SCHEME } from '../store/photoUse'

export interface Photo {
  familyKey: string
  name: string
}

/** Undefined for any name of an object that isn't plainly a family's photo. */
export function photoOf(object: string): Photo | undefined {
  const [root, familyKey, name, rest] = object.split('/')
  const isPhoto =
    root === 'photo' &&
    isValidKey(familyKey) &&
    name !== undefined &&
    rest === undefined &&
    /^[-_~%a-z0-9][-_~%.a-z0-9]{0,199}$/i.test(name)
  return isPhoto ? { familyKey, name } : undefined
}

/** `uri` comes from a record, so from any caregiver: only a photo of this very family is touched. */
export function photoOfUri(familyKey: string, uri: string): Photo | undefined {
  const photo = uri.startsWith(URI_SCHEME) ? photoOf(`photo/${uri.slice(URI_SCHEME.length)}`) : undefined
  return photo?.familyKey === familyKey ? photo : undefined
}
