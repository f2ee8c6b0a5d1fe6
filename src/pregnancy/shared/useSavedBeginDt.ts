import { useEffectEvent, useLayoutEffect } from 'react'
import type { ScreenProps } from '~/navigation'
import { isValidDate } from '~/util/date'

/** Tells a tab the time of the entry that an editor has just saved, once for each save. */
export function useSavedBeginDt(
  { navigation, route }: ScreenProps<'/pregnancy/activity' | '/pregnancy/appointment'>,
  onSaved: (beginDt: Date) => void,
): void {
  const given = route.params?.savedTrackBeginDt
  const take = useEffectEvent(() => {
    const beginDt = toSavedDt(given)
    if (beginDt) onSaved(beginDt)
    // left in the route, it would hide a second save of the same time, and move the tab of another pregnancy
    navigation.setParams({ savedTrackBeginDt: undefined })
  })
  useLayoutEffect(() => {
    if (given) take()
  }, [given])
}

/** A link or a restored screen brings a text in the place of the date, and may bring anything. */
export function toSavedDt(given: unknown): Date | undefined {
  // the browser would also make a day of "week 12"
  const dt = typeof given === 'string' && /^\d{4}-\d\d-\d\dT/.test(given) ? new Date(given) : given
  return isValidDate(dt) ? dt : undefined
}
