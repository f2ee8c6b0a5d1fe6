import { useEffect, useState } from 'react'
import { readDataOwner } from './dataOwner'
import { useRootModelState } from './RootModelProvider'

/** For who isn't signed in: this phone still keeps somebody's data, whose session has ended by itself, as after a new password. */
export function useIsOwnerAway(): boolean {
  const { status } = useRootModelState()
  const [isAway, setAway] = useState(false)
  useEffect(() => {
    // until then, a log-out may still be deleting them
    if (status !== 'closed') return
    void readDataOwner().then((owner) => setAway(owner !== null && !owner.clearing))
  }, [status])
  return isAway
}
