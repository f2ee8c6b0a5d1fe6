import type { DatabaseReference } from '~/platform'
import { snapVal, snapVals } from './snap'

/** A place of the tree database with the few operations that models need. Paths are relative to it; '' is the place itself. */
export class DbHelper {
  private readonly rootRef: DatabaseReference

  constructor(ref: DatabaseReference) {
    this.rootRef = ref
  }

  ref(path = ''): DatabaseReference {
    return path ? this.rootRef.child(path) : this.rootRef
  }

  async get(path = ''): Promise<unknown> {
    return snapVal(await this.ref(path).once('value')) ?? null
  }

  async list(path = ''): Promise<unknown[]> {
    return snapVals(await this.ref(path).once('value'))
  }

  /** All or nothing; null deletes. Done once this device has kept it, also without a network. */
  update(values: Record<string, unknown>): Promise<void> {
    return this.rootRef.save(values)
  }

  async push(): Promise<string> {
    const { key } = this.rootRef.push()
    if (!key) throw new Error('a new key was expected')
    return key
  }
}
