import type { DataSnapshot } from '~/platform'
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
