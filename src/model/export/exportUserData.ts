/*
 * Turns the families of a source into one CSV table and hands it line by line to a sink. For each
 * family in turn, records and children become rows of named cells, with names looked up by key;
 * `rowzToDataTable` then makes one table of all rows. Nothing reaches the sink before every family
 * has been read and converted, so a failure on the way leaves it empty. Source and sink are base
 * classes that do nothing, meant to be overridden.
 */
import { fromDbObj } from '~/commons/dispatch'
import { toStoredBeginDt } from '~/commons/trackTypeBase'
import type { Track, TrackDbObj } from '~/commons/types'
import type { ChildDbObj } from '~/model/childType'
import type { Awaitable } from '~/util/async'
import { sortBy } from '~/util/list'
import { type Column, typez } from './columnz'
import { birthDateText, datetimeInZone } from './dateText'
import { mapRowz, type Row, rowzToDataTable, toCsvLine } from './table'
import { trackFieldz } from './trackFieldz'

type Keyed<T> = T & { key: string }

/** Where the records come from. */
export class ExportDataSource {
  getUser(): Awaitable<{ userEmail?: string | null; userKey?: string }> {
    return {}
  }
  /**
   * Without a family key there are no rows, and the export writes nothing, not even a header.
   */
  getUserFamilyKeyz(): Awaitable<readonly string[]> {
    return []
  }
  /** Nothing skips the family. */
  getFamily(_familyKey: string): Awaitable<object | null | undefined> {
    return {}
  }
  /**
   * The second argument of this and the next two methods is what `getFamily` gave for the same
   * key.
   */
  getFamilyChildz(_familyKey: string, _family: object): Awaitable<readonly Keyed<ChildDbObj>[]> {
    return []
  }
  getFamilyTrackz(_familyKey: string, _family: object): Awaitable<readonly Keyed<TrackDbObj>[]> {
    return []
  }
  getFamilyUserz(_familyKey: string, _family: object): Awaitable<readonly { key: string; name?: string }[]> {
    return []
  }
}

/** Where the finished lines go. */
export class ExportDataSink {
  /**
   * Called once for each line, header included, and not awaited. The line comes without a closing
   * break; `String` puts the breaks in when it joins.
   */
  writeLineFn(_line: string): void {}

  static readonly String = class extends ExportDataSink {
    private readonly linez: string[] = []
    override writeLineFn(line: string): void {
      this.linez.push(line)
    }
    get(): string {
      return this.linez.join('\n')
    }
  }

  static readonly Console = class extends ExportDataSink {
    override writeLineFn(line: string): void {
      console.log(line)
    }
  }
}

/**
 * A child with a field not named here stops the export, so that no data is lost unseen.
 * `disabled`, `dueDate` and `nightBeginEnd` are known but get no column. A new field belongs here,
 * and in `toChildRow` if it is to be written.
 */
const knownChildFieldz = 'birthDate birthDateAdjusted dueDate disabled gender key name nightBeginEnd type'

/**
 * Key 2 of a child gives "c2"; a missing key gives an empty cell, not a lone prefix.
 */
const prefixed = (prefix: string, key: unknown) => (key ? `${prefix}${key}` : undefined)

