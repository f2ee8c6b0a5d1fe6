import { type ReactNode, useLayoutEffect } from 'react'
import { useNavigation } from '~/navigation'

/** Puts buttons at the right end of the header for as long as the caller is shown. `draw` must stay the same until they change. */
export function useHeaderRight(draw: (props: { tintColor?: string }) => ReactNode): void {
  const { setOptions } = useNavigation()
  // biome-ignore lint/correctness/useExhaustiveDependencies: setting options gives a new `setOptions`, and so would never end
  useLayoutEffect(() => {
    setOptions({ headerRight: draw })
    return () => setOptions({ headerRight: undefined })
  }, [draw])
}
