import { useEffect, useState } from 'react'
import { useChildAvatarz, useChildz, useRootModel } from '~/component/model'
import { AvatarMirror } from './AvatarMirror'

/** Gives the widgets each profile's avatar, for as long as the app runs. */
export function useAvatarAppGroupSync(): void {
  const userKey = useRootModel()?.user().userKey
  const { childz } = useChildz()
  const { childAvatarz } = useChildAvatarz()
  const [mirror] = useState(() => new AvatarMirror())
  useEffect(() => mirror.update(userKey, childz, childAvatarz), [mirror, userKey, childz, childAvatarz])
}
