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

// scaled as a whole, since a photo was placed within the circle at its full size of 64
const small = { margin: (28 - 64) / 2, transform: [{ scale: 28 / 64 }] }
