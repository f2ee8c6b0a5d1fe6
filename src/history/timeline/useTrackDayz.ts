import { startTransition, useEffect, useMemo, useRef, useState } from 'react'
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
  const { dayz, error } = useInSlices(loaded)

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
  return { trackDayz, onShowDay, error, retry: loaded.retry }
}

/** Days arrive while a finger moves the columns. `useSyncExternalStore` would draw them in one go, and hold up its frames. */
function useInSlices(loaded: LoadedDayz) {
  const [shown, setShown] = useState({ loaded, state: loaded.getState() })
  useEffect(
    () => loaded.subscribe(() => startTransition(() => setShown({ loaded, state: loaded.getState() }))),
    [loaded],
  )
  return shown.loaded === loaded ? shown.state : loaded.getState()
}
