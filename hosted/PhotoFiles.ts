import { messageOf } from '../server/log'
import { type Photo, photoOf } from '../server/photo/photo'
import type { PhotoStore } from '../server/photo/route'
import type { Commits } from './commits'
import { nameOf, PhotoUse } from './photoUse'
import type { Queue } from './queue'
import type { Services } from './services'

/** Files of a family whose descriptions lie in memory together. */
const AT_ONCE = 1000

type File = ReturnType<ReturnType<Services['bucket']>['file']>

/** The families' encrypted photos in the file storage. Its own access rules can't look into the database, so all goes through here. */
export class PhotoFiles implements PhotoStore {
  constructor(
    private readonly commits: Commits,
    private readonly queue: Queue,
  ) {}

  async isShown({ familyKey, name }: Photo): Promise<boolean> {
    // a record that a device was told is saved may still wait to be taken in
    await this.queue.takeIn(familyKey)
    return this.use((use) => use.isShown(familyKey, name))
  }

  hasEnded({ familyKey, name }: Photo): Promise<boolean> {
    return this.use((use) => use.hasEnded(familyKey, name))
  }

  async find(photo: Photo): Promise<{ size: number; changedDt: number } | undefined> {
    const file = this.file(photo)
    const [exists] = await file.exists()
    return exists
      ? { size: Number(file.metadata.size), changedDt: Date.parse(String(file.metadata.updated)) }
      : undefined
  }

  async read(photo: Photo): Promise<Buffer> {
    const [content] = await this.file(photo).download()
    return content
  }

  async write(photo: Photo, content: Buffer): Promise<void> {
    await this.use((use) => use.startAnew(photo.familyKey, photo.name))
    await this.file(photo).save(content, { resumable: false, contentType: 'application/octet-stream' })
  }

  async remove(photo: Photo): Promise<void> {
    await this.file(photo).delete({ ignoreNotFound: true })
  }

  /** Removes what no record has shown for too long. */
  async sweep(): Promise<void> {
    let familyKey = ''
    let files = new Map<string, File>()
    // the storage lists them by name, so family after family
    for await (const file of this.bucket.getFilesStream({ prefix: 'photo/' }) as AsyncIterable<File>) {
      const photo = photoOf(file.name)
      if (!photo) continue
      if (photo.familyKey !== familyKey || files.size === AT_ONCE) {
        await this.sweepFamily(familyKey, files)
        familyKey = photo.familyKey
        files = new Map()
      }
      files.set(photo.name, file)
    }
    await this.sweepFamily(familyKey, files)
  }

  private async sweepFamily(familyKey: string, files: ReadonlyMap<string, File>): Promise<void> {
    if (!files.size) return
    const outdated = await this.use((use) => use.outdated(familyKey, [...files.keys()])).catch((error: unknown) => {
      // those of the other families go all the same
      this.commits.services.log('photos not looked through', { familyKey, message: messageOf(error) })
      return []
    })
    for (const name of outdated) {
      const file = files.get(name)
      // one that was sent again meanwhile is another version, and stays
      await file?.delete({ ifGenerationMatch: file.metadata.generation }).catch((error: { code?: number }) => {
        if (error.code !== 404 && error.code !== 412) throw error
      })
    }
  }

  private use<T>(work: (use: PhotoUse) => T): Promise<T> {
    return this.commits.run((_, snapshot) => work(new PhotoUse(snapshot)))
  }

  private get bucket() {
    return this.commits.services.bucket()
  }

  private file(photo: Photo): File {
    return this.bucket.file(nameOf(photo))
  }
}
