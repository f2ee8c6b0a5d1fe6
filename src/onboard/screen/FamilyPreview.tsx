/*
 * Lists the children of a family as rows of avatar and name, from just the three child fields it
 * needs. Other view props are passed on to the outer view.
 */
import { SecretTitle } from '~/component/basic/withTagSecret'
import { AvatarImage } from '~/kit/profile'
import type { Child } from '~/model/childType'
import { View, type ViewProps } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import type { Style } from '~/ui/style'

interface Props extends Omit<ViewProps, 'style' | 'children'> {
  childz: readonly Pick<Child, 'key' | 'name' | 'childTypeKey'>[]
  style?: Style
}

/** Who there is in a family that one is invited to. */
export function FamilyPreview({ childz, style, ...props }: Props) {
  // Each row brings the line above it and one more closes the list: two children give three lines,
  // and an empty list still gives one.
  return (
    <View {...props} style={style}>
      {childz.map((child, index) => (
        <View key={child.key}>
          <Sep />
          <View style={row}>
            <AvatarImage childIndex={index} childTypeKey={child.childTypeKey} style={avatar} />
            <SecretTitle ellipsizeMode="tail" numberOfLines={1} size={22} style={{ flex: 1 }} tagSecret>
              {child.name}
            </SecretTitle>
          </View>
        </View>
      ))}
      <Sep />
    </View>
  )
}

const row = { alignItems: 'center', flexDirection: 'row', gap: 16, paddingVertical: 12 } as const
/**
 * The radius is half of the side, 28 of 56, which makes the picture round.
 */
const avatar = { borderRadius: 28, height: 56, width: 56 } as const
