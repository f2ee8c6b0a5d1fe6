/*
 * Tells a component through `pauseOnBlur` whether to stop while it is covered. The wrapper hands
 * its `navigation` property to the hook, where focus and blur events set a flag. Listeners are
 * added only on a phone low on memory and with a navigation at hand.
 */
import { type ComponentType, useEffect, useState } from 'react'
import { named } from '~/client/log'
import type { Navigation } from '~/navigation'
import { platform } from '~/platform'
import { assignStatic } from '~/platform/ui'

const log = named('withPauseOnBlur')
const { lowMemory } = platform.host

/** Passes `pauseOnBlur`. */
export function withPauseOnBlur<P extends object>(Component: ComponentType<P>): ComponentType<Omit<P, 'pauseOnBlur'>> {
  function WithPauseOnBlur(props: Omit<P, 'pauseOnBlur'>) {
    return (
      <Component {...(props as P)} pauseOnBlur={usePauseOnBlur((props as { navigation?: Navigation }).navigation)} />
    )
  }
  return assignStatic(WithPauseOnBlur, Component)
}

/** On phones low on memory, true while another screen covers this one, which then stops its clock. */
export function usePauseOnBlur(navigation: Navigation | undefined): boolean {
  // Without a navigation the screen counts as focused, so the hook starts out false.
  const [focus, setFocus] = useState(() => navigation?.isFocused() ?? true)
  useEffect(() => {
    if (!lowMemory || !navigation) return
    const follow = (next: boolean) => () => {
      log.debug(`focus=${next}`)
      setFocus(next)
    }
    const offs = [navigation.addListener('focus', follow(true)), navigation.addListener('blur', follow(false))]
    return () => {
      for (const off of offs) off()
    }
  }, [navigation])
  // With enough memory this is false whatever the flag says.
  return lowMemory && !focus
}
