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
  private _closed = false
  private _modelPromise: Promise<M> | null = null

  protected abstract _openModel(): Promise<M>

  protected override _firstListenerAdded(): void {
    super._firstListenerAdded()
    if (this._closed || this._modelPromise) return
    const opening = this._openModel()
    this._modelPromise = opening
    opening.then(
      (model) => this._enqueueEmitValue(() => (this._closed ? undefined : model)),
      (error) => {
        this._modelPromise = null
        this._fail(error, 'open')
      },
    )
  }

  override async close(clear?: boolean): Promise<void> {
    this._closed = true
    const opening = this._modelPromise
    this._modelPromise = null
    this._value = undefined
    if (opening) await (await opening).close(clear)
  }
}

export abstract class ModelzModel<M extends Closable> extends BaseItemzModel<M, Dict<M>> {
  static readonly ModelzKeyzModel = ModelzKeyzModel
  static readonly ModelzItemModel = ModelzItemModel

  constructor(keyzModel: ModelzKeyzModel) {
    assert(keyzModel instanceof ModelzKeyzModel, 'ModelzKeyzModel expected')
    super(keyzModel)
  }

  protected abstract _modelzItemModel(key: string): ModelzItemModel<M>

  override async close(clear?: boolean): Promise<void> {
    await Promise.all([...this._itemz.values()].map(({ model }) => model.close(clear)))
  }

  protected override _itemModel(key: string): ModelEmitter<M> {
    const item = this._modelzItemModel(key)
    assert(item instanceof ModelzItemModel, 'ModelzItemModel expected')
    return item
  }

  protected override _toValue(itemz: ReadonlyMap<string, M>): Dict<M> {
    return dict(itemz)
  }

  /** Whoever no longer belongs to the list has no right to its data on this device either. */
  protected override _itemRemoved(key: string, model: ModelEmitter<M>): void {
    model.close(true).catch((error) => this._logError(error, `close ${key}`))
  }
}

/** The keys of such a map, sorted as text. */
export class ModelKeyzModel<M extends Closable> extends WrapperModel<Dict<M>, string[]> {
  constructor(modelzModel: ModelzModel<M>) {
    assert(modelzModel instanceof ModelzModel, 'ModelzModel expected')
    super(modelzModel)
  }

  protected override _toValue(modelz: Dict<M>): string[] {
    return Object.keys(modelz).sort(compareText)
  }
}
