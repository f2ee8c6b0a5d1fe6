import { useEffect } from 'react'
import type { TrackGroupKey } from '~/commons/types'
import type { FormScreenProps } from '~/component'
import { HeaderButton, HeaderLeftButton, withFormScreen } from '~/component'
import { useChildz } from '~/component/model'
import type { ListedChild } from '~/model/childType'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Navigation, ScreenProps } from '~/navigation'
import { DraggableFlatList } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { plat, useUi } from '~/ui/uiConfig'
import { ConfigCard } from './ConfigCard'
import { FamilyTrackConfigFormSupport } from './FamilyTrackConfigFormSupport'
import { type TrackConfigForm, withSwitched } from './trackConfigForm'

type Route = '/account/family/trackConfig'

/** What is recorded for a profile, and in which order its cards stand. */
export function FamilyTrackConfigScreen({ navigation, route }: ScreenProps<Route>) {
  const { childz, isLoading, rootModel } = useChildz()
  const { childKey, familyKey } = route.params
  if (!rootModel?.user().family(familyKey) || isLoading) return <Screen />
  return (
    <ConfigForm
      childKey={childKey}
      childz={childz}
      familyKey={familyKey}
      navigation={navigation}
      rootModel={rootModel}
    />
  )
}
FamilyTrackConfigScreen.navigationOptions = { title: 'Edit Activities' }

interface Props extends FormScreenProps<TrackConfigForm> {
  childKey: string
  childz: readonly ListedChild[] | null
  familyKey: string
  rootModel: RootModel
  navigation: Navigation<Route>
}

const ConfigForm = withFormScreen<TrackConfigForm, unknown, Props>(
  Cards,
  (props) => new FamilyTrackConfigFormSupport(props),
)

function Cards({ form, navigation, onCancel, onChangeForm, onSave }: Props) {
  const { color } = useUi()
  useEffect(() => {
    navigation.setOptions({
      headerLeft: () =>
        plat(
          <HeaderButton
            label="Cancel"
            onPress={onCancel}
            style={{ color: color.kuviBlueWhite }}
            testID={`${ROUTE}#!headerLeft`}
          />,
          <HeaderLeftButton onPress={onCancel} testID={`${ROUTE}#!headerLeft`} tintColor={color.kuviBlueWhite} />,
        ),
      headerRight: () => (
        <HeaderButton
          label="Save"
          onPress={onSave}
          style={{ color: color.kuviBlueWhite, disabledColor: color.charcoal50 }}
          testID={`${ROUTE}#!headerRight`}
        />
      ),
    })
  }, [color, navigation, onCancel, onSave])

  return (
    <Screen safeAreaInset={{ top: 'skip' }} scroll={false}>
      <DraggableFlatList<TrackGroupKey>
        contentContainerStyle={{ paddingBottom: 32 }}
        data={form.order}
        keyExtractor={(key) => key}
        onMoveEnd={({ data: order }) => onChangeForm((old: TrackConfigForm) => ({ ...old, order }))}
        renderItem={({ isActive, item, move, moveEnd }) => (
          <ConfigCard
            isActive={isActive}
            move={move}
            moveEnd={moveEnd}
            onSwitch={(key) => onChangeForm((old: TrackConfigForm) => withSwitched(old, key))}
            rows={form.enabled.filter(({ trackGroupKey }) => trackGroupKey === item)}
          />
        )}
        style={{ flex: 1 }}
      />
    </Screen>
  )
}

const ROUTE: Route = '/account/family/trackConfig'
