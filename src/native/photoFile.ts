import { named } from '~/client/log'
import { platform, type ShareResult } from '~/platform'
import { assert } from '~/util/assert'
import { codeOf } from '~/util/toError'
import { shareSheet } from './shareSheet'

/**
 * Photos are named by "<scheme>:<path>" in records and files; only this module turns that into a file. The names also come
 * in from other caregivers, so one that climbs out of its folder is refused by every operation.
 */
export const AVATAR_SCHEME = 'kuvi.photo.avatar'
export const TRACK_SCHEME = 'kuvi.photo.track'

const log = named('native/file')
const directoryz = new Map(platform.files.schemes.map(({ scheme, directoryUri }) => [scheme, directoryUri]))
log.debug('init', Object.fromEntries(directoryz))
for (const scheme of [AVATAR_SCHEME, TRACK_SCHEME])
  assert(directoryz.has(scheme), `scheme '${scheme}' is missing config`)

interface PhotoPath {
  path: string
  scheme: string
  directory: string
}
const isRefused = (photoUri: string) => photoUri.includes('..')
/** Nothing for an outside address, e.g. of the web. */
function parse(photoUri: string): PhotoPath | undefined {
  assert(!isRefused(photoUri), `invalid photoUri '${photoUri}'`)
  for (const [scheme, directory] of directoryz)
    if (photoUri.startsWith(`${scheme}:`)) return { path: photoUri.slice(scheme.length + 1), scheme, directory }
  return undefined
}
function parseOrWarn(photoUri: string, operation: string): PhotoPath | undefined {
  const photo = parse(photoUri)
  if (!photo) log.warn(`${operation} for invalid/legacy photoUri '${photoUri}'`)
  return photo
}

/** The address to draw or upload. */
export function resolvePhotoUri(photoUri: string): string {
  const photo = parse(photoUri)
  if (!photo) return photoUri
  const { directorySeparator: separator } = platform.files
  return photo.directory + (photo.directory.endsWith(separator) ? '' : separator) + photo.path
}

/** For a view: nothing for an address that is refused, so that it hides the picture and not the screen. */
export const toShownUri = (photoUri: string): string | undefined =>
  isRefused(photoUri) ? undefined : resolvePhotoUri(photoUri)

export const toPath = (photoUri: string): string => parse(photoUri)?.path ?? photoUri

export interface CopyOptions {
  photoLibrary?: boolean
  pathPrefix?: string | null
}
export const copyToTrackPhoto = (srcPhotoUri: string, opts?: CopyOptions) =>
  copyToScheme(srcPhotoUri, TRACK_SCHEME, opts)
export const copyToAvatarPhoto = (srcPhotoUri: string, opts?: CopyOptions) =>
  copyToScheme(srcPhotoUri, AVATAR_SCHEME, opts)

/** An empty text means that there is no photo. Only a full device fails, since the user can do something about it. */
async function copyToScheme(
  srcPhotoUri: string,
  scheme: string,
  opts: CopyOptions = {},
): Promise<{ photoUri: string }> {
  try {
    const { path } = await platform.files.copyPhoto(srcPhotoUri, scheme, Boolean(opts.photoLibrary), opts.pathPrefix)
    const photoUri = `${scheme}:${path}`
    log.debug('copyPhoto', srcPhotoUri, scheme, opts, path, photoUri)
    return { photoUri }
  } catch (error) {
    if (codeOf(error) === 'KuviFile/diskFull') throw error
    log.error('_copyPhotoToScheme', error)
    return { photoUri: '' }
  }
}

export async function existsPhoto(photoUri: string): Promise<boolean> {
  const photo = parseOrWarn(photoUri, 'existsPhoto skipped')
  return photo ? (await platform.files.existsPhoto(photo.path, photo.scheme)).exists : false
}

export async function deletePhoto(photoUri: string): Promise<void> {
  const photo = parseOrWarn(photoUri, 'deletePhoto skipped')
  if (photo) await platform.files.deletePhoto(photo.path, photo.scheme)
}

/** Without the encrypted twin of one whose upload was cut off. */
export async function listTrackPhotosOfFamily(familyKey: string): Promise<string[]> {
  const paths = await platform.files.listPhotos(familyKey, TRACK_SCHEME)
  return paths.filter((path) => !path.endsWith('.enc')).map((path) => `${TRACK_SCHEME}:${path}`)
}

export const deleteAllTrackPhotosForFamily = (familyKey: string): Promise<void> =>
  platform.files.deleteAllPhotos(familyKey, TRACK_SCHEME)

/** Also one that was picked and never saved, since the app ended in between. */
export const deleteAllAvatarPhotos = (): Promise<void> => platform.files.deleteAllPhotos(null, AVATAR_SCHEME)

export async function sharePhoto(photoUri: string): Promise<ShareResult | false> {
  const photo = parseOrWarn(photoUri, 'sharePhoto skipped')
  return photo ? shareSheet(log, () => platform.files.sharePhoto(photo.path, photo.scheme)) : false
}

export const createCryptSecretKey = async (): Promise<string> =>
  (await platform.files.createCryptSecretKey()).cryptSecretKey

/** The photo's encrypted twin, which is what leaves the device. */
export function encryptedPhotoUri(photoUri: string): string {
  const photo = parseOrWarn(photoUri, 'encryptedPhotoUri failed')
  assert(photo, 'file/invalid-scheme', 'invalid scheme')
  return `${photo.scheme}:${photo.path}.enc`
}

export async function encryptPhoto(photoUri: string, key: string): Promise<{ encryptedPhotoUri: string }> {
  const twinUri = encryptedPhotoUri(photoUri)
  const { path, scheme } = parse(photoUri) as PhotoPath
  await platform.files.encryptPhoto(path, `${path}.enc`, scheme, key)
  return { encryptedPhotoUri: twinUri }
}

export async function decryptPhoto(twinUri: string, key: string): Promise<{ photoUri: string }> {
  const photo = parseOrWarn(twinUri, 'decryptPhoto failed')
  assert(photo, 'file/invalid-scheme', 'invalid scheme')
  if (!photo.path.endsWith('.enc')) log.warn(`decryptPhoto failed for photoUri '${twinUri}'`)
  assert(photo.path.endsWith('.enc'), 'file/invalid-file-ext', 'invalid file ext')
  const plainPath = photo.path.slice(0, -'.enc'.length)
  await platform.files.decryptPhoto(photo.path, plainPath, photo.scheme, key)
  return { photoUri: `${photo.scheme}:${plainPath}` }
}
