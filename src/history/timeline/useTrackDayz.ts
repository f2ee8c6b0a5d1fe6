import { useEffect, useMemo, useRef, useSyncExternalStore } from 'react'
import { useFamilyKeyz } from '~/component/model'
import type { ColumnRange } from '~/kit/calendar'
import type { ListedChild } from '~/model/childType'
import { type DaySpan, toDayz } from './dayz'
import { LoadedDayz } from './LoadedDayz'

/** A profile's days, newest first. They fill with their records once `onShowDay` has named their columns. */
export function useTrackDayz(child: ListedChild, { oldest, newest }: DaySpan) {
  // the family may open after the screen
  const { rootModel } = useFamilyKeyz()
  const model = rootModel?.user().family(child.familyKey)?.child(child.key)
  const loaded = useMemo(() => new LoadedDayz(model), [model])
  const { dayz, error, lack } = useSyncExternalStore(loaded.subscribe, loaded.getState)

  const inView = useRef<DaySpan>(null)
  // another profile is read for the columns that stay in view
  useEffect(() => {
    if (inView.current) loaded.show(inView.current)
  }, [loaded])
  const onShowDay = ({ first, last }: ColumnRange, isMoving: boolean) => {
    inView.current = { newest: newest - first, oldest: newest - last }
    loaded.show(inView.current, { isMoving })
  }

  const unread = useMemo(() => toDayz({ oldest, newest }), [oldest, newest])
  const trackDayz = useMemo(() => unread.map((day) => dayz.get(day.dayIndex) ?? day), [unread, dayz])
  const isPartial = lack === 'past' || (lack === 'latest' && trackDayz.every(({ trackInfoz }) => !trackInfoz?.length))
  return { trackDayz, hasAny: dayz.size > 0, isPartial, onShowDay, error, retry: loaded.retry }
}

export type TrackDayz = ReturnType<typeof useTrackDayz>
