/** Services that the user model opens after its families and closes before them. */
import { named } from '~/client/log'
import { asyncMapSeries } from '~/util/async'
import type { ModelEmitter } from './observable'

const log = named('model/util/subModel')

/** Options become fields; a subclass declares those that it reads: `declare readonly nativeN10n: …`. */
export class SubModel<M extends object = object, O extends object = object> {
  readonly model: M

  constructor(model: M, opts?: O) {
    this.model = model
    Object.assign(this, opts)
  }

  async open(): Promise<void> {}
  async close(_clear?: boolean): Promise<void> {}
}

export class SubModelz {
  private readonly _subModelz: readonly SubModel[]

  constructor(...subModelz: SubModel[]) {
    this._subModelz = subModelz
  }

  async open(): Promise<void> {
    await asyncMapSeries(this._subModelz, (subModel) => subModel.open())
  }

  async close(clear?: boolean): Promise<void> {
    await asyncMapSeries(this._subModelz, (subModel) => subModel.close(clear))
  }
}

export type MultiSubModelConfig<M, V extends object> = { readonly [K in keyof V]: (model: M) => ModelEmitter<V[K]> }

/** Acts on the values of several models, once all of them have one, and again on every change. */
export abstract class MultiSubModel<M extends object, V extends object, O extends object = object> extends SubModel<M, O> {
  private readonly _config: MultiSubModelConfig<M, V>
  private readonly _valuez = new Map<keyof V, unknown>()
  private _offz: (() => void)[] = []

  constructor(model: M, opts: O, config: MultiSubModelConfig<M, V>) {
    super(model, opts)
    this._config = config
  }

  protected abstract _update(values: V): void | Promise<void>

  override async open(): Promise<void> {
    for (const name of this._namez) this._offz.push(this._config[name](this.model).onValue((value) => this._handleModelValue(name, value)))
  }

  override async close(_clear?: boolean): Promise<void> {
    for (const off of this._offz.splice(0)) off()
    this._valuez.clear()
  }

  private get _namez(): (keyof V)[] {
    return Object.keys(this._config) as (keyof V)[]
  }

  private async _handleModelValue(name: keyof V, value: unknown): Promise<void> {
    this._valuez.set(name, value)
    if (this._namez.some((each) => this._valuez.get(each) === undefined || this._valuez.get(each) === null)) return
    try {
      await this._update(Object.fromEntries(this._valuez) as V)
    } catch (error) {
      log.error(`${this.constructor.name} update`, error)
    }
  }
}
