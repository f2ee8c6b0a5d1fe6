import { named } from '~/client/log'
import type { TrackStore } from '~/model/util/observable'
import { existsPhoto } from '~/native/photoFile'
import { wait } from '~/util/async'
import { SECOND } from '~/util/date'
import { isPassing, type PhotoCopies } from './PhotoCopies'
import { isFamilyPhoto, type PhotoStatus, type PhotoStep } from './stmtz'

const log = named('model/familyModel/photoStorage')

/** How long an editor waits for an upload: "Save" is refused meanwhile. The photo is safe on this device long before. */
const PATIENCE = SECOND

/** What becomes of a photo: its next status, "gone", or "later" where the same step has to be tried again. */
export type Outcome = PhotoStatus | 'gone' | 'later'

export interface Surroundings {
  readonly familyKey: string
  readonly copies: PhotoCopies
  /** The records, and the list of their photos. */
  readonly store: Pick<TrackStore, 'q'>
  /** Hears what others have changed, if there is a network. */
  sync(): Promise<unknown>
  /** In an open view or editor. */
  isWatched(uri: string): boolean
}

/**
 * What one step does to a photo, and so where each status leads (`photoSteps` says what each one means):
 *
 *     upload → done, or soon uploadLater → done
 *     download → done
 *     check → checking → done, or uploadLater, or delete
 *     delete, deleteAll → gone, or check where a record shows it after all
 *
 * The list of photos may be wrong about what lies on this device: without a file, an upload or a check becomes a download, and with one,
 * a download becomes a check.
 */
export class PhotoSteps {
  constructor(private readonly around: Surroundings) {}

  async take(step: PhotoStep, uri: string): Promise<Outcome> {
    if (!isFamilyPhoto(uri, this.around.familyKey)) return 'gone'
    try {
      return await this.stepz[step](uri)
    } catch (error) {
      // without a network, the photo in a form is as good as sent: it shows, and it goes out later
      const later = step === 'upload' ? 'uploadLater' : 'later'
      if (this.around.copies.isClosed || isPassing(error)) return later
      log.error(`${step} '${uri}'`, error)
      // the form can still say so. Of a photo whose form was told that it is saved, nothing is given up
      return step === 'upload' || step === 'download' ? 'error' : later
    }
  }

  private readonly stepz: { readonly [step in PhotoStep]: (uri: string) => Promise<Outcome> } = {
    upload: (uri) => Promise.race([this.send(uri), wait(PATIENCE).then(() => 'uploadLater' as const)]),
    uploadLater: (uri) => this.send(uri),
    check: async () => 'checking',
    checking: (uri) => this.check(uri),
    download: (uri) => this.fetch(uri),
    // an open editor may save the record again, and this may be the last copy
    delete: async (uri) => (this.around.isWatched(uri) ? 'later' : this.remove(uri)),
    deleteAll: async (uri) => {
      // what was deleted offline may have been changed by others since, and then lives on
      if (await this.wasSaved(uri)) await this.around.sync()
      return this.remove(uri)
    },
  }

  private async send(uri: string): Promise<Outcome> {
    // a record made here may show a photo that another device took
    if (!(await existsPhoto(uri))) return 'download'
    await this.around.copies.send(uri)
    return 'done'
  }

  private async fetch(uri: string): Promise<Outcome> {
    // taken here, perhaps, and never sent: the list that would know may have been lost
    if (await existsPhoto(uri)) return 'check'
    await this.around.copies.fetch(uri)
    return 'done'
  }

  /**
   * Asks whether the back end has the file, once it has told of a record that shows it: a caregiver whose change has lost may have
   * removed it just before. From then on nobody can.
   */
  private async check(uri: string): Promise<Outcome> {
    if (!(await existsPhoto(uri))) return 'download'
    const hosted = await this.around.copies.look(uri)
    if (hosted === 'there') return 'done'
    const isWanted = hosted === 'missing' || this.around.isWatched(uri) || (await this.trackOf(uri))
    return isWanted ? 'uploadLater' : 'delete'
  }

  private async remove(uri: string): Promise<Outcome> {
    const { copies, familyKey, store } = this.around
    const trackKey = await this.trackOf(uri)
    if (trackKey) {
      await store.q`update trackPhotoz set trackKey = ${trackKey} where familyKey = ${familyKey} and uri = ${uri}`
      return 'check'
    }
    if (await this.wasSaved(uri)) {
      // somebody's later change may bring the entry back: the back end keeps the photo for a while, then removes it by itself.
      // If it isn't there, this may be the last copy. So we ask to remove it all the same: that is refused while a record there shows it
      if ((await copies.look(uri)) !== 'there') await copies.removeHosted(uri)
      await copies.removeHere(uri)
    } else {
      // also without a network
      await copies.removeHere(uri)
      await copies.removeHosted(uri)
    }
    return 'gone'
  }

  /** With a record, and so perhaps seen by others. */
  private async wasSaved(uri: string): Promise<boolean> {
    const { familyKey, store } = this.around
    const { rows } = await store.q`select 1 from trackPhotoz
      where familyKey = ${familyKey} and uri = ${uri} and trackKey is not null`
    return rows.length > 0
  }

  /** The record that shows the photo. The first condition spares most records the reading of their JSON. */
  async trackOf(uri: string): Promise<string | undefined> {
    const { familyKey, store } = this.around
    const { rows } = await store.q<{ key: string }>`select key from trackz
      where familyKey = ${familyKey} and instr(json, ${uri}) and json_extract(json, '$.photo.uri') = ${uri} limit 1`
    return rows[0]?.key
  }
}
