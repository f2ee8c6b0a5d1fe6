/** A live map from key to opened model. */
import { assert } from '~/util/assert'
import { compareText } from '~/util/list'
import { type Dict, dict } from '~/util/value'
import { BaseItemzModel, KeyzModel, ModelEmitter, WrapperModel } from './observable'

export interface Closable {
  close(clear?: boolean): Promise<void>
}

class ModelzKeyzModel extends KeyzModel {}

/** Opens its model once, when first listened to, and keeps it. */
abstract class ModelzItemModel<M extends Closable> extends ModelEmitter<M> {
  private closed = false
  private modelPromise: Promise<M> | null = null

  protected abstract openModel(): Promise<M>

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    if (this.closed || this.modelPromise) return
    const opening = this.openModel()
    this.modelPromise = opening
    opening.then(
      (model) => this.enqueueEmitValue(() => (this.closed ? undefined : model)),
      (error) => {
        this.modelPromise = null
        this.fail(error, 'open')
      },
    )
  }

  override async close(clear?: boolean): Promise<void> {
    this.closed = true
    const opening = this.modelPromise
    this.modelPromise = null
    this.value = undefined
    if (opening) await (await opening).close(clear)
  }
}

export abstract class ModelzModel<M extends Closable> extends BaseItemzModel<M, Dict<M>> {
  static readonly ModelzKeyzModel = ModelzKeyzModel
  static readonly ModelzItemModel = ModelzItemModel

  private removals: Promise<unknown> = Promise.resolve()

  constructor(keyzModel: ModelzKeyzModel) {
    assert(keyzModel instanceof ModelzKeyzModel, 'ModelzKeyzModel expected')
    super(keyzModel)
  }

  protected abstract modelzItemModel(key: string): ModelzItemModel<M>

  override async close(clear?: boolean): Promise<void> {
    const closing = [...this.itemz.values()].map(({ model }) => model.close(clear))
    // the database closes next, and would cut off the wiping of a model that has just left the list
    await Promise.all([this.removals, ...closing])
  }

  protected override itemModel(key: string): ModelEmitter<M> {
    const item = this.modelzItemModel(key)
    assert(item instanceof ModelzItemModel, 'ModelzItemModel expected')
    return item
  }

  protected override toValue(itemz: ReadonlyMap<string, M>): Dict<M> {
    return dict(itemz)
  }

  /** Also deletes the model's data here: when a user leaves a family, nothing of it may stay on the device. */
  protected override itemRemoved(key: string, model: ModelEmitter<M>): void {
    const removal = model.close(true).catch((error) => this.logError(error, `close ${key}`))
    this.removals = Promise.all([this.removals, removal])
  }
}

/** The keys of such a map, sorted as text. */
export class ModelKeyzModel<M extends Closable> extends WrapperModel<Dict<M>, string[]> {
  constructor(modelzModel: ModelzModel<M>) {
    assert(modelzModel instanceof ModelzModel, 'ModelzModel expected')
    super(modelzModel)
  }

  protected override toValue(modelz: Dict<M>): string[] {
    return Object.keys(modelz).sort(compareText)
  }
}
