import type { DatabaseQuery, DataSnapshot } from '~/platform'
import { DbHelper } from '../DbHelper'
import { ModelEmitter } from './ModelEmitter'

/**
 * The value at a place of the tree database, live while somebody listens. The value is the stored one; a subclass that
 * promises a type of its own makes it in `toValue`.
 */
export class Model<T = unknown> extends ModelEmitter<T> {
  readonly dbQuery: DatabaseQuery
  readonly dbh: DbHelper

  constructor(dbQuery: DatabaseQuery) {
    super()
    this.dbQuery = dbQuery
    this.dbh = new DbHelper(dbQuery.ref)
  }

  protected toValue(snapshot: DataSnapshot): T | undefined | Promise<T | undefined> {
    return snapshot.val() as T
  }

  protected override firstListenerAdded(): void {
    super.firstListenerAdded()
    this.dbQuery.on('value', this.handleSnapshot, this.handleCancel)
  }

  protected override lastListenerRemoved(): void {
    this.dbQuery.off('value', this.handleSnapshot)
    this.resetValue()
    super.lastListenerRemoved()
  }

  protected handleCancel = (error: unknown): void => this.fail(error, 'cancelled')

  private readonly handleSnapshot = (snapshot: DataSnapshot): void =>
    this.enqueueEmitValue(() => this.toValue(snapshot))
}

/** @public */
export { Model as BaseModel }
