/** What editors offer to pick from: built-in names, such as foods, and those that the family used lately. */

import { type ComponentType, useMemo } from 'react'
import { modelHook } from '~/component/model'
import { wrapperOf } from '~/platform/ui'
import { TrackSetType, type ValueRow } from '~/track/setType'
import { now } from '~/util/clock'
import { sortBy } from '~/util/list'
import type { Maybe } from '~/util/maybe'

/** Name → how it was used. */
type RecentValuez = { readonly [name: string]: Partial<ValueRow> }
interface FamilyProps {
  familyKey?: Maybe<string>
}
interface SetProps extends FamilyProps {
  /** Tells which values are recent. */
  nowDt?: Maybe<Date>
}

/** Null when there is nothing to offer. */
export function toSetValuez(
  setKey: string,
  recent: Maybe<RecentValuez>,
  nowDt: Date,
  baseValuez?: readonly string[],
): ValueRow[] | null {
  const setType = TrackSetType.byKey[setKey]
  // a map: people may call a food "constructor"
  const rows = new Map((baseValuez ?? setType?.allValuez ?? []).map((key): [string, ValueRow] => [key, { key }]))
  for (const [key, used] of Object.entries(recent ?? {})) rows.set(key, { ...used, key })
  const detailed = [...rows.values()].map((row) => setType?.getDetail?.(row, nowDt) ?? row)
  return detailed.length ? sortBy(detailed, ({ key, ord }) => [ord, key]) : null
}

/** Whether the family has used the value lately. */
export const wasUsed = ({ lastDt }: ValueRow): boolean => lastDt !== undefined

const useRecent = modelHook(
  'recent',
  ({ familyKey, setKey }: FamilyProps & { setKey: string }, rootModel) =>
    familyKey ? rootModel.user().family(familyKey)?.recentTrackSetValuez(setKey) : null,
  { refetch: (next, prev) => next.familyKey !== prev.familyKey || next.setKey !== prev.setKey },
)

export function useTrackSetValuez(
  setKey: string,
  { familyKey, nowDt }: SetProps,
  baseValuez?: readonly string[],
): ValueRow[] | null {
  const { recent } = useRecent({ familyKey, setKey })
  return useMemo(() => toSetValuez(setKey, recent, nowDt ?? now(), baseValuez), [setKey, recent, nowDt, baseValuez])
}

/** Passes the values of a set under the name given. @public */
export const withTrackSetValuez = <P extends { [K in Name]?: Maybe<readonly ValueRow[]> }, Name extends string>(
  Component: ComponentType<P>,
  name: Name,
  setKey: string,
  baseValuez?: readonly string[],
) =>
  wrapperOf(
    (props: SetProps) =>
      ({ [name]: useTrackSetValuez(setKey, props, baseValuez) }) as { [K in Name]: readonly ValueRow[] | null },
  )(Component)

/** Passes only what the family used lately, by name. @public */
export const withRecentTrackSetValuez = <P extends object, Name extends string>(
  Component: ComponentType<P>,
  name: Name,
  setKey: string,
) =>
  wrapperOf(
    ({ familyKey }: FamilyProps) =>
      ({ [name]: useRecent({ familyKey, setKey }).recent }) as { [K in Name]: RecentValuez | null },
  )(Component)
