/** Services that the user model opens after its families and closes before them. */
import { named } from '~/client/log'
import { asyncMapSeries } from '~/util/async'
import { isAbsent } from '~/util/maybe'
import type { ModelEmitter } from './observable'

const log = named('model/util/subModel')

/** Options become fields; a subclass declares those that it reads: `declare readonly nativeN10n: …`. */
export class SubModel<M extends object = object, O extends object = object> {
  readonly model: M

  constructor(model: M, opts?: O) {
    this.model = model
    // Runs before the field initializers of a subclass, so a field that is given an initial value
    // there would overwrite the option of the same name.
    Object.assign(this, opts)
  }

  async open(): Promise<void> {}
  async close(_clear?: boolean): Promise<void> {}
}

export class SubModelz {
  private readonly subModelz: readonly SubModel[]

  constructor(...subModelz: SubModel[]) {
    this.subModelz = subModelz
  }

  async open(): Promise<void> {
    await asyncMapSeries(this.subModelz, (subModel) => subModel.open())
  }

  /**
   * Hands over the list in the same order as `open`, not reversed.
   */
  async close(clear?: boolean): Promise<void> {
    await asyncMapSeries(this.subModelz, (subModel) => subModel.close(clear))
  }
}

export type MultiSubModelConfig<M, V extends object> = { readonly [K in keyof V]: (model: M) => ModelEmitter<V[K]> }

/** Acts on the values of several models, once all of them have one, and again on every change. */
export abstract class MultiSubModel<M extends object, V extends object, O extends object = object> extends SubModel<
  M,
  O
> {
  private readonly config: MultiSubModelConfig<M, V>
  /**
   * The latest value by name; a name is missing until its model first delivers.
   */
  private readonly valuez = new Map<keyof V, unknown>()
  private offz: (() => void)[] = []

  constructor(model: M, opts: O, config: MultiSubModelConfig<M, V>) {
    super(model, opts)
    this.config = config
  }

  protected abstract update(values: V): void | Promise<void>

  /**
   * Attaches the listeners without waiting for first values, so `update` may run only after this
   * has resolved.
   */
  override async open(): Promise<void> {
    for (const name of this.namez)
      this.offz.push(this.config[name](this.model).onValue((value) => this.handleModelValue(name, value)))
  }

  override async close(_clear?: boolean): Promise<void> {
    for (const off of this.offz.splice(0)) off()
    // Without this, a reopened instance would call `update` with values from before the close,
    // instead of waiting for every model again.
    this.valuez.clear()
  }

  private get namez(): (keyof V)[] {
    return Object.keys(this.config) as (keyof V)[]
  }

  private async handleModelValue(name: keyof V, value: unknown): Promise<void> {
    this.valuez.set(name, value)
    await this.updateAgain()
  }

  /**
   * With models a and b, a = 1 alone does nothing; b = 2 then gives `update({ a: 1, b: 2 })`, and
   * a later a = 3 gives `update({ a: 3, b: 2 })`. A value that turns absent again pauses the
   * updates.
   */
  protected async updateAgain(): Promise<void> {
    if (this.namez.some((each) => isAbsent(this.valuez.get(each)))) return
    // Nobody awaits the promise of a value listener, so a failing `update` has to be caught here
    // or its rejection would go unhandled.
    try {
      await this.update(Object.fromEntries(this.valuez) as V)
    } catch (error) {
      log.error(`${this.constructor.name} update`, error)
    }
  }
}
