/** Look-ups that stay as fast after years of records as on the first day: each takes a few steps in an index. */
import { allTrackTypeKeyz, toDbObjTypez } from '~/commons/keyz'
import type { SqlFragment } from '~/model/sqlite/Sqlite'
import { stmt, valuesNonEmpty } from '~/model/sqlite/statement'
import { unique } from '~/util/list'

/** Every type that a readable row may have; the oldest records know "FEED" only. */
const rowTypez = unique(allTrackTypeKeyz.flatMap((key) => [key, ...toDbObjTypez(key)]))

/** A row for each type that the profile or the family may have records of. */
const everyType = (childKey: string): SqlFragment => stmt`
  (select column1 as owner from (${valuesNonEmpty([[childKey], ['']])})) as ownerz
  cross join (select column1 as type from (${valuesNonEmpty(rowTypez.map((type) => [type]))})) as typez`

/**
 * The keys of the latest records of each type, for the profile and for the family, optionally among those that began before an
 * instant. A grouped maximum would read the whole history instead.
 */
export const latestKeyzByType = (familyKey: string, childKey: string, before?: Date): SqlFragment => stmt`
  select trackz.key
  from ${everyType(childKey)}
  cross join trackz on trackz.familyKey = ${familyKey} and ifnull(childKey, '') = owner and trackTypeKey = type and beginDt = (
    select beginDt from trackz
    where familyKey = ${familyKey} and ifnull(childKey, '') = owner and trackTypeKey = type and beginDt < ${before?.getTime() ?? 9e15}
    order by beginDt desc limit 1)`

/** The key of the latest record of some types that passes a condition. */
export function latestKeyWith(
  familyKey: string,
  childKey: string,
  trackTypeKeyz: readonly string[],
  condition: SqlFragment,
): SqlFragment {
  const lookups = trackTypeKeyz.flatMap((type) =>
    [childKey, ''].map(
      (owner) => stmt`select * from (select key, beginDt from trackz
        where familyKey = ${familyKey} and ifnull(childKey, '') = ${owner} and trackTypeKey = ${type} and ${condition}
        order by beginDt desc, key desc limit 1)`,
    ),
  )
  return stmt`select key from (${lookups.reduce((all, lookup) => stmt`${all} union all ${lookup}`)} order by beginDt desc, key desc limit 1)`
}

/** When the first record of each type began, for the profile and for the family. */
export const firstDtzByType = (familyKey: string, childKey: string): SqlFragment => stmt`
  select type, (
    select beginDt from trackz
    where familyKey = ${familyKey} and ifnull(childKey, '') = owner and trackTypeKey = type and beginDt is not null
    order by beginDt limit 1) as beginDt
  from ${everyType(childKey)}`

/**
 * The family's own records and those of every profile that has any, one after the other. Naming the owners lets a query over the
 * whole family use the index by type.
 */
export const everyOwner = (familyKey: string): SqlFragment => stmt`(
  with recursive ownerz (owner) as (
    select (select ifnull(childKey, '') from trackz where familyKey = ${familyKey} order by ifnull(childKey, '') limit 1)
    union all
    select (select ifnull(childKey, '') from trackz where familyKey = ${familyKey} and ifnull(childKey, '') > owner order by ifnull(childKey, '') limit 1)
    from ownerz where owner is not null)
  select owner from ownerz where owner is not null)`
