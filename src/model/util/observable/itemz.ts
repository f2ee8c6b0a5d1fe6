import type { DatabaseReference, DataSnapshot } from '~/platform'
import { isObject } from '~/util/value'
import { snapKeys } from '../snap'
import { KeyedModel } from './KeyedModel'
import { Model } from './Model'
import type { ModelEmitter } from './ModelEmitter'

/** One item model per key of a keys model; subclasses say which, and what they make together. */
export abstract class BaseItemzModel<I, T> extends KeyedModel<string, I, T> {
  protected abstract itemModel(key: string): ModelEmitter<I>
  /** The items' latest values by key, in key order. Called once all have one. */
  protected abstract toValue(itemz: ReadonlyMap<string, I>): T | undefined

  protected override keyOf(key: string): string {
    return key
  }
  protected override makeItem(key: string): ModelEmitter<I> {
    return this.itemModel(key)
  }
  protected override merge(valuez: ReadonlyMap<string, I>): T | undefined {
    return this.toValue(valuez)
  }
}

/** A profile as far as the models over all profiles need it. */
export interface ChildRef {
  readonly key: string
  readonly familyKey: string
}
export interface ChildzOwner {
  childz(): ModelEmitter<readonly ChildRef[]>
}

/** One item model per profile of the user. */
export abstract class ChildItemzModel<I, T, U extends ChildzOwner> extends KeyedModel<ChildRef, I, T> {
  readonly userModel: U

  constructor(userModel: U) {
    super(userModel.childz())
    this.userModel = userModel
  }

  protected abstract itemModel(childKey: string, child: ChildRef): ModelEmitter<I>
  /** In profile order. */
  protected abstract toValue(itemz: readonly (readonly [childKey: string, value: I])[]): T | undefined

  protected override keyOf(child: ChildRef): string {
    return child.key
  }
  protected override makeItem(childKey: string, child: ChildRef): ModelEmitter<I> {
    return this.itemModel(childKey, child)
  }
  protected override merge(valuez: ReadonlyMap<string, I>): T | undefined {
    return this.toValue([...valuez])
  }
}

export class KeyzModel extends Model<string[]> {
  protected override toValue(snapshot: DataSnapshot): string[] {
    return snapKeys(snapshot)
  }
}

class RecordModel extends Model<Record<string, unknown>> {
  protected override toValue(snapshot: DataSnapshot): Record<string, unknown> {
    const value = snapshot.val()
    return isObject(value) ? value : {}
  }

  /** One record that may not be read must not keep the others from the screen. */
  protected override handleCancel = (error: unknown): void => {
    this.logError(error, 'cancelled')
    this.enqueueEmitValue(() => ({}))
  }
}

/** The records at items/<key>/<sub-path> for every key under another place, each with its key in `key`. */
export class ItemzModel<T extends { key: string } = { key: string; [field: string]: unknown }> extends BaseItemzModel<
  Record<string, unknown>,
  T[]
> {
  private readonly itemzRef: DatabaseReference
  private readonly subPath: string

  constructor(keyzRef: DatabaseReference, itemzRef: DatabaseReference, subPath: string) {
    super(new KeyzModel(keyzRef))
    this.itemzRef = itemzRef
    this.subPath = subPath
  }

  protected override itemModel(key: string): ModelEmitter<Record<string, unknown>> {
    return new RecordModel(this.itemzRef.child(`${key}/${this.subPath}`))
  }

  protected override toValue(itemz: ReadonlyMap<string, Record<string, unknown>>): T[] {
    return [...itemz].map(([key, record]) => this.toItem(record, key))
  }

  protected toItem(record: Record<string, unknown>, key: string): T {
    return { ...record, key } as T
  }
}
