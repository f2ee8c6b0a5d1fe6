/** The statements that store records. Each takes any number of them, so that a first sync goes in by large statements. */
import type { Track } from '~/commons/types'
import type { Connection, SqlFragment, TrackRow } from '~/model/sqlite/Sqlite'
import { TrackSetType } from '~/track/setType'
import { isObject } from '~/util/value'

const hasSetz = new Set<string>(TrackSetType.all.map((setType) => setType.trackTypeKey))
export const hasSetValuez = (trackTypeKey: string): boolean => hasSetz.has(trackTypeKey)

/**
 * Leaves a row alone that holds the very same version: the echo of an own write then changes nothing, unless the back end knew
 * better who created the record. All rows go in as one
 * text, since thousands of single parameters take longer than the rest of the work.
 */
export function stmtUpdateRows({ stmt }: Connection, rows: readonly TrackRow[]): SqlFragment {
  const values = rows.map((row) => [
    row.key,
    row.etag,
    row.updateDt,
    row.json,
    row.beginDt,
    row.familyKey,
    row.childKey,
    row.trackGroupKey,
    row.trackTypeKey,
    row.endDt,
    row.formulaName,
    row.note,
    row.hasFeedBottleVolume,
    row.hasFeedBottleBreastMilkVolume,
    row.hasFeedBottleFormulaVolume,
  ])
  return stmt`insert into trackz (
      key, etag, updateDt, json, beginDt, familyKey, childKey, trackGroupKey, trackTypeKey, endDt, formulaName, note,
      hasFeedBottleVolume, hasFeedBottleBreastMilkVolume, hasFeedBottleFormulaVolume)
    select value ->> 0, value ->> 1, value ->> 2, value ->> 3, value ->> 4, value ->> 5, value ->> 6, value ->> 7, value ->> 8, value ->> 9,
      value ->> 10, value ->> 11, value ->> 12, value ->> 13, value ->> 14
    from json_each(${JSON.stringify(values)}) where true
    on conflict (key) do update set
      etag = excluded.etag, updateDt = excluded.updateDt, json = excluded.json, beginDt = excluded.beginDt, familyKey = excluded.familyKey,
      childKey = excluded.childKey, trackGroupKey = excluded.trackGroupKey, trackTypeKey = excluded.trackTypeKey, endDt = excluded.endDt,
      formulaName = excluded.formulaName, medicineName = null, note = excluded.note, hasFeedBottleVolume = excluded.hasFeedBottleVolume,
      hasFeedBottleBreastMilkVolume = excluded.hasFeedBottleBreastMilkVolume, hasFeedBottleFormulaVolume = excluded.hasFeedBottleFormulaVolume
    where excluded.etag is null or trackz.etag is not excluded.etag
      or trackz.json ->> 'createUserKey' is not excluded.json ->> 'createUserKey'`
}

type SetValue = [trackKey: string, setKey: string, value: string, json: string | null]

/** The values of all sets of a record, e.g. the foods of a meal. */
export function toSetValuez(track: Track, trackKey: string, trackTypeKey: string): SetValue[] {
  return TrackSetType.all
    .filter((setType) => setType.trackTypeKey === trackTypeKey)
    .flatMap(({ key: setKey, getValueExtraz }) => {
      const valuez = getValueExtraz(track) ?? []
      const pairs: (readonly [string, unknown])[] = Array.isArray(valuez)
        ? valuez.map((value) => [value, null])
        : Object.entries(valuez)
      return pairs.map(
        ([value, extra]): SetValue => [trackKey, setKey, value, isObject(extra) ? JSON.stringify(extra) : null],
      )
    })
}

/** Makes these values all that the records have. */
export function stmtzUpdateSetValuez(
  { stmt, valuesNonEmpty }: Connection,
  trackKeyz: readonly string[],
  valuez: readonly SetValue[],
): SqlFragment[] {
  const statements = [stmt`delete from trackSetValuez where trackKey in ${trackKeyz}`]
  // SQLite takes 32,766 parameters at most, and a record may have any number of values
  for (let i = 0; i < valuez.length; i += 5000)
    statements.push(
      stmt`insert or replace into trackSetValuez (trackKey, setKey, value, json) ${valuesNonEmpty(valuez.slice(i, i + 5000))}`,
    )
  return statements
}
