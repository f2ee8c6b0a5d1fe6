import { Fragment } from 'react'
import { Caret } from '~/component'
import { Loaded, useChildAvatarz, useChildz, useUserSelf } from '~/component/model'
import type { ListedChild } from '~/model/childType'
import type { Navigation, ScreenProps } from '~/navigation'
import { View } from '~/platform/ui'
import { Sep as Line } from '~/ui/Sep'
import { Caption, Title } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { type Avatar, AvatarImage } from './AvatarImage'
import { SelectGap, SelectScreen, SelectSheet } from './SelectScreen'
import { switchChild } from './switchChild'

interface Row extends Pick<ListedChild, 'key' | 'name' | 'childTypeKey'> {
  childAvatar: Avatar | undefined
  childIndex: number
}
type Childz = readonly ListedChild[]
type Self = { readonly name?: string } | null | undefined

export const childzToItems = (
  childz: Childz,
  avatarz: { readonly [childKey: string]: Avatar | undefined } | null,
): Row[] =>
  childz.map(({ childTypeKey, key, name }, childIndex) => ({
    key,
    name,
    childTypeKey,
    childIndex,
    childAvatar: avatarz?.[key],
  }))

/** The sheet that the header's name opens. */
export function SelectChildScreen({ navigation, route }: ScreenProps<'/select/child'>) {
  const profiles = useChildz()
  const { rootModel } = profiles
  const avatars = useChildAvatarz()
  const { userSelf } = useUserSelf()
  return (
    <Loaded frame={(notice) => <SelectSheet navigation={navigation}>{notice}</SelectSheet>} of={[profiles, avatars]}>
      {({ childAvatarz, childz }) => (
        <SelectScreen
          ItemSeparatorComponent={SmallSep}
          data={childzToItems(childz, childAvatarz)}
          navigation={navigation}
          onChange={(to) => switchChild({ childz, from: route.params?.childKey, navigation, rootModel, to })}
          renderItem={({ item }) => <ChildRow item={item} userSelf={userSelf} />}
        />
      )}
    </Loaded>
  )
}
const SmallSep = () => <SelectGap style={{ height: 8 }} />

/** All profiles within a page; a press leads to the tabs of the one pressed. */
export function SelectChildScreenInline({ navigation }: { navigation: Pick<Navigation, 'navigate'> }) {
  const ui = useUi()
  const { childz, rootModel } = useChildz()
  const { childAvatarz } = useChildAvatarz()
  const { userSelf } = useUserSelf()
  return (
    <View>
      <Line />
      {childzToItems(childz ?? [], childAvatarz).map((item) => (
        <Fragment key={item.key}>
          <TouchableView
            onPress={() => switchChild({ childz, navigation, rootModel, to: item.key })}
            style={{ backgroundColor: ui.color.whiteSurface, touchColor: ui.color.grayLight }}
            testID={`select_${item.key}`}
          >
            <ChildRow arrow item={item} userSelf={userSelf} />
          </TouchableView>
          <Line />
        </Fragment>
      ))}
    </View>
  )
}

export function ChildRow({ arrow, item, userSelf }: { arrow?: boolean; item: Row; userSelf: Self }) {
  const ui = useUi()
  const { childAvatar, childIndex, childTypeKey, name } = item
  const isPregnancy = childTypeKey === 'PREGNANCY'
  const subtitle = isPregnancy
    ? name
      ? `${name} pregnancy`
      : 'Pregnancy'
    : childTypeKey === 'PARENT'
      ? 'Postpartum'
      : undefined
  return (
    <View style={row}>
      <AvatarImage childAvatar={childAvatar} childIndex={childIndex} childTypeKey={childTypeKey} />
      <View style={{ flex: 1, minWidth: 0 }}>
        <Title numberOfLines={1} size={20}>
          {(isPregnancy && userSelf?.name) || name}
        </Title>
        {subtitle && <Caption numberOfLines={1}>{subtitle}</Caption>}
      </View>
      {arrow && <Caret color={ui.color.kuviBlueWhite} to="right" />}
    </View>
  )
}

const row = { alignItems: 'center', flexDirection: 'row', gap: 16, paddingHorizontal: 16, paddingVertical: 8 } as const
