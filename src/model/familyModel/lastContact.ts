import { named } from '~/client/log'
import * as appState from '~/model/util/appState'
import type { BaseDao } from '~/model/util/dao/BaseDao'
import { LocalStorageMapModel } from '~/model/util/localStorage'
import { ModelEmitter } from '~/model/util/observable'
import { now } from '~/util/clock'
import { MINUTE, SECOND } from '~/util/date'

const log = named('model/familyModel/lastContact')

/** A shorter gap is one that nobody needs to know of, such as each start of the app. */
const PATIENCE = 10 * SECOND

/** Since when this device may lack what other caregivers have recorded; null while it is in contact with them. */
export class LastContactModel extends ModelEmitter<Date | null> {
  protected override value: Date | null | undefined = null
  private readonly familyKey: string
  private readonly stored: LocalStorageMapModel<Record<string, number>>
  private isInContact = false
  private timer: ReturnType<typeof setTimeout> | undefined
  private offContact: (() => void) | undefined

  constructor(familyKey: string, userKey: string) {
    super()
    this.familyKey = familyKey
    this.stored = new LocalStorageMapModel(`${userKey}.lastContact`)
  }

  open(dao: Pick<BaseDao<unknown>, 'onContact'>): void {
    this.offContact = dao.onContact(this.handleContact)
    appState.on('change', this.handleAppState)
  }

  override async close(clear?: boolean): Promise<void> {
    this.offContact?.()
    appState.off('change', this.handleAppState)
    clearTimeout(this.timer)
    if (clear) await this.stored.setItem(this.familyKey, null)
  }

  private readonly handleContact = (isInContact: boolean): void => {
    // what is lost was there until now
    if (isInContact || this.isInContact) this.note()
    // each sync that fails says so again, and would begin the wait anew
    else return
    this.isInContact = isInContact
    if (isInContact && this.value) this.emit('value', null)
    this.wait()
  }

  /** While the app was in the background, nothing could come, and what was missed is only being fetched. */
  private readonly handleAppState = (): void => this.wait()

  private wait(): void {
    clearTimeout(this.timer)
    if (appState.getAppState() === 'background') return
    this.timer = this.isInContact
      ? // an app that is killed has no time to say until when
        setTimeout(() => this.handleContact(true), MINUTE)
      : setTimeout(() => this.enqueueEmitValue(() => this.read()), PATIENCE)
  }

  private async read(): Promise<Date | null> {
    const dts = await this.stored.getItem(this.familyKey)
    return dts && !this.isInContact ? new Date(dts) : null
  }

  private note(): void {
    this.stored.setItem(this.familyKey, now().getTime()).catch((error) => log.warn('not noted', error))
  }
}
