import type { Signer } from '../account/token'
import type { Backend } from '../backend'
import type { Records } from '../store/records'

/** What the rules of families need of the place that keeps them. `Backend` is one; the hosted services have another (`hosted/`). */
export interface Store
  extends Pick<Backend, 'after' | 'atomic' | 'emptyLog' | 'isLostRun' | 'log' | 'now' | 'serverRun'> {
  readonly tree: Backend['tree']
  readonly records: Pick<Records, keyof Records>
  readonly signer: Pick<Signer, 'read' | 'sign'>
}
