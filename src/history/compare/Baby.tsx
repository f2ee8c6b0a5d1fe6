import { useMemo } from 'react'
import { useChildAvatarz, useChildz } from '~/component/model'
import { AvatarImage, type AvatarImageProps } from '~/kit/profile'
import type { ListedChild } from '~/model/childType'

/** A profile with what its picture needs. */
export interface Baby extends Pick<ListedChild, 'birthDate' | 'name'> {
  avatar: Pick<AvatarImageProps, 'childAvatar' | 'childIndex' | 'childTypeKey'>
}

export function useBaby({ birthDate, childTypeKey, key, name }: ListedChild): Baby {
  const childIndex = useChildz().childz?.findIndex((child) => child.key === key)
  const childAvatar = useChildAvatarz().childAvatarz?.[key]
  return useMemo(
    () => ({ birthDate, name, avatar: { childAvatar, childIndex, childTypeKey } }),
    [birthDate, name, childAvatar, childIndex, childTypeKey],
  )
}

export const BabyAvatar = ({ baby }: { baby: Baby }) => <AvatarImage {...baby.avatar} style={small} />

const small = { borderRadius: 14, height: 28, width: 28 } as const
