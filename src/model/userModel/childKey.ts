/** Which profile the screens show. Baby and postpartum tabs share one choice; the pregnancy tabs keep their own. */
import type { ChildTypeKey } from '~/commons/types'
import { LocalStorageModel } from '~/model/util'
import type { ModelEmitter } from '~/model/util/observable'
import { safeKey } from '~/util/dbKey'
import type { LocalConfig } from './localConfigz'

export class ChildKeyModel extends LocalStorageModel<string> {
  /** Undefined until it was read. */
  private inMemory: string | null | undefined

  constructor(userKey: string, kind?: string) {
    super(`${safeKey(userKey)}.childKey${kind ? `.${kind}` : ''}`)
  }

  /** The choice as of now, without waiting. */
  getInMemoryChildKey(): string | null {
    return this.inMemory ?? null
  }

  override async get(): Promise<string | null> {
    const childKey = await super.get()
    // a choice made while the entry was read is the newer one
    if (this.inMemory === undefined) this.inMemory = childKey
    return childKey
  }

  override set(childKey: string | null): Promise<void> {
    this.inMemory = childKey
    return super.set(childKey)
  }

  override clear(): Promise<void> {
    this.inMemory = null
    return super.clear()
  }
}

interface Owner {
  childKey(): ChildKeyModel
  pregnancyChildKey(): ChildKeyModel
  childz(): ModelEmitter<readonly { readonly key: string; readonly childTypeKey?: ChildTypeKey }[]>
  localConfig(): ModelEmitter<LocalConfig>
}

export class ChildKeyModelByScreenManager {
  private readonly userModel: Owner
  private isPregnancy = false
  private off: (() => void) | undefined

  constructor(userModel: Owner) {
    this.userModel = userModel
  }

  /** Reads the stored choices, so that they are in memory before the first screen asks. */
  async open(): Promise<void> {
    const { userModel } = this
    this.off ??= userModel.localConfig().onValue(({ childTypeKey }) => {
      this.isPregnancy = childTypeKey === 'PREGNANCY'
    })
    await Promise.all([userModel.childKey().get(), userModel.pregnancyChildKey().get(), userModel.localConfig().get()])
  }

  /** Of the tabs that are shown, or of those for a kind of profile. */
  getChildKeyModel(childTypeKey?: ChildTypeKey): ChildKeyModel {
    const isPregnancy = childTypeKey ? childTypeKey === 'PREGNANCY' : this.isPregnancy
    return isPregnancy ? this.userModel.pregnancyChildKey() : this.userModel.childKey()
  }

  /** Remembered for the tabs that show such a profile, whichever are open. */
  async setChildKey(childKey: string, _opts?: { source?: string }): Promise<void> {
    const child = this.userModel
      .childz()
      .getVal()
      ?.find(({ key }) => key === childKey)
    await this.getChildKeyModel(child?.childTypeKey).set(childKey)
  }

  async close(clear?: boolean): Promise<void> {
    this.off?.()
    this.off = undefined
    this.isPregnancy = false
    await this.userModel.childKey().close(clear)
    await this.userModel.pregnancyChildKey().close(clear)
  }
}
