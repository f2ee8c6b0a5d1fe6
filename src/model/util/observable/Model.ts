import type { DatabaseQuery, DataSnapshot } from '~/platform'
import { DbHelper } from '../DbHelper'
import { ModelEmitter } from './ModelEmitter'

/**
 * The value at a place of the tree database, live while somebody listens. The value is the stored one; a subclass that
 * promises a type of its own makes it in `_toValue`.
 */
export class Model<T = unknown> extends ModelEmitter<T> {
  readonly dbQuery: DatabaseQuery
  readonly dbh: DbHelper

  constructor(dbQuery: DatabaseQuery) {
    super()
    this.dbQuery = dbQuery
    this.dbh = new DbHelper(dbQuery.ref)
  }

  protected _toValue(snapshot: DataSnapshot): T | undefined | Promise<T | undefined> {
    return snapshot.val() as T
  }

  protected override _firstListenerAdded(): void {
    super._firstListenerAdded()
    this.dbQuery.on('value', this._handleSnapshot, this._handleCancel)
  }

  protected override _lastListenerRemoved(): void {
    this.dbQuery.off('value', this._handleSnapshot)
    this._resetValue()
    super._lastListenerRemoved()
  }

  protected _handleCancel = (error: unknown): void => this._fail(error, 'cancelled')

  private readonly _handleSnapshot = (snapshot: DataSnapshot): void => this._enqueueEmitValue(() => this._toValue(snapshot))
}

export { Model as BaseModel }
