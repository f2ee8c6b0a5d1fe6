/** The profiles of a family: live, deleted, for work without screens, and raw for the export. */
import { type Child, type ChildDbObj, childFromDbObj, childToDbObj, type ListedChild } from '~/model/childType'
import { DbHelper, LocalStorageModel, snapMap, snapVals, WithAttachToSource } from '~/model/util'
import { Model } from '~/model/util/observable'
import type { Database, DataSnapshot } from '~/platform'
import { safeKey } from '~/util/dbKey'
import { isObject } from '~/util/value'
import { toListedChildz } from './order'

export { FamilyChildAvatarzModel } from './avatarz'
export { sortChildz, toFamilyName } from './order'

type StoredChildz = readonly (readonly [childKey: string, stored: unknown])[]

/** A profile that can't be read is left out; the others show. */
function fromDbObj(entries: StoredChildz | null | undefined, { familyKey }: { familyKey: string }): ListedChild[] {
  const childz = (entries ?? []).map(([key, stored]) => (isObject(stored) ? childFromDbObj(stored, key) : null))
  return toListedChildz(
    childz.filter((child): child is Child => child !== null),
    familyKey,
  )
}

class ChildzModel extends Model<ListedChild[]> {
  readonly familyKey: string
  readonly userKey: string

  constructor(database: Database, node: 'childz' | 'deletedChildz', familyKey: string, userKey: string) {
    super(database.ref(`familyz/${safeKey(familyKey)}/${node}`))
    this.familyKey = familyKey
    this.userKey = safeKey(userKey)
    this.dbQuery.keepSynced(true)
  }

  protected override toValue(snapshot: DataSnapshot): ListedChild[] {
    return fromDbObj(
      snapMap(snapshot, (child, { key }) => [key, child.val()] as const),
      this,
    )
  }
}

export class FamilyChildzModel extends ChildzModel {
  static readonly fromDbObj = fromDbObj
  readonly includeDisabled: boolean

  constructor(database: Database, familyKey: string, userKey: string, includeDisabled = false) {
    super(database, 'childz', familyKey, userKey)
    this.includeDisabled = includeDisabled
  }

  protected override toValue(snapshot: DataSnapshot): ListedChild[] {
    const all = super.toValue(snapshot)
    return this.includeDisabled ? all : all.filter(({ disabled }) => !disabled)
  }
}

export class FamilyDeletedChildzModel extends ChildzModel {
  static readonly fromDbObj = fromDbObj

  constructor(database: Database, familyKey: string, userKey: string) {
    super(database, 'deletedChildz', familyKey, userKey)
  }
}

/** Follows the live list of the enabled profiles. */
export class FamilyChildzModel_Background extends WithAttachToSource<ListedChild[]>(LocalStorageModel) {
  readonly familyKey: string

  constructor(familyKey: string, userKey: string) {
    super(`familyChildz_background_${safeKey(userKey)}_${safeKey(familyKey)}`)
    this.familyKey = familyKey
  }

  protected override rawVal(raw: string | null): ListedChild[] {
    return fromDbObj(raw === null ? null : (JSON.parse(raw) as StoredChildz), this)
  }

  protected override valRaw(childz: ListedChild[] | null | undefined): string | null {
    return childz ? JSON.stringify(childz.map((child) => [child.key, childToDbObj(child)])) : null
  }
}

/** The stored records as they are, disabled profiles included. */
export class FamilyChildzForExportModel {
  private readonly dbh: DbHelper

  constructor(database: Database, familyKey: string, userKey: string) {
    safeKey(userKey)
    this.dbh = new DbHelper(database.ref(`familyz/${safeKey(familyKey)}/childz`))
  }

  async get(): Promise<(ChildDbObj & { key: string })[]> {
    return snapVals(await this.dbh.ref().once('value'), 'key') as (ChildDbObj & { key: string })[]
  }
}
