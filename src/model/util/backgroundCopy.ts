/** Copies of live values on this device, for work that runs without the back end. */
import type { LocalStorageModel } from './localStorage'
import type { ModelEmitter } from './observable'

/** `class X extends WithAttachToSource(LocalStorageModel<Profile[]>)`: a local copy that follows a live model. */
export function WithAttachToSource<T>(Base: new (key: string) => LocalStorageModel<T>) {
  return class extends Base {
    private detach: (() => void) | undefined

    attachToSource(source: ModelEmitter<T> | null): void {
      this.detach?.()
      this.detach = source?.onValue((value) => {
        this.set(value).catch((error) => this.logError(error, 'background copy'))
      })
    }

    override async close(clear?: boolean): Promise<void> {
      this.attachToSource(null)
      await super.close(clear)
    }
  }
}

export function attachingBackgroundModel<T, M extends ModelEmitter<T>>(
  live: M,
  copy: { attachToSource(source: ModelEmitter<T> | null): void },
): M {
  copy.attachToSource(live)
  return live
}
