import { ModelEmitter } from './ModelEmitter'

/** Another model's value in another form. */
export abstract class WrapperModel<I, T> extends ModelEmitter<T> {
  protected readonly _inner: ModelEmitter<I>
  private _offz: (() => void)[] = []

  constructor(inner: ModelEmitter<I>) {
    super()
    this._inner = inner
  }

  protected abstract _toValue(inner: I): T | undefined | Promise<T | undefined>

  protected override _firstListenerAdded(): void {
    super._firstListenerAdded()
    this._offz = [this._inner.onError(this._notifyError), this._inner.onValue((value) => this._enqueueEmitValue(() => this._toValue(value)))]
  }

  protected override _lastListenerRemoved(): void {
    for (const off of this._offz.splice(0)) off()
    this._resetValue()
    super._lastListenerRemoved()
  }
}
