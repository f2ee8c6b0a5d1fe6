/** For tests of photos: Anna's family, which Ben has joined, with the real back end and a disk of its own for each phone. */
import { rmSync } from 'node:fs'
import { vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import type { Connection } from '~/model/sqlite/Sqlite'
import { callAction, createFamily, type FamilyPhone } from '~/model/testKit'
import { type Device, startBackEnd } from '~/platform/firebase/testKit'
import type { CryptConfigSource, PhotoStorageHelper } from '.'

export const F = 'family1'
export const PICTURE = new Uint8Array([1, 2, 3])
export const PHOTO_KEY = { photoV1: 'A'.repeat(43) }

/** `reach` gives the address at which the phones find the back end. */
export async function openCouple(dataDir: string, reach = async (url: string) => url) {
  const backEnd = await startBackEnd({ dataDir })
  const network = { url: await reach(backEnd.url) }
  const [a, b] = [await backEnd.join('anna', undefined, network), await backEnd.join('ben', undefined, network)]
  await createFamily(a)
  await callAction(a, '/familyInvite/create', { email: 'ben@example.org', familyKey: F, name: 'Ben' })
  await callAction(b, '/familyInvite/join', { familyKey: F, multiFamily: true })
  const [anna, ben] = [new PhotoPhone(a, await loadApp()), new PhotoPhone(b, await loadApp())]
  await anna.open()
  await ben.open()
  return {
    anna,
    ben,
    backEnd,
    async end() {
      for (const phone of [anna, ben]) await phone.close()
      await backEnd.end()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

/** An app's modules keep to one phone, so each phone loads its own. */
async function loadApp() {
  vi.resetModules()
  const { installPlatform } = await import('~/platform')
  const phone = (await import('~/platform/memory')).memoryPlatform()
  installPlatform(phone)
  return {
    phone,
    ...(await import('~/model/testKit')),
    ...(await import('~/native/photoFile')),
    ...(await import('../photoModel')),
    ...(await import('.')),
  }
}

export class PhotoPhone {
  records!: FamilyPhone
  photos!: PhotoStorageHelper
  /** What the phone hears of the family's key for photos. */
  hearKey!: (key: typeof PHOTO_KEY | null) => void

  constructor(
    readonly device: Device,
    readonly app: Awaited<ReturnType<typeof loadApp>>,
  ) {}

  async open(conn?: Connection): Promise<void> {
    const { FamilyPhone, openDatabase, PhotoStorageHelper } = this.app
    this.records = new FamilyPhone(this.device, conn ?? (await openDatabase()), { familyKey: F, childKey: 'child1' })
    const keySource: CryptConfigSource = {
      onValue: (listener) => {
        this.hearKey = listener
        listener(PHOTO_KEY)
      },
      offValue: () => undefined,
    }
    this.photos = new PhotoStorageHelper(this.records.dao, keySource, F, 'u', { storage: this.device.storage })
    await this.records.dao.open()
    await this.photos.open()
  }

  async close(clear?: boolean): Promise<void> {
    await this.photos.close(clear)
    await this.records.dao.close(clear)
  }

  /** The app ends and starts again. */
  async restart(): Promise<void> {
    await this.close()
    await this.open(this.records.dao.conn)
  }

  async pick(): Promise<string> {
    this.app.phone.photos.files.set('picked', PICTURE)
    return (await this.app.copyToTrackPhoto('picked', { pathPrefix: F })).photoUri
  }

  /** As an editor holds it. */
  photo(uri: string) {
    return new this.app.PhotoModel(this.photos, uri, F, 'u')
  }

  save(trackKey: string, fields: object): Promise<void> {
    const diaper = { trackTypeKey: 'DIAPER', beginDt: new Date('2026-03-01T10:00Z'), diaperTypePee: true }
    return this.records.save(trackKey, { ...diaper, ...fields } as TrackForm)
  }

  /** The picture on this phone's disk. */
  file(uri: string): Uint8Array | undefined {
    return this.app.phone.photos.files.get(this.app.resolvePhotoUri(uri))
  }

  /** All of the family's files. */
  filez(): string[] {
    return [...this.app.phone.photos.files.keys()].filter((address) => address.includes(F))
  }
}
