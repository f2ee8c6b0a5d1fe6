import { useState } from 'react'
import type { ChildTypeKey } from '~/commons/types'
import { MultiImage } from '~/component'
import { ChildType } from '~/model/childType'
import type { CropOffset } from '~/model/familyModel/familyChildz/avatarz'
import { toShownUri } from '~/native/photoFile'
import { Image, StyleSheet, View, type ViewProps } from '~/platform/ui'
import type { ColorKey } from '~/ui/palette'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'

/** The picture that a user has chosen for a profile on this device. */
export interface Avatar {
  uri?: string | null
  offset?: CropOffset
}
export interface AvatarImageProps extends Omit<ViewProps, 'style'> {
  childAvatar?: Avatar | null
  /** The profile's place in the list, which gives it its colour. */
  childIndex?: number
  childTypeKey?: ChildTypeKey
  /** In place of the profile's colour. */
  tintColor?: string
  style?: Style
}

/** A profile's round picture: drawn until a photo is there. */
export function AvatarImage({ childAvatar, childIndex, childTypeKey, style, tintColor, ...props }: AvatarImageProps) {
  // in daylight colours at night, too: it stands for a photo
  const { std } = useUi()
  const [loadedUri, setLoadedUri] = useState<string | null>()
  const uri = childAvatar?.uri && toShownUri(childAvatar.uri)
  const tint = tintColor ?? std.color[childAvatarTintColorKey(childIndex)]
  return (
    <View
      {...props}
      style={[circle, { backgroundColor: std.color.whiteSurface, borderColor: std.color.creamDark }, style]}
    >
      <MultiImage
        imageProps={ChildType.of({ childTypeKey }).getImageProps(std, tint ? { bgStyle: { tintColor: tint } } : {})}
        style={picture}
      />
      {uri && loadedUri && <View style={[std.style.absoluteFill, { backgroundColor: std.color.whiteSurface }]} />}
      {uri ? (
        <Photo
          key={uri}
          offset={childAvatar?.offset}
          onDone={(loaded) => setLoadedUri(loaded ? uri : null)}
          uri={uri}
        />
      ) : null}
    </View>
  )
}

/** Reports whether there is something to see; a file that can't be read leaves the drawn picture. */
function Photo({ offset, onDone, uri }: { offset: Avatar['offset']; onDone: (loaded: boolean) => void; uri: string }) {
  const [hasFailed, setFailed] = useState(false)
  if (hasFailed) return null
  const fail = () => {
    setFailed(true)
    onDone(false)
  }
  // the insets go to a box around the photo: a picture keeps its own size between them
  return (
    <View {...{ dataSet: { secret: 'true' } }} style={[StyleSheet.absoluteFill, offset]}>
      <Image onError={fail} onLoad={() => onDone(true)} source={{ uri }} style={fill} />
    </View>
  )
}

const tintKeyz = ['profileBlue', 'profileGreen', 'profileYellow', 'profilePink'] as const

/** The colour of the profile at that place, or of that element of the list. */
export function childAvatarTintColorKey(index?: unknown, list: readonly unknown[] = []): ColorKey {
  const position = typeof index === 'number' ? index : Math.max(0, list.indexOf(index))
  return tintKeyz[position % tintKeyz.length] ?? tintKeyz[0]
}

const circle = { borderRadius: 32, borderWidth: 1, height: 64, overflow: 'hidden', width: 64 } as const
const picture = { bottom: 4, left: 4, position: 'absolute', right: 4, top: 4 } as const
const fill = { height: '100%', left: 0, position: 'absolute', top: 0, width: '100%' } as const
