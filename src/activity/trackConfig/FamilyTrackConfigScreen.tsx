/*
 * Waits for the children and the family's configuration, then opens a form with a draggable card
 * for each track group. `Cards` turns switches and drags into new form values, while
 * FamilyTrackConfigFormSupport does the loading and saving. The header gets the form's cancel and
 * save handlers.
 */
import type { TrackGroupKey } from '~/commons/types'
import type { FormScreenProps } from '~/component'
import { useFormHeader, withFormScreen } from '~/component'
import { Loaded, useChildz, useFamilyUserConfig } from '~/component/model'
import { inScreen } from '~/kit/inScreen'
import type { ListedChild } from '~/model/childType'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Navigation, ScreenProps } from '~/navigation'
import { DraggableFlatList } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { ConfigCard } from './ConfigCard'
import { FamilyTrackConfigFormSupport } from './FamilyTrackConfigFormSupport'
import { type TrackConfigForm, withSwitched } from './trackConfigForm'

type Route = '/account/family/trackConfig'

/** What is recorded for a profile, and in which order its cards stand. */
export function FamilyTrackConfigScreen({ navigation, route }: ScreenProps<Route>) {
  const { childKey, familyKey } = route.params
  const profiles = useChildz()
  const config = useFamilyUserConfig({ familyKey })
  // The form is drawn only once there is a root model, since its support looks up the family in
  // its constructor.
  const { rootModel } = profiles
  return (
    <Loaded frame={inScreen} of={[profiles, config]}>
      {({ childz }) =>
        rootModel && (
          <ConfigForm
            childKey={childKey}
            childz={childz}
            familyKey={familyKey}
            navigation={navigation}
            rootModel={rootModel}
          />
        )
      }
    </Loaded>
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

/**
 * Made once, outside any component: a new component type at each drawing would make React mount
 * the form afresh and lose its state.
 */
const ConfigForm = withFormScreen<TrackConfigForm, unknown, Props>(
  Cards,
  (props) => new FamilyTrackConfigFormSupport(props),
)

/**
 * Both kinds of change are passed as functions of the old form, so that a switch and a drag in
 * quick succession build on each other instead of one overwriting the other.
 */
function Cards({ form, navigation, onCancel, onChangeForm, onSave }: Props) {
  useFormHeader({ navigation, onCancel, onSave }, { cancelLabel: 'Cancel' })
  // A drag replaces `order` alone; `enabled` stays as it is, since each card picks its rows by
  // group key. `toConfigChange` brings the two together when saving. Scrolling is off in Screen
  // because the list inside does it.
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
