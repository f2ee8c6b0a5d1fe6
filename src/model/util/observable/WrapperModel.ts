/*
 * Follows an inner model while it has listeners of its own and sends each inner value through
 * `toValue` on the emit queue, so that slow conversions still come out in the order of the inner
 * values.
 */
import { ModelEmitter } from './ModelEmitter'

/** Another model's value in another form. */
export abstract class WrapperModel<I, T> extends ModelEmitter<T> {
  protected readonly inner: ModelEmitter<I>
  private offz: (() => void)[] = []

  constructor(inner: ModelEmitter<I>) {
    super()
    this.inner = inner
  }

  protected abstract toValue(inner: I): T | undefined | Promise<T | undefined>

  protected override sourcez() {
    return [this.inner]
  }

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    this.offz = [
      this.inner.onError(this.notifyError),
      this.inner.onValue((value) => this.enqueueEmitValue(() => this.toValue(value))),
    ]
  }

  protected override lastListenerRemoved(): void {
    for (const off of this.offz.splice(0)) off()
    // Also drops a conversion still under way, which would otherwise be emitted after the last
    // listener has gone.
    this.resetValue()
    super.lastListenerRemoved()
  }
}
