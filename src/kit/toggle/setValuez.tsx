/** What editors offer to pick from: built-in names, such as foods, and those that the family used lately. */

import { type ComponentType, useMemo } from 'react'
import { bindModel, withModel } from '~/component/model'
import type { RootModel } from '~/model/rootModel/RootModel'
import { assignStatic } from '~/platform/ui'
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

const getRecent = (setKey: string) => (props: FamilyProps, rootModel: RootModel) =>
  props.familyKey ? rootModel.user().family(props.familyKey)?.recentTrackSetValuez(setKey) : null
const isOtherFamily = (next: FamilyProps, prev: FamilyProps) => next.familyKey !== prev.familyKey

const [useRecent] = bindModel(
  'recent',
  ({ setKey, ...props }: FamilyProps & { setKey: string }, rootModel) => getRecent(setKey)(props, rootModel),
  {
    refetch: (next, prev) => isOtherFamily(next, prev) || next.setKey !== prev.setKey,
  },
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
export function withTrackSetValuez<P extends { [K in Name]?: Maybe<readonly ValueRow[]> }, Name extends string>(
  Component: ComponentType<P>,
  name: Name,
  setKey: string,
  baseValuez?: readonly string[],
): ComponentType<Omit<P, Name> & SetProps> {
  function WithTrackSetValuez(props: Omit<P, Name> & SetProps) {
    const valuez = useTrackSetValuez(setKey, props, baseValuez)
    return <Component {...(props as P)} {...{ [name]: valuez }} />
  }
  return assignStatic(WithTrackSetValuez, Component)
}

/** Passes only what the family used lately, by name. @public */
export const withRecentTrackSetValuez = <P extends object, Name extends string>(
  Component: ComponentType<P>,
  name: Name,
  setKey: string,
) => withModel(Component, name, getRecent(setKey), isOtherFamily)
