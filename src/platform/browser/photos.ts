import { isDiskFull } from '~/util/toError'
import type { ImagePickerOptions, ImagePickerResult, ShareResult } from '../device'
import type { Outside } from '../shared/outside'
import { createPhotoFiles, type FileStore, type SharedFile } from '../shared/photoFiles'
import { shareByBrowser } from './host'
import { element } from './page'
import { PHOTO_CACHE, PHOTO_PATH } from './photoAddress'

/** Photo files lie in the cache from which the service worker answers their addresses, so a view can draw them like any picture. */
export const browserPhotos = (device: string, outside: Outside) =>
  createPhotoFiles({
    rootUri: `${location.origin}${PHOTO_PATH}${device}`,
    store: 'caches' in globalThis ? cacheStore : memoryStore(),
    fetchSource,
    share,
    imageSize,
    pick: async (source, options) => {
      const permission = outside.state.get().permissions[source === 'camera' ? 'camera' : 'photos']
      return permission === 'refused' ? { errorCode: 'permission' } : pick(source, options)
    },
  })

const cacheStore: FileStore = {
  async read(address) {
    const found = await (await caches.open(PHOTO_CACHE)).match(address)
    return found && new Uint8Array(await found.arrayBuffer())
  },
  has: async (address) => (await (await caches.open(PHOTO_CACHE)).match(address)) !== undefined,
  async write(address, data) {
    const type = address.endsWith('.enc') ? 'application/octet-stream' : 'image/jpeg'
    try {
      await (await caches.open(PHOTO_CACHE)).put(
        address,
        new Response(data.slice(), { headers: { 'content-type': type } }),
      )
    } catch (error) {
      if (!isDiskFull(error)) throw error
      throw Object.assign(new Error('No space left on device'), { code: 'KuviFile/diskFull' })
    }
  },
  delete: async (address) => void (await (await caches.open(PHOTO_CACHE)).delete(address)),
  async list(prefix) {
    const start = new URL(prefix).href
    const requests = await (await caches.open(PHOTO_CACHE)).keys()
    return requests.map(({ url }) => url).filter((url) => url.startsWith(start))
  },
}

/** On a page without https there is neither a cache nor a service worker. */
function memoryStore(): FileStore {
  const files = new Map<string, Uint8Array>()
  return {
    read: async (address) => files.get(address),
    has: async (address) => files.has(address),
    write: async (address, data) => void files.set(address, data),
    delete: async (address) => void files.delete(address),
    list: async (prefix) => [...files.keys()].filter((address) => address.startsWith(prefix)),
  }
}

/** Addresses of picked pictures, each of which holds its picture in memory until it has been copied. */
const picked = new Set<string>()

async function fetchSource(uri: string): Promise<Uint8Array> {
  const answer = await fetch(uri).finally(() => picked.delete(uri) && URL.revokeObjectURL(uri))
  if (!answer.ok) throw new Error(`can't read the picture (${answer.status})`)
  return new Uint8Array(await answer.arrayBuffer())
}

async function share({ name, type, data }: SharedFile): Promise<ShareResult> {
  const file = new File([data.slice()], name, { type })
  if (navigator.canShare?.({ files: [file] })) {
    const complete = await shareByBrowser({ files: [file] })
    if (complete !== undefined) return { activityType: complete ? 'share' : null, complete }
  }
  const address = URL.createObjectURL(file)
  element('a', { href: address, download: name }).click()
  // the download reads the address a moment later
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
  return { activityType: 'download', complete: true }
}

async function imageSize(uri: string): Promise<{ width: number; height: number }> {
  // not through the service worker, which on a first visit may not answer yet
  const kept = await globalThis.caches?.match(uri, { cacheName: PHOTO_CACHE })
  const image = new Image()
  image.src = kept ? URL.createObjectURL(await kept.blob()) : uri
  // not `decode`, which unpacks all pixels, and refuses a sound picture when there is no room for them
  await new Promise((resolve, reject) => {
    image.onload = resolve
    image.onerror = () => reject(new Error('not a picture'))
  }).finally(() => kept && URL.revokeObjectURL(image.src))
  return { width: image.naturalWidth, height: image.naturalHeight }
}

async function pick(source: 'library' | 'camera', options: ImagePickerOptions): Promise<ImagePickerResult> {
  const file = await chooseFile(source)
  if (!file) return { cancelled: true }
  options.onChosen?.()
  try {
    return { picture: await shrink(file, options) }
  } catch {
    return { errorCode: 'others', errorMessage: 'This picture can’t be read. Try another one.' }
  }
}

const chooseFile = (source: 'library' | 'camera') =>
  new Promise<File | undefined>((resolve) => {
    const input = element('input', { type: 'file', accept: 'image/*', hidden: true })
    if (source === 'camera') input.setAttribute('capture', 'environment')
    const finish = () => {
      input.remove()
      resolve(input.files?.[0])
    }
    input.onchange = finish
    input.oncancel = finish
    // some browsers drop the answer of a field that isn't part of the page
    document.body.append(input)
    input.click()
  })

/** Turned upright, no larger than asked for, and as JPEG, which every caregiver's phone can show. */
async function shrink(file: File, { maxWidth = 2560, maxHeight = 2560, quality = 0.8 }: ImagePickerOptions) {
  const bitmap = await createImageBitmap(file, { imageOrientation: 'from-image' })
  const scale = Math.min(1, maxWidth / bitmap.width, maxHeight / bitmap.height)
  const width = Math.max(1, Math.round(bitmap.width * scale))
  const height = Math.max(1, Math.round(bitmap.height * scale))
  const canvas = element('canvas', { width, height })
  const context = canvas.getContext('2d')
  if (!context) throw new Error('no canvas')
  // what is transparent would turn black
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  context.drawImage(bitmap, 0, 0, width, height)
  bitmap.close()
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality))
  if (!blob) throw new Error('no picture')
  const uri = URL.createObjectURL(blob)
  picked.add(uri)
  return { uri, width, height, type: blob.type, fileSize: blob.size }
}
