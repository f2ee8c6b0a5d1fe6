/*
 * Builds the photo operations from the few abilities that a device passes in. Callers name a photo
 * by a relative path and a scheme, and address checks both before it makes the text that the store
 * knows. The store has no notion of directories, so a family's photos are listed and deleted by
 * the start of their addresses. Encrypting and decrypting read one stored photo as a whole and
 * write the result under a second path.
 */
import { createId, urlDecodeFallback } from '~/util/text'
import type { ImagePickerOptions, ImagePickerResult, PhotoFiles, ShareResult } from '../device'
import { createPhotoKey, decryptBytes, encryptBytes } from './photoCrypt'

/** Files by their full address. */
export interface FileStore {
  /**
   * Undefined stands for a file that isn't there; readPhoto turns that into an error with code
   * "KuviFile/notFound".
   */
  read(address: string): Promise<Uint8Array | undefined>
  has(address: string): Promise<boolean>
  /** Fails with code "KuviFile/diskFull" when nothing more fits. */
  write(address: string, data: Uint8Array): Promise<void>
  delete(address: string): Promise<void>
  /** All addresses that start with the given text. */
  list(prefix: string): Promise<string[]>
}

export interface SharedFile {
  name: string
  type: string
  data: Uint8Array
}

export interface PhotoDevice {
  store: FileStore
  /** Without a slash at the end. */
  rootUri: string
  /** The bytes behind an address that a picker or a capture gave. */
  fetchSource(uri: string): Promise<Uint8Array>
  share(file: SharedFile): Promise<ShareResult>
  imageSize(uri: string): Promise<{ width: number; height: number }>
  pick(source: 'library' | 'camera', options: ImagePickerOptions): Promise<ImagePickerResult>
}

const SCHEMES = ['kuvi.photo.avatar', 'kuvi.photo.track']

export function createPhotoFiles({ store, rootUri, fetchSource, share, imageSize, pick }: PhotoDevice): PhotoFiles {
  const schemes = SCHEMES.map((scheme) => ({ scheme, directoryUri: `${rootUri}/${scheme}` }))

  const directoryOf = (scheme: string): string => {
    const directory = schemes.find((entry) => entry.scheme === scheme)?.directoryUri
    if (!directory)
      throw Object.assign(new Error(`unknown photo scheme '${scheme}'`), { code: 'KuviFile/invalidScheme' })
    return directory
  }
  // Every path from a caller passes through here before it reaches the store. With the root "r",
  // "family1/a.jpg" in "kuvi.photo.track" becomes "r/kuvi.photo.track/family1/a.jpg".
  const address = (path: string, scheme: string): string => {
    const directory = directoryOf(scheme)
    if (!isInside(path))
      throw Object.assign(new Error(`invalid photo path '${path}'`), { code: 'KuviFile/invalidPath' })
    return `${directory}/${path}`
  }
  const readPhoto = async (path: string, scheme: string): Promise<Uint8Array> => {
    const data = await store.read(address(path, scheme))
    if (!data) throw Object.assign(new Error(`no photo '${path}'`), { code: 'KuviFile/notFound' })
    return data
  }

  return {
    schemes,
    directorySeparator: '/',
    async copyPhoto(srcUri, scheme, _photoLibrary, pathPrefix) {
      const name = `${createId(Date.now())}.jpg`
      const path = pathPrefix ? `${pathPrefix}/${name}` : name
      // Comes before the fetch, so a bad prefix or scheme fails before any bytes are read or
      // written.
      const target = address(path, scheme)
      await store.write(target, await fetchSource(srcUri))
      return { path }
    },
    existsPhoto: async (path, scheme) => ({ exists: await store.has(address(path, scheme)) }),
    async listPhotos(familyKey, scheme) {
      // The slash at the end keeps "family1" from also matching the photos of "family10".
      const files = await store.list(`${address(familyKey, scheme)}/`)
      // Photos must lie directly under the family's directory: "r/kuvi.photo.track/family1/a.jpg"
      // becomes "family1/a.jpg", and a level in between would be lost.
      return files.map((file) => `${familyKey}/${file.slice(file.lastIndexOf('/') + 1)}`)
    },
    deletePhoto: async (path, scheme) => store.delete(address(path, scheme)),
    async deleteAllPhotos(familyKey, scheme) {
      // Null empties the whole scheme. An empty text doesn't, because address refuses it.
      const directory = familyKey === null ? directoryOf(scheme) : address(familyKey, scheme)
      // One after the other, so a failure stops here and leaves the remaining files in place.
      for (const file of await store.list(`${directory}/`)) await store.delete(file)
    },
    readPhoto,
    writePhoto: async (path, scheme, data) => store.write(address(path, scheme), data),
    sharePhoto: async (path, scheme) =>
      share({ name: 'Kuvi Baby.jpg', type: 'image/jpeg', data: await readPhoto(path, scheme) }),
    shareScreenshot: async (uri, fileName) =>
      share({ name: fileName, type: 'image/png', data: await fetchSource(uri) }),
    // without the mark in front, spreadsheets guess an old code page and make "Zoë" into "ZoÃ«"
    shareCsvExport: async (csv, fileName) =>
      share({ name: fileName, type: 'text/csv', data: new TextEncoder().encode(`\uFEFF${csv}`) }),
    createCryptSecretKey: async () => ({ cryptSecretKey: createPhotoKey() }),
    async encryptPhoto(plainPath, encPath, scheme, key) {
      const target = address(encPath, scheme)
      await store.write(target, await encryptBytes(await readPhoto(plainPath, scheme), key))
    },
    async decryptPhoto(encPath, plainPath, scheme, key) {
      const target = address(plainPath, scheme)
      // The write comes last: with a wrong key or a damaged photo decryptBytes throws first, and
      // whatever lies at the target stays as it was.
      await store.write(target, await decryptBytes(await readPhoto(encPath, scheme), key))
    },
    imageSize,
    launchImageLibrary: (options) => pick('library', options),
    launchCamera: (options) => pick('camera', options),
  }
}

/** A path names files of its own directory only, also once an address parser has decoded and shortened it. */
function isInside(path: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: an address parser drops them, so "." and a tab and "." would become ".."
  if (/[\\?#\x00-\x1f]/.test(path)) return false
  // Refusing empty segments rules out an empty path, a slash at either end and "a//b". The dots
  // are looked for after decoding, since "%2e%2e" leads upwards just as ".." does.
  return path.split('/').every((segment) => segment !== '' && !['.', '..'].includes(urlDecodeFallback(segment)))
}
