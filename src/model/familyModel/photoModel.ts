/** The state of one photo, and the family's key for all of them. */
import { named } from '~/client/log'
import { Model, ModelEmitter } from '~/model/util/observable'
import { createCryptSecretKey, resolvePhotoUri } from '~/native/photoFile'
import { type Database, platform } from '~/platform'
import { safeKey } from '~/util/dbKey'
import { isObject } from '~/util/value'
import type { CryptConfigSource, PhotoState, PhotoStorageHelper } from './photoStorage'

const log = named('model/familyModel/photoModel')

export interface PhotoInfo extends PhotoState {
  uri: string
  /** "done": ready to show; "error"; "invalid": not a picture; anything else: not ready. */
  status: string
  wh?: { width: number; height: number }
}

/** Null until the photo storage knows the photo. */
export class PhotoModel extends ModelEmitter<PhotoInfo | null> {
  readonly uri: string
  private readonly photoStorage: Pick<
    PhotoStorageHelper,
    'get' | 'on' | 'off' | 'beginUpload' | 'beginDelete' | 'beginDeleteIfUnattached'
  >
  private reported = false
  /** A photo never changes under its name. */
  private wh: PhotoInfo['wh']

  constructor(photoStorage: PhotoModel['photoStorage'], uri: string, familyKey: string, userKey: string) {
    super()
    safeKey(familyKey, userKey)
    this.photoStorage = photoStorage
    this.uri = uri
    this.value = null
  }

  beginDelete(): void {
    log.debug('beginDelete', this.uri)
    this.photoStorage.beginDelete(this.uri)
  }

  beginDeleteIfUnattached(): void {
    log.debug('beginDeleteIfUnattached', this.uri)
    this.photoStorage.beginDeleteIfUnattached(this.uri)
  }

  beginUpload(): void {
    log.debug('beginUpload', this.uri)
    this.photoStorage.beginUpload(this.uri)
  }

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    this.reported = false
    this.photoStorage.on(this.uri, this.handleState)
    this.photoStorage.get(this.uri).then(
      // a report that came in the meantime is newer than this answer
      (state) => state && !this.reported && this.handleState(state),
      (error) => this.fail(error),
    )
  }

  protected override lastListenerRemoved(): void {
    this.photoStorage.off(this.uri, this.handleState)
    super.lastListenerRemoved()
  }

  protected override emitInitialValueAsync(listener: (value: PhotoInfo | null) => void, context?: unknown): void {
    log.debug('emitInitialValue', this.value)
    super.emitInitialValueAsync(listener, context)
  }

  /** One after the other: a picture that takes long to measure must not replace what was reported after it. */
  private readonly handleState = (state: PhotoState): void => {
    log.debug('update', this.uri)
    this.reported = true
    this.enqueueEmitValue(() => this.measure({ ...state, uri: this.uri }))
  }

  private async measure(info: PhotoInfo): Promise<PhotoInfo> {
    if (info.status !== 'done') return info
    try {
      this.wh ??= await platform.files.imageSize(resolvePhotoUri(this.uri))
      return { ...info, wh: this.wh }
    } catch (error) {
      log.error(`invalid image '${this.uri}' ${error}`)
      return { ...info, status: 'invalid' }
    }
  }
}

export interface FamilyCryptConfig {
  photoV1?: string
}

/** The key that the family's photos are encrypted with. The first device to find none makes it. */
export class FamilyCryptConfigModel extends Model<FamilyCryptConfig | null> {
  static async createCryptConfig(): Promise<{ photoV1: string }> {
    return { photoV1: await createCryptSecretKey() }
  }

  /** Stands in where photos are neither sent nor fetched. */
  static readonly Noop: CryptConfigSource = { onValue: () => undefined, offValue: () => undefined }

  constructor(database: Database, familyKey: string) {
    super(database.ref(`familyz/${safeKey(familyKey)}/cryptConfig`))
    this.dbQuery.keepSynced(true)
  }

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    this.onValue(this.handleCreateCryptConfig)
  }

  private readonly handleCreateCryptConfig = (value: FamilyCryptConfig | null): void => {
    this.offValue(this.handleCreateCryptConfig)
    if (!value?.photoV1) this.create().catch((error) => this.logError(error, '_handleCreateCryptConfig'))
  }

  /** Another device may do the same at this moment. Two keys would leave some photos unreadable, so the first one stays. */
  private async create(): Promise<void> {
    const created = await FamilyCryptConfigModel.createCryptConfig()
    await this.dbQuery.ref.transaction((current) => {
      const config = isObject(current) ? current : {}
      return config.photoV1 ? undefined : { ...config, ...created }
    }, false)
  }
}
