/** What one kind of family data comes to over all of the user's families. */
import type { ListedChild } from '~/model/childType'
import {
  FamilyChildAvatarzModel,
  FamilyChildzModel,
  FamilyDeletedChildzModel,
  FamilyModel,
  FamilyUserConfigModel,
} from '~/model/familyModel/FamilyModel'
import { BaseItemzModel, type ModelEmitter } from '~/model/util/observable'
import { sortBy } from '~/util/list'
import { type Dict, dict } from '~/util/value'
import type { FamilyKeyzModel } from './familyModelzModel'

/**
 * The type of value that an emitter model gives, so that the aliases below follow the family
 * models without being repeated by hand.
 */
type ValueOf<M> = M extends ModelEmitter<infer V> ? V : never

/**
 * Joins one model per family into one value: `itemModel` gives the model for a family key, and
 * `toValue` merges their values, which arrive in a map by family key. `I` is what one family
 * gives, `T` the merged result.
 */
abstract class OverFamilyz<I, T> extends BaseItemzModel<I, T> {
  protected readonly familyKeyz: FamilyKeyzModel

  constructor(familyKeyz: FamilyKeyzModel) {
    super(familyKeyz)
    this.familyKeyz = familyKeyz
  }
}

abstract class ProfilezOverFamilyz extends OverFamilyz<readonly ListedChild[], ListedChild[]> {
  protected override toValue(itemz: ReadonlyMap<string, readonly ListedChild[]>): ListedChild[] {
    const all = [...itemz].flatMap(([familyKey, childz]) => {
      // Worked out from the family's whole list before the lists are flattened, as afterwards the
      // siblings could no longer be told apart from other families' profiles.
      const familyName = FamilyModel.toFamilyName(childz)
      return childz.map((child) => ({ ...child, familyKey, familyName }))
    })
    // Names may repeat across families or within one, so the two keys break the tie; the order
    // then doesn't depend on which family stands first in the map.
    return sortBy(all, ({ name, familyKey, key }) => [name, familyKey, key])
  }
}

export class ChildzModel extends ProfilezOverFamilyz {
  private readonly includeDisabled: boolean

  constructor(familyKeyz: FamilyKeyzModel, includeDisabled = false) {
    super(familyKeyz)
    this.includeDisabled = includeDisabled
  }

  protected override itemModel(familyKey: string): ModelEmitter<readonly ListedChild[]> {
    const { database, userKey } = this.familyKeyz
    return new FamilyChildzModel(database, familyKey, userKey, this.includeDisabled)
  }
}

export class DeletedChildzModel extends ProfilezOverFamilyz {
  protected override itemModel(familyKey: string): ModelEmitter<readonly ListedChild[]> {
    const { database, userKey } = this.familyKeyz
    return new FamilyDeletedChildzModel(database, familyKey, userKey)
  }
}

export type ChildAvatarz = ValueOf<FamilyChildAvatarzModel>

export class ChildAvatarzModel extends OverFamilyz<ChildAvatarz, ChildAvatarz> {
  protected override itemModel(familyKey: string): ModelEmitter<ChildAvatarz> {
    return new FamilyChildAvatarzModel(familyKey, this.familyKeyz.userKey)
  }

  protected override toValue(itemz: ReadonlyMap<string, ChildAvatarz>): ChildAvatarz {
    // One flat object over all families: if two had the same key, the later family's entry would
    // win, and without families it is empty.
    return Object.assign({}, ...itemz.values())
  }
}

export type FamilyUserConfig = ValueOf<FamilyUserConfigModel>

export class FamilyUserConfigzModel extends OverFamilyz<FamilyUserConfig, Dict<FamilyUserConfig>> {
  protected override itemModel(familyKey: string): ModelEmitter<FamilyUserConfig> {
    const { database, userKey } = this.familyKeyz
    return new FamilyUserConfigModel(database, familyKey, userKey)
  }

  /**
   * Stays separate by family key, unlike the avatars, so one family's settings can't overwrite
   * another's.
   */
  protected override toValue(itemz: ReadonlyMap<string, FamilyUserConfig>): Dict<FamilyUserConfig> {
    return dict(itemz)
  }
}
