import { useEffect, useState } from 'react'
import { named } from '~/client/log'
import type { Navigation } from '~/navigation'
import { platform } from '~/platform'

const log = named('withPauseOnBlur')
const { lowMemory } = platform.host

/** On phones low on memory, true while another screen covers this one, which then stops its clock. */
export function usePauseOnBlur(navigation: Navigation | undefined): boolean {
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
  return lowMemory && !focus
}
