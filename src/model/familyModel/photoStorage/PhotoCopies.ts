import { firebase } from '~/client/firebase'
import {
  decryptPhoto,
  deleteAllTrackPhotosForFamily,
  deletePhoto,
  encryptedPhotoUri,
  encryptPhoto,
  TRACK_SCHEME,
  toPath,
} from '~/native/photoFile'
import { type FileStorage, platform } from '~/platform'
import { assert } from '~/util/assert'
import { createAsyncQueue } from '~/util/async'
import { codeOf } from '~/util/toError'

/**
 * The two copies of each of a family's photos: the picture on this device, and the encrypted one that the back end keeps for the other
 * caregivers. Whatever can't be done throws; `isPassing` tells what is worth another try.
 */
export class PhotoCopies {
  /** The family's, once this device has heard of it. */
  key: string | undefined
  /** Files change one at a time, and never again once closed: a late download must not outlive a log-out. */
  private readonly disk = createAsyncQueue()
  private readonly sendingz = new Map<string, Promise<void>>()
  private closed = false

  constructor(
    private readonly familyKey: string,
    private readonly ownStorage?: FileStorage,
  ) {}

  get isClosed(): boolean {
    return this.closed
  }

  async close(clear?: boolean): Promise<void> {
    this.closed = true
    await this.disk.add(() => (clear ? deleteAllTrackPhotosForFamily(this.familyKey) : undefined))
  }

  /** One upload a photo, however often it is asked for. */
  send(uri: string): Promise<void> {
    const sending = this.sendingz.get(uri) ?? this.sendNow(uri).finally(() => this.sendingz.delete(uri))
    this.sendingz.set(uri, sending)
    return sending
  }

  private async sendNow(uri: string): Promise<void> {
    const key = this.knownKey()
    const data = await this.onDisk(() =>
      withTwin(uri, async (twinUri) => {
        await encryptPhoto(uri, key)
        return platform.files.readPhoto(toPath(twinUri), TRACK_SCHEME)
      }),
    )
    await this.storage.put(hostedName(uri), data)
  }

  async fetch(uri: string): Promise<void> {
    const key = this.knownKey()
    const data = await this.storage.get(hostedName(uri))
    await this.onDisk(() =>
      withTwin(uri, async (twinUri) => {
        await platform.files.writePhoto(toPath(twinUri), TRACK_SCHEME, data)
        await decryptPhoto(twinUri, key)
      }),
    )
  }

  /** Whether the others can fetch it. "ended": the back end has removed it, since no record there had shown it for long. */
  async look(uri: string): Promise<'there' | 'missing' | 'ended'> {
    try {
      return (await this.storage.has(hostedName(uri))) ? 'there' : 'missing'
    } catch (error) {
      if (codeOf(error) === 'storage/object-ended') return 'ended'
      throw error
    }
  }

  removeHere(uri: string): Promise<void> {
    return this.onDisk(() => deletePhoto(uri))
  }

  /** The back end refuses while a record there shows it. */
  async removeHosted(uri: string): Promise<void> {
    // an upload that is still under way would bring it back, and one that fails doesn't
    await this.sendingz.get(uri)?.catch(() => undefined)
    await this.storage.delete(hostedName(uri)).catch((error) => {
      if (!isNotThere(error)) throw error
    })
  }

  private get storage(): FileStorage {
    return this.ownStorage ?? firebase.storage
  }

  private knownKey(): string {
    assert(this.key, 'photo/no-key', 'the key of the family’s photos hasn’t arrived')
    return this.key
  }

  private onDisk<T>(task: () => Promise<T>): Promise<T> {
    return this.disk.add(() => {
      assert(!this.closed, 'the photo storage is closed')
      return task()
    })
  }
}

/** The encrypted copy lies on the device only for as long as it takes. */
async function withTwin<T>(uri: string, task: (twinUri: string) => Promise<T>): Promise<T> {
  const twinUri = encryptedPhotoUri(uri)
  try {
    return await task(twinUri)
  } finally {
    await deletePhoto(twinUri)
  }
}

/** The same name that the back end derives from a record when it erases a profile. */
const hostedName = (uri: string): string => `photo/${toPath(uri)}`

const isNotThere = (error: unknown): boolean =>
  ['storage/object-not-found', 'storage/object-ended'].includes(codeOf(error) ?? '')

const passing = [
  // no network, or a back end in trouble
  'storage/retry-limit-exceeded',
  // the change that gave the photo up is still on its way there, or one that has won on its way here
  'storage/object-in-use',
  'KuviFile/diskFull',
  'photo/no-key',
]
/** A photo may also arrive later than the record that shows it. */
export const isPassing = (error: unknown): boolean => isNotThere(error) || passing.includes(codeOf(error) ?? '')