/** Writes everything as one table: a line a record, then a line a profile. */
export async function exportUserData(source: ExportDataSource, sink: ExportDataSink): Promise<void> {
  await source.getUser()
  // a list for each family: as arguments of `push`, years of records overflow the stack
  const trackRowz: Row[][] = []
  const childRowz: Row[][] = []
  for (const familyKey of await source.getUserFamilyKeyz()) {
    const family = await source.getFamily(familyKey)
    if (!family) continue
    const childz = await source.getFamilyChildz(familyKey, family)
    const userz = await source.getFamilyUserz(familyKey, family)
    const trackz = toTrackz(await source.getFamilyTrackz(familyKey, family))
    const childNamez = new Map<unknown, string>(childz.map(({ key, name }) => [key, String(name ?? '')]))
    const userNamez = new Map<unknown, string | undefined>(userz.map(({ key, name }) => [key, name]))
    trackRowz.push(
      mapRowz(trackz, (track) => toTrackRow(track, familyKey, childNamez, userNamez), Object.keys(trackFieldz)),
    )
    const sorted = sortBy(childz, ({ birthDate, name, key }) => [birthDate, name, key])
    childRowz.push(mapRowz(sorted, (child) => toChildRow(child, familyKey), knownChildFieldz))
  }
  // The records of all families come before the first profile. They are newest first only within
  // each family.
  const rowz = [...trackRowz, ...childRowz].flat()
  if (rowz.length > 0) for (const cells of rowzToDataTable(rowz)) sink.writeLineFn(toCsvLine(cells))
}

/** Newest first. Records of types that this app doesn't know are left out. */
function toTrackz(records: readonly Keyed<TrackDbObj>[]): Track[] {
  // `ord` decides first and the start time only among equals: negated, so that 11:00 comes before
  // 10:00. A record without a start counts as 0 and goes behind those. The key settles ties, so
  // that repeated exports give the same order.
  const sorted = sortBy(records, ({ beginDt, key, ord }) => [ord, -Number(beginDt ?? 0), key])
  return sorted.map((record) => fromDbObj(record, record.key)).filter((track) => track !== null)
}

/**
 * Own columns carry the label in brackets, so that a diaper's "[Diaper] Type" can't collide with
 * the shared "Type". A child or caregiver missing from the maps leaves the name empty; the record
 * is still written.
 */
function toTrackRow(
  track: Track,
  familyKey: string,
  childNamez: ReadonlyMap<unknown, string>,
  userNamez: ReadonlyMap<unknown, string | undefined>,
): Row {
  const { childKey, createUserKey, key, note, trackTypeKey, tz, userKey } = track
  // A record of a day has to keep that day: 1 March in Zurich must not turn into 28 February on a
  // device in Chicago.
  const beginDt = toStoredBeginDt(track)
  const type = trackTypeKey === 'PREGNANCY_APPOINTMENT' ? undefined : typez[trackTypeKey]
  const label = type?.label ?? trackTypeKey
  const own: Column[] = type?.columnz(track) ?? []
  return [
    ['Type', label],
    ['Profile Name', childNamez.get(childKey)],
    ['Start Date/time', datetimeInZone(beginDt, tz)],
    ['Start Date/time (Epoch)', beginDt?.getTime()],
    ['Created By Caregiver', userNamez.get(createUserKey)],
    ['Last Updated By Caregiver', userNamez.get(userKey)],
    ['Note', note],
    ['Time Zone', tz],
    ...own.map(([name, value]): Column => [`[${label}] ${name}`, value]),
    ['_familyKey', prefixed('f', familyKey)],
    ['_profileKey', prefixed('c', childKey)],
    ['_activityKey', prefixed('t', key)],
  ]
}

/**
 * Shares its first two and its key columns with the records, so that both fit one table. A stored
 * "03/05/2025" is written as "2025-03-05", a gender that isn't text is left out, and a profile
 * without a type counts as CHILD.
 */
const toChildRow = (
  { birthDate, birthDateAdjusted, gender, key, name, type }: Keyed<ChildDbObj>,
  familyKey: string,
): Row => [
  ['Type', 'Profile'],
  ['Profile Name', String(name ?? '')],
  ['[Profile] Birth Date', birthDateText(birthDate)],
  ['[Profile] Birth Date (Adjusted)', birthDateText(birthDateAdjusted)],
  ['[Profile] Sex', typeof gender === 'string' ? gender : undefined],
  ['[Profile] Type', type ?? 'CHILD'],
  ['_familyKey', prefixed('f', familyKey)],
  ['_profileKey', prefixed('c', key)],
]
